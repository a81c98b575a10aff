#pragma once

#include "client/world/sprites/SpriteAnimClip.h"
#include "client/world/sprites/SpriteAssetBase.h"
#include "engine/scene/IReused.h"

namespace Quillmark::Framework::SpriteAsset
{
/// A figure that moves by pictures. While those of a new clip, or of another way, are still being loaded, it goes on
/// with what it showed before.
class SpriteAnim : public SpriteAssetBase, public Engine::IReused
{
public:
    std::vector<std::shared_ptr<SpriteAnimClip>> mAnimations;
    /// Plays at first.
    std::string mDefaultAnimationName;

    /// Calls back when the clip has come to its end, unless another one was played before. What plays already, or has
    /// ended and still shows, goes on as it is.
    void Play(const std::string &aName, const LuaIntegration::ActionVoid &aCallback);
    const std::shared_ptr<SpriteAnimClip> &CurrentAnimation() const { return mCurrentAnimation; }
    /// Sets the clip. With none, the next `Play` begins anew in any case.
    void SetCurrentAnimation(const std::shared_ptr<SpriteAnimClip> &aClip);
    /// Sets the speed of all clips.
    void SetAnimSpeed(float aAnimSpeed);
    float GetAnimSpeed() const { return mAnimSpeed; }
    /// Calls back when all pictures are there; never if some can't be loaded, which is logged.
    void PreloadAllAnimAsset(const LuaIntegration::ActionVoid &aCallback);

    void SetSpriteDir(int32_t aSectionIndex) override;
    /// Which of the clip's pictures is seen, by the number of ways that the clip has.
    int32_t SpriteIndex() const { return mSpriteIndex; }

    bool IsContainsAnimation(const std::string &aName) const { return Find(aName) != nullptr; }
    /// The clip of that name. None, which is logged, if there is no such one.
    std::shared_ptr<SpriteAnimClip> TryGetAnimation(const std::string &aName) const;
    std::vector<std::string> GetAllAnimationNames() const;
    /// How long a clip lasts at that speed, in seconds.
    float GetAnimLength(const std::string &aName, float aSpeed) const;
    /// The picture's size in the world's units.
    Engine::Vector2 GetCurAnimSpriteSize() const;
    /// The way from the middle of the picture to its pivot.
    Engine::Vector2 GetCurSpriteOffset() const;
    /// The number of the way whose pictures it shows, or waits for.
    int32_t GetCurAnimFrameIndex() const { return mCurrentAnimation ? mCurrentAnimation->CurrentFrames() : 0; }
    ESpriteDirType GetCurAnimDirType() const
    {
        return mCurrentAnimation ? mCurrentAnimation->mDirType : ESpriteDirType::NONE;
    }

    void SetRenderType(ERenderType aRenderType) override;
    /// Hidden ones show again in the next frame if they have something to show.
    void SetRenderVisible(bool aVisible) override;

    void OnCreate() override;
    void OnEnable() override { Settle(); }
    void OnDisable() override { Rest(); }
    void OnDestroy() override;
    /// Has whatever is played next begin anew.
    void OnReused() override;
    void OnPack(const Complaints &aTell) const override;

    /// Shows the frames of that time; of all figures at once, for a thousand hooks would take longer than the work.
    static void AdvanceAll(double aNow);

private:
    std::shared_ptr<SpriteAnimClip> Find(const std::string &aName) const;
    /// The current clip, as soon as it has something to show.
    SpriteAnimClip *Shown() const;
    /// Turns the current clip as the figure faces.
    void Turn();
    /// Shows what there is to show, and waits for the next frame if there will be one.
    void Settle();
    /// Rests until that time. With a clip, only the next of its pictures is due then.
    void WaitUntil(double aTime, SpriteAnimClip *aClip);
    void Rest();
    /// True if the current clip has come to its end.
    bool Advance(double aNow);

    static constexpr size_t NOWHERE = SIZE_MAX;

    std::shared_ptr<SpriteAnimClip> mCurrentAnimation;
    std::shared_ptr<SpriteAnimClip> mLastAnimation;             // shows until the current clip's pictures are there
    LuaIntegration::ActionVoid mCompleteCallback, mEndCallback; // the second belongs to a clip that has just ended
    int32_t mSpriteIndex = 0;
    float mAnimSpeed = 1;
    bool mIsOthers = false;  // somebody else has played the current clip
    size_t mPlace = NOWHERE; // its place among the figures that wait for their next picture
};
}

namespace Quillmark::Public
{
/// The name that templates and scripts may use.
class SpriteAnim : public Framework::SpriteAsset::SpriteAnim
{
};
}
