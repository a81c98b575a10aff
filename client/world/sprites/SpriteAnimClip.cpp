/*
 * Works out which picture of a clip is due at a given time, and starts loading a way's pictures
 * when it is turned to them. Play sets when the next picture is due, and Update and Next move on
 * from there by mStep. Refresh alone sets mShown, mPictures and mStep, so a turn, a finished load
 * or a new speed reaches them only through it.
 */
#include "client/world/sprites/SpriteAnimClip.h"

#include "client/core/Log.h"
#include "engine/core/Describe.h"

#include <algorithm>
#include <limits>

using namespace Engine;

namespace Quillmark::Framework::SpriteAsset
{
static const auto description =
    Describe<SpriteAnimClip>("Quillmark.Framework.SpriteAsset.SpriteAnimClip")
        .Members<&SpriteAnimClip::mName, &SpriteAnimClip::mFrameInterval, &SpriteAnimClip::mLoop,
                 &SpriteAnimClip::mDirType, &SpriteAnimClip::mAllFrames>()
        .Derived<&SpriteAnimClip::IsResReady>();

double SpriteAnimClip::Step() const
{
    constexpr double LEAST = 0.001; // nobody can tell shorter ones apart
    const double step = double(mFrameInterval) / mAnimSpeed;
    // At 0.1 s and speed 2 a step is 0.05 s. A speed of 0 makes it infinite, and so does an
    // interval of 0, even as 0 / 0, for NaN fails the comparison.
    return step > 0 ? std::max(step, LEAST) : std::numeric_limits<double>::infinity();
}

void SpriteAnimClip::Play(double aNow)
{
    if (mAllFrames.empty()) return Log::Fatal("Anim[" + mName + "] must have valid Frames.");
    mCurrentFrame = 0;
    mPlaying = true;
    mNextFrameTime = aNow + Step();
}

void SpriteAnimClip::SetSpeed(float aSpeed, double aNow)
{
    mAnimSpeed = aSpeed;
    if (mNextFrameTime == std::numeric_limits<double>::infinity()) mNextFrameTime = aNow + Step(); // it has stood still
}

bool SpriteAnimClip::Update(double aNow)
{
    const size_t count = mPictures.size();
    if (!mShown || !mPlaying || (count > 0 && mNextFrameTime > aNow)) return false;
    // Late calls skip pictures instead of slowing the clip down: with 4 pictures, frame 2 showing,
    // a step of 0.1 and 0.25 s past the due time, 3 steps have passed. Frame 5 then becomes 1 in a
    // loop; otherwise the clip stays on frame 3 and ends.
    const auto passed = 1 + size_t(std::max(0.0, aNow - mNextFrameTime) / mStep);
    const size_t frame = mCurrentFrame + passed;
    mNextFrameTime += double(passed) * mStep;
    mPlaying = mLoop || frame < count;
    if (frame < count) mCurrentFrame = frame;
    else mCurrentFrame = count == 0 ? 0 : mLoop ? frame % count : count - 1;
    return !mPlaying;
}

void SpriteAnimClip::SetFramesIndex(int32_t aIndex, const LuaIntegration::ActionVoid &aLoaded)
{
    const auto &all = AllRuntimeFrames();
    if (aIndex < 0 || aIndex >= std::ssize(all))
        return Log::Fatal("Anim[" + mName + "] SetCurrentFrames [" + std::to_string(aIndex) + "] override range.");
    // Only a way that is loaded is remembered, so a second turn while the first is still loading
    // keeps the older pictures in view.
    if (IsResReady()) mLastFrames = mCurrentFrames;
    mCurrentFrames = aIndex;
    if (!IsResReady()) all[size_t(aIndex)]->Load(aLoaded);
}

const RuntimeFrames *SpriteAnimClip::Loaded(int32_t aIndex) const
{
    if (aIndex < 0 || aIndex >= std::ssize(mAllRuntimeFrames)) return nullptr;
    const RuntimeFrames &frames = *mAllRuntimeFrames[size_t(aIndex)];
    return frames.IsLoaded ? &frames : nullptr;
}

bool SpriteAnimClip::Refresh()
{
    mShown = IsResReady() ? Loaded(mCurrentFrames) : Loaded(mLastFrames);
    mPictures = {};
    if (mShown) mPictures = mShown->SpriteArr;
    if (mCurrentFrame >= mPictures.size()) mCurrentFrame = 0; // the last way may have had more pictures
    mStep = Step();
    return mShown;
}

int32_t SpriteAnimClip::SpriteCount() const
{
    if (mAllFrames.empty()) return 0;
    const RuntimeFrames *first = Loaded(0);
    return first ? int32_t(first->SpriteArr.size()) : std::max(0, mAllFrames.front().SpriteCount);
}

const std::vector<std::shared_ptr<RuntimeFrames>> &SpriteAnimClip::AllRuntimeFrames()
{
    if (mAllRuntimeFrames.size() != mAllFrames.size())
    {
        ReleaseAsset();
        for (const Frames &frames : mAllFrames) mAllRuntimeFrames.push_back(std::make_shared<RuntimeFrames>(frames));
    }
    return mAllRuntimeFrames;
}

void SpriteAnimClip::ReleaseAsset()
{
    mAllRuntimeFrames.clear();
    // Without this, mShown and mPictures would still point into the pictures just let go.
    Refresh();
}
}
