/*
 * Keeps lists of curves by clip name and plays one list at a time. mCurrentAnimations points at
 * the list inside the map, whose nodes stay in place when other clips are added, and is null while
 * nothing plays. Play picks the list, Update passes time on to its curves, and Stop resets them
 * and lets go of the list.
 */
#include "client/world/characters/FacialAnimationController.h"

#include "engine/core/Describe.h"

#include <algorithm>

using namespace Engine;

namespace Quillmark::Framework
{
using Controller = FacialAnimationController;

static const auto description = Describe<Controller>("Quillmark.Framework.FacialAnimationController")
                                    .Constructor<SkinnedRenderer *>()
                                    .Members<&Controller::AddFacialAmination, &Controller::RemoveFacialAmination,
                                             &Controller::Play, &Controller::Stop, &Controller::Update>();

Controller::Curve Controller::AddFacialAmination(const std::string &aClipName, int32_t aBlendShapeIndex,
                                                 float aStartTime, float aFadeinTime, float aFadeinWeight,
                                                 float aPlayingTime, float aPlayingWeight, float aFadeoutTime,
                                                 float aFadeoutWeight, int32_t aShowCount, int32_t aHideCount)
{
    // An unknown name makes a new clip. A curve added to the clip that is playing takes part from
    // the next Update.
    return mAninations[aClipName].emplace_back(
        new FacialAnimation(mRenderer.Get(), aBlendShapeIndex, aStartTime, aFadeinTime, aFadeinWeight, aPlayingTime,
                            aPlayingWeight, aFadeoutTime, aFadeoutWeight, aShowCount, aHideCount));
}

void Controller::RemoveFacialAmination(const std::string &aClipName, int32_t aBlendShapeIndex)
{
    const auto clip = mAninations.find(aClipName);
    if (clip == mAninations.end()) return;
    const auto curve = std::ranges::find(clip->second, aBlendShapeIndex, &FacialAnimation::BlendShapeIndex);
    if (curve == clip->second.end()) return;
    (*curve)->Stop();
    // Only the curve goes; an emptied clip stays in the map, since mCurrentAnimations may point at
    // its list.
    clip->second.erase(curve);
}

void Controller::Play(const std::string &aClipName)
{
    // The same name again skips the reset: its curves count one play further and their time runs
    // on.
    if (!mCurrentAnimations || aClipName != mCurrentClipName)
    {
        Stop();
        mCurrentClipName = aClipName;
        const auto clip = mAninations.find(aClipName);
        // After an unknown name nothing is current, so a later call with it looks again.
        if (clip == mAninations.end()) return;
        mCurrentAnimations = &clip->second;
    }
    for (const Curve &curve : *mCurrentAnimations) curve->Play();
}

void Controller::Stop()
{
    if (!mCurrentAnimations) return;
    for (const Curve &curve : *std::exchange(mCurrentAnimations, nullptr)) curve->Stop();
}

void Controller::Update(float aDelta)
{
    if (!mCurrentAnimations) return;
    for (const Curve &curve : *mCurrentAnimations) curve->Update(aDelta);
}
}
