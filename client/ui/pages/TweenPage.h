#pragma once

#include "client/ui/tween/CompositeTweens.h"

namespace Quillmark::UI
{
class UIPageBase;

/// How a page comes and goes: the movements of its objects, some for the one, some for the other. Meanwhile no screen
/// reacts, so all that goes by real time.
class TweenPage : public CompositeTween
{
public:
    /// Whose movements they are.
    std::vector<Engine::Ref<Engine::SceneObject>> tweenObjs;
    /// Filled when the page opens for the first time.
    Tweens openTween, closeTween;

    /// Until it has come or gone, nobody can press anything, unless the input is freed.
    void Move(bool aIsOpening);
    bool HoldsInput() const { return mHoldsInput && isPlaying(); }
    void FreeInput() { mHoldsInput = false; }

    const Tweens &Others() const override { return mIsOpenOrClose ? openTween : closeTween; }

    void OnStart() override {}
    void OnUpdate() override;
    void OnDisable() override;

protected:
    void OnPlayStart() override;
    void OnPlayClose() override;
    void OnEnded() override;

private:
    void Begin(bool aIsOpening);
    void GatherTweens();

    bool mHoldsInput = false; // for as long as it plays
};
}
