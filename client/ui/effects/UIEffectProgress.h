#pragma once

#include "engine/scene/RectTransform.h"

namespace Quillmark::Framework::UI
{
/// Sizes the window through which an effect is seen, a rect below its own, so that the effect fills a bar only so far.
class UIEffectProgress : public Engine::Component
{
public:
    /// Its size is the own one, but for the progress.
    Engine::Ref<Engine::RectTransform> mProgressRectTrans;
    /// What shrinks is the width, otherwise the height. A change shows with the next progress.
    bool mHorizontal = false;
    float mProgress = 0.5f;

    float Progress() const { return mProgress; }
    /// From 0 to 1.
    void SetProgress(float aProgress);
    void UpdateViewport();

    void OnEnable() override { UpdateViewport(); }
};
}
