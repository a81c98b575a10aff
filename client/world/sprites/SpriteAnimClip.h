#pragma once

#include "client/world/sprites/ESpriteDirType.h"
#include "client/world/sprites/Frames.h"

#include <span>

namespace Quillmark::Framework::SpriteAsset
{
/// What a figure does, such as walking, with pictures for each way that it faces; and how far it has come with it.
class SpriteAnimClip
{
public:
    SpriteAnimClip() = default;
    SpriteAnimClip(std::string aName, float aFrameInterval, bool aLoop)
        : mName(std::move(aName)), mFrameInterval(aFrameInterval), mLoop(aLoop)
    {
    }

    std::string mName;
    /// Seconds; without any, it stands still.
    float mFrameInterval = 0.1f;
    bool mLoop = false;
    ESpriteDirType mDirType = ESpriteDirType::EIGHT_DIR;
    /// The pictures for each way: as many as `mDirType` says, in that order.
    std::vector<Frames> mAllFrames;

    // Times are those of the game's clock.
    void Play(double aNow);
    void Stop() { mPlaying = false; }
    bool Playing() const { return mPlaying; }
    double NextFrameTime() const { return mNextFrameTime; }
    void SetSpeed(float aSpeed, double aNow);
    /// Goes on to the frame of that time. True if it has come to its end by that.
    bool Update(double aNow);
    /// The same for the usual case, in which just the next picture is due; in all others none, and nothing changes.
    const Engine::Ref<Engine::Sprite> *Next(double aNow)
    {
        const double after = mNextFrameTime + mStep;
        const size_t next = mCurrentFrame + 1 < mPictures.size() ? mCurrentFrame + 1 : 0;
        if (mNextFrameTime > aNow || after <= aNow || mPictures.empty() || (next == 0 && !mLoop)) return nullptr;
        mNextFrameTime = after;
        return &mPictures[mCurrentFrame = next];
    }

    /// Turns it. Until the new pictures are there, which it then tells, it shows those that it had.
    void SetFramesIndex(int32_t aIndex, const LuaIntegration::ActionVoid &aLoaded);
    int32_t CurrentFrames() const { return mCurrentFrames; }
    /// The pictures for the way that it faces are there.
    bool IsResReady() const { return Loaded(mCurrentFrames) != nullptr; }

    /// Goes by the pictures that are there now. False if it has nothing to show yet. What follows tells what that is.
    bool Refresh();
    Engine::Sprite *Current() const { return mPictures.empty() ? nullptr : mPictures[mCurrentFrame].Get(); }
    Engine::Sprite *FirstSprite() const { return mPictures.empty() ? nullptr : mPictures.front().Get(); }
    bool Mirror() const { return mShown && mShown->Mirror; }

    /// How many pictures the first way has; 0 if nobody knows it yet.
    int32_t SpriteCount() const;
    /// The pictures for each way, loaded or not.
    const std::vector<std::shared_ptr<RuntimeFrames>> &AllRuntimeFrames();
    /// Gives all pictures back.
    void ReleaseAsset();

private:
    /// The pictures of a way; none before they are loaded.
    const RuntimeFrames *Loaded(int32_t aIndex) const;
    /// Seconds to the next picture.
    double Step() const;

    // What each new picture takes stands together.
    double mNextFrameTime = 0, mStep = 0;
    std::span<const Engine::Ref<Engine::Sprite>> mPictures;
    size_t mCurrentFrame = 0;

    std::vector<std::shared_ptr<RuntimeFrames>> mAllRuntimeFrames;
    int32_t mCurrentFrames = 0, mLastFrames = -1; // which of these it faces by, and did before
    const RuntimeFrames *mShown = nullptr;
    bool mPlaying = false;
    float mAnimSpeed = 1;
};
}
