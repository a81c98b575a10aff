/*
 * Plays the clips of flat figures from one shared list of clocks instead of an update for each
 * figure. A clock that is due either changes the sprite directly or, if that isn't enough, sends
 * its figure through Advance. Nearly every change, be it a new clip, direction, speed or finished
 * load, ends in Settle, which decides what is shown and whether the figure needs a clock. While a
 * new clip can't be shown yet, the one before it stands in.
 */
#include "client/world/sprites/SpriteAnim.h"

#include "client/config/AppConfig.h"
#include "client/core/Log.h"
#include "engine/core/Describe.h"
#include "engine/core/Time.h"
#include "engine/scene/Frame.h"

#include <algorithm>

using namespace Engine;
using Quillmark::Framework::Config::AppConfig;
using Quillmark::Framework::LuaIntegration::ActionVoid;

namespace Quillmark::Framework::SpriteAsset
{
static const auto description =
    Describe<SpriteAnim, SpriteAssetBase>("Quillmark.Framework.SpriteAsset.SpriteAnim")
        .Members<&SpriteAnim::mAnimations, &SpriteAnim::mDefaultAnimationName, &SpriteAnim::Play,
                 &SpriteAnim::IsContainsAnimation, &SpriteAnim::SetAnimSpeed, &SpriteAnim::GetAnimSpeed,
                 &SpriteAnim::PreloadAllAnimAsset, &SpriteAnim::GetAnimLength, &SpriteAnim::GetCurAnimSpriteSize,
                 &SpriteAnim::GetCurSpriteOffset, &SpriteAnim::GetCurAnimFrameIndex>()
        .Defaults<&SpriteAnim::Play>({nullptr})
        .Defaults<&SpriteAnim::PreloadAllAnimAsset>({nullptr})
        .Defaults<&SpriteAnim::GetAnimLength>({1.0f})
        .Derived<&SpriteAnim::CurrentAnimation, &SpriteAnim::SetCurrentAnimation>()
        .Derived<&SpriteAnim::SpriteIndex>();

namespace
{
/// A figure whose next picture is due then.
struct Clock
{
    double Due;
    SpriteAnimClip *Clip;
    Ref<SpriteRenderer> Renderer; // none for a figure on a canvas
    // The figure's mPlace is the index of this entry in the list; WaitUntil and Rest keep the two
    // in step.
    SpriteAnim *Figure;

    /// Shows it, unless that takes more.
    bool Flip(double aNow)
    {
        SpriteRenderer *renderer = Renderer.Get();
        const Ref<Sprite> *next = renderer ? Clip->Next(aNow) : nullptr;
        if (!next) return false;
        renderer->Sprite = *next;
        Due = Clip->NextFrameTime();
        return true;
    }
};
std::vector<Clock> clocks;

// A picture due within the tolerance after now counts as due already.
void Advance() { SpriteAnim::AdvanceAll(Time::Now() + Time::TOLERANCE); }
const bool registered = (Frame::On(EPhase::SPRITES, &Advance), true);
}

void SpriteAnim::AdvanceAll(double aNow)
{
    // Collected first and handled after the loop, because Settle may add or remove clocks, which
    // would upset the walk through them.
    std::vector<Ref<SpriteAnim>> others;
    for (Clock &clock : clocks)
        if (clock.Due <= aNow && !clock.Flip(aNow)) others.push_back(clock.Figure);

    std::vector<Ref<SpriteAnim>> ends; // told last, for scripts may do anything, also to other figures
    for (const Ref<SpriteAnim> &figure : others)
        if (figure && figure->Advance(aNow))
        {
            // Moved aside, so that a callback which plays a new clip on this figure can set its
            // own completion without losing it or having it called in this round.
            figure->mEndCallback = std::exchange(figure->mCompleteCallback, nullptr);
            ends.push_back(figure);
        }
    for (const Ref<SpriteAnim> &figure : ends)
    {
        // An earlier callback may have destroyed this figure, or reused it, which clears
        // mEndCallback; then nobody is told.
        const ActionVoid callback = figure ? std::exchange(figure->mEndCallback, nullptr) : nullptr;
        if (!callback.IsGone()) Guard([&] { return figure->CallName("Play"); }, callback);
    }
}

bool SpriteAnim::Advance(double aNow)
{
    SpriteAnimClip *clip = Shown();
    const bool hasEnded = clip && clip->Update(aNow);
    Settle();
    // The end of a clip that merely stands in for the current one doesn't count.
    return hasEnded && clip == mCurrentAnimation.get();
}

void SpriteAnim::WaitUntil(double aTime, SpriteAnimClip *aClip)
{
    // A figure has at most one entry: it is added on the first wait and overwritten afterwards.
    // Without a clip there is no renderer either, so Flip declines and the figure goes through
    // Advance.
    if (mPlace == NOWHERE)
    {
        mPlace = clocks.size();
        clocks.emplace_back();
    }
    clocks[mPlace] = {aTime, aClip, aClip ? ShownRenderer() : nullptr, this};
}

void SpriteAnim::Rest()
{
    if (mPlace == NOWHERE) return;
    // The last entry fills the gap, so removal needs no shifting: of three, when the first rests,
    // the third moves to index 0 and its figure learns that. If this figure is itself the last,
    // the line below writes to its own mPlace, so NOWHERE has to be set at the end.
    clocks[mPlace] = clocks.back();
    clocks[mPlace].Figure->mPlace = mPlace;
    clocks.pop_back();
    mPlace = NOWHERE;
}

SpriteAnimClip *SpriteAnim::Shown() const
{
    if (mCurrentAnimation && mCurrentAnimation->Refresh()) return mCurrentAnimation.get();
    return mLastAnimation && mLastAnimation->Refresh() ? mLastAnimation.get() : nullptr;
}

void SpriteAnim::Settle()
{
    if (!IsActive()) return;
    SpriteAnimClip *clip = Shown();
    // The base's version on purpose: the one of this class would set a clock for the next round
    // whenever it hides the figure.
    SpriteAssetBase::SetRenderVisible(clip);
    if (!clip) return Rest();
    if (mLastAnimation && clip == mCurrentAnimation.get()) std::exchange(mLastAnimation, nullptr)->Stop();
    UpdateRender(clip->Current(), clip->Mirror());
    if (clip->Playing()) WaitUntil(clip->NextFrameTime(), clip);
    else Rest();
}

void SpriteAnim::SetRenderType(ERenderType aRenderType)
{
    SpriteAssetBase::SetRenderType(aRenderType);
    // The clock remembers the renderer, so it has to be set anew after a change of type.
    Settle();
}

void SpriteAnim::SetRenderVisible(bool aVisible)
{
    SpriteAssetBase::SetRenderVisible(aVisible);
    // Due at once and without a clip: the next round calls Settle, which sets the visibility again
    // by whether there is a clip to show.
    if (!aVisible && IsActive()) WaitUntil(0, nullptr);
}

void SpriteAnim::Play(const std::string &aName, const ActionVoid &aCallback)
{
    // Playing the current clip again does nothing, and the new callback is dropped. After OnReused
    // it starts afresh, even under the same name.
    const bool isThere = mCurrentAnimation && mCurrentAnimation->mName == aName && !mIsOthers;
    if (aName.empty() || isThere) return;
    const auto clip = TryGetAnimation(aName);
    if (!clip) return Log::Warn("Object " + Name() + " Can't find Anim: " + aName + ".");
    if (Shown() == mCurrentAnimation.get()) mLastAnimation = mCurrentAnimation;
    if (mLastAnimation == clip) mLastAnimation = nullptr;
    mCurrentAnimation = clip;
    mIsOthers = false;
    mCompleteCallback = aCallback;
    clip->SetSpeed(mAnimSpeed, Time::Now());
    Turn();
    clip->Play(Time::Now());
    Settle();
}

// Puts the clip in place without starting it or setting its speed and direction, as Play would.
void SpriteAnim::SetCurrentAnimation(const std::shared_ptr<SpriteAnimClip> &aClip)
{
    mCurrentAnimation = aClip;
    Settle();
}

void SpriteAnim::Turn()
{
    // Needs a current clip; both callers make sure that there is one.
    mSpriteIndex = ConvertSectionIndex2SpriteIndex(mCurrentAnimation->mDirType, mSectionIndex);
    mCurrentAnimation->SetFramesIndex(mSpriteIndex, Bind(this, &SpriteAnim::Settle));
}

void SpriteAnim::SetSpriteDir(int32_t aSectionIndex)
{
    // Kept even when there is no clip, so that the next Play faces the right way.
    mSectionIndex = aSectionIndex;
    if (Owner().IsTemplate()) return;
    if (!mCurrentAnimation) return Log::Warn(Name() + " CurrentAnimation is null.");
    Turn();
    Settle();
}

void SpriteAnim::SetAnimSpeed(float aAnimSpeed)
{
    // Play gives this speed to every clip it starts, so it outlasts the current one.
    mAnimSpeed = aAnimSpeed;
    if (!mCurrentAnimation) return;
    mCurrentAnimation->SetSpeed(aAnimSpeed, Time::Now());
    // The next picture is now due at another time, so the clock has to be set again.
    Settle();
}

void SpriteAnim::PreloadAllAnimAsset(const ActionVoid &aCallback)
{
    const auto left = std::make_shared<size_t>(1); // one for this very call, so that nothing ends too early
    // Counts down once for each set of pictures. If one of them fails to load, its call never
    // comes, and neither does aCallback. If the figure is gone by then, aCallback is still called.
    const auto done = [self = Ref(this), left, aCallback]
    {
        if (self) self->Settle();
        if (--*left == 0 && !aCallback.IsGone()) aCallback();
    };
    for (const std::shared_ptr<SpriteAnimClip> &clip : mAnimations)
    {
        if (!clip) continue;
        for (const std::shared_ptr<RuntimeFrames> &frames : clip->AllRuntimeFrames())
        {
            ++*left;
            frames->Load(done);
        }
    }
    done();
}

std::shared_ptr<SpriteAnimClip> SpriteAnim::Find(const std::string &aName) const
{
    // An empty list is reported here, a wrong name in TryGetAnimation, so that one lookup gives
    // one of these warnings and not both.
    if (mAnimations.empty()) Log::Warn(Name() + " have no animation.");
    const auto isIt = [&](const auto &aClip) { return aClip && aClip->mName == aName; };
    const auto found = std::ranges::find_if(mAnimations, isIt);
    return found == mAnimations.end() ? nullptr : *found;
}

std::shared_ptr<SpriteAnimClip> SpriteAnim::TryGetAnimation(const std::string &aName) const
{
    auto clip = Find(aName);
    if (!clip && !mAnimations.empty()) Log::Warn("Animation " + aName + " not found on " + Name() + ".");
    return clip;
}

std::vector<std::string> SpriteAnim::GetAllAnimationNames() const
{
    std::vector<std::string> names;
    for (const std::shared_ptr<SpriteAnimClip> &clip : mAnimations)
        if (clip) names.push_back(clip->mName);
    return names;
}

float SpriteAnim::GetAnimLength(const std::string &aName, float aSpeed) const
{
    const auto clip = TryGetAnimation(aName);
    const float length = clip ? clip->mFrameInterval * float(clip->SpriteCount()) : 0;
    // Eight pictures at 0.1 seconds last 0.8, or 0.4 at speed 2. An unknown clip or a count of
    // zero or less gives 0.
    return length > 0 ? length / aSpeed : 0;
}

Vector2 SpriteAnim::GetCurAnimSpriteSize() const
{
    const Sprite *sprite = mCurrentAnimation ? mCurrentAnimation->FirstSprite() : nullptr;
    return sprite ? sprite->Size() : Vector2(0);
}

Vector2 SpriteAnim::GetCurSpriteOffset() const
{
    const Sprite *sprite = mCurrentAnimation ? mCurrentAnimation->Current() : nullptr;
    // From the pivot's distance to the middle: a pivot of (0.5, 0) on a sprite of 2 by 3 gives (0,
    // -1.5).
    return sprite ? (sprite->Pivot - 0.5f) * sprite->Size() : Vector2(0);
}

void SpriteAnim::OnReused()
{
    // The callbacks belong to the former use of the figure and must not reach its scripts any
    // more.
    mCompleteCallback = mEndCallback = nullptr;
    mIsOthers = true;
}

void SpriteAnim::OnCreate()
{
    // A clip that was set before creation is not replaced by the default one.
    if (!mCurrentAnimation) Play(mDefaultAnimationName, nullptr);
}

void SpriteAnim::OnPack(const Complaints &aTell) const
{
    constexpr int32_t SECTIONS = 16;
    const std::vector<std::string> names = GetAllAnimationNames();
    if (!mDefaultAnimationName.empty() && !std::ranges::count(names, mDefaultAnimationName))
        aTell("mDefaultAnimationName", "there is no such animation");
    for (size_t i = 0; i < mAnimations.size(); ++i)
    {
        if (!mAnimations[i]) continue;
        int32_t ways = 1;
        // Tries all sections for the highest index in use, so the check follows the conversion
        // itself: eight entries for EIGHT_DIR, four for either kind of four, one for NONE.
        for (int32_t section = 0; section < SECTIONS; ++section)
            ways = std::max(ways, ConvertSectionIndex2SpriteIndex(mAnimations[i]->mDirType, section) + 1);
        if (std::ssize(mAnimations[i]->mAllFrames) < ways)
            aTell("mAnimations[" + std::to_string(i) + "].mAllFrames",
                  "has to have " + std::to_string(ways) + " entries, one for each way of its mDirType");
    }
}

void SpriteAnim::OnDestroy()
{
    if (!AppConfig::Get<&AppConfig::AssetConf>().DisposeAssetSpriteAnim) return; // the pictures go with the figure
    for (const std::shared_ptr<SpriteAnimClip> &clip : mAnimations)
        if (clip) clip->ReleaseAsset();
}
}

namespace Quillmark::Public
{
static const auto description = Describe<SpriteAnim, Framework::SpriteAsset::SpriteAnim>("Quillmark.Public.SpriteAnim");
}
