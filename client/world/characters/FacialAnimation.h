#pragma once

#include "engine/render/SkinnedRenderer.h"

namespace Quillmark::Framework
{
/// How one of a face's shapes comes, stays and goes again. Times are seconds, weights from 0 to 100.
class FacialAnimation
{
public:
    /// The shape is counted from 0. Of so many plays, the first ones show it, and the others don't.
    FacialAnimation(Engine::SkinnedRenderer *aRenderer, int32_t aBlendShapeIndex, float aStartTime, float aFadeinTime,
                    float aFadeinWeight, float aPlayingTime, float aPlayingWeight, float aFadeoutTime,
                    float aFadeoutWeight, int32_t aShowCount, int32_t aHideCount);

    int32_t BlendShapeIndex() const { return mBlendShapeIndex; }
    /// From the beginning of the first fade to the end of the last; `aStartTime` goes by before that.
    float Length() const { return mFadeoutStartTime + mFadeoutLength; }

    /// Lets time go by.
    void Update(float aDelta);
    /// Shows how it is at that time. While it only stays, the shape is left as it is.
    void PlayStatic(float aTime);
    /// The next of its plays. Its time goes on from where it was.
    void Play();
    /// The shape is gone, and all begins anew.
    void Stop();

private:
    void SetWeight(float aWeight) const;

    Engine::Ref<Engine::SkinnedRenderer> mRenderer;
    int32_t mBlendShapeIndex;
    float mStartTime, mFadeinLength, mFadeoutLength;
    float mFadeinWeight, mPlayingWeight, mFadeoutWeight;
    float mFadeoutStartTime; // from the beginning of the first fade
    int32_t mShowCount, mHideCount;
    float mTime = 0;
    bool mActive = true;
    int32_t mLoopCount = 0;
};
}
