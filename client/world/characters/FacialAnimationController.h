#pragma once

#include "client/world/characters/FacialAnimation.h"

#include <map>
#include <memory>

namespace Quillmark::Framework
{
/// What a face can do, by names such as "smile". It does one thing at a time, as long as somebody calls `Update`.
class FacialAnimationController
{
public:
    using Curve = std::shared_ptr<FacialAnimation>;

    explicit FacialAnimationController(Engine::SkinnedRenderer *aRenderer) : mRenderer(aRenderer) {}

    /// One more shape that takes part in it, as `FacialAnimation` says.
    Curve AddFacialAmination(const std::string &aClipName, int32_t aBlendShapeIndex, float aStartTime,
                             float aFadeinTime, float aFadeinWeight, float aPlayingTime, float aPlayingWeight,
                             float aFadeoutTime, float aFadeoutWeight, int32_t aShowCount, int32_t aHideCount);
    /// Removes the first curve of that shape.
    void RemoveFacialAmination(const std::string &aClipName, int32_t aBlendShapeIndex);

    /// Ends what it did before. To begin the same anew, stop it first.
    void Play(const std::string &aClipName);
    void Stop();
    /// Lets time go by.
    void Update(float aDelta);

private:
    Engine::Ref<Engine::SkinnedRenderer> mRenderer;
    std::map<std::string, std::vector<Curve>> mAninations;
    std::string mCurrentClipName;
    std::vector<Curve> *mCurrentAnimations = nullptr;
};
}
