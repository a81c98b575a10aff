/*
 * Advances a movement's factor with time and shows it through OnFactor(), which derived classes
 * implement. Play or Begin marks it as playing; from then on one of the two updates calls
 * Advance(), which adds the frame's share, treats the ends by style and samples. A sample passes
 * through the method, then the curve, then OnFactor(). The sign of `mAmountPerDelta` is the
 * direction, so turning round only flips it and leaves the factor alone. When a movement that
 * plays once ends, it is stopped before its listeners are told, so they can start it again.
 */
#include "client/ui/tween/UITweener.h"

#include "client/assets/AnimationCurveData.h"
#include "client/assets/AssetMgr.h"
#include "engine/core/Describe.h"
#include "engine/core/Time.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>
#include <cmath>

using namespace Engine;
using Quillmark::Framework::AssetManager::AssetMgr;
using Quillmark::UIAnimationCurve::AnimationCurveData;

namespace Quillmark::UI
{
using Method = UITweener::Method;
using Style = UITweener::Style;
using PageType = UITweener::TweenTypeOfPage;

static const auto directions = Describe<TweenDirection>("Quillmark.UI.TweenDirection")
                                   .Members<TweenDirection::Reverse, TweenDirection::Toggle, TweenDirection::Forward>();
static const auto methods = Describe<Method>("Quillmark.UI.UITweener.Method")
                                .Members<Method::Linear, Method::EaseIn, Method::EaseOut, Method::EaseInOut,
                                         Method::BounceIn, Method::BounceOut>();
static const auto styles =
    Describe<Style>("Quillmark.UI.UITweener.Style").Members<Style::Once, Style::Loop, Style::PingPong>();
static const auto pageTypes =
    Describe<PageType>("Quillmark.UI.UITweener.TweenTypeOfPage").Members<PageType::Open, PageType::Close>();

static const auto description =
    Describe<UITweener, Component>("Quillmark.UI.UITweener")
        .Members<&UITweener::tweenName, &UITweener::autoPlay, &UITweener::method, &UITweener::style,
                 &UITweener::animationCurve, &UITweener::ignoreTimeScale, &UITweener::delay, &UITweener::duration,
                 &UITweener::steeperCurves, &UITweener::tweenGroup, &UITweener::tweenType, &UITweener::playForwardAudio,
                 &UITweener::playReverseAudio, &UITweener::inLateUpdate, &UITweener::eventReceiver,
                 &UITweener::callWhenFinished, &UITweener::changeDirEvent>()
        .Members<&UITweener::PlayLogic, &UITweener::Play, &UITweener::Toggle, &UITweener::Stop, &UITweener::Pause,
                 &UITweener::Continue, &UITweener::ResetToBeginning, &UITweener::ResetToInit, &UITweener::ResetToEnd,
                 &UITweener::ResetState, &UITweener::Destroy, &UITweener::GetTweenTime, &UITweener::Sample>()
        .Members<static_cast<void (UITweener::*)(const UITweener::Callback &)>(&UITweener::SetOnFinished),
                 &UITweener::SetOnFinishedEx, &UITweener::SetOneShotOnFinished, &UITweener::SetOneShotOnFinishedEx,
                 static_cast<void (UITweener::*)(const UITweener::Callback &)>(&UITweener::AddOnFinished),
                 static_cast<void (UITweener::*)(const UITweener::Callback &)>(&UITweener::RemoveOnFinished),
                 static_cast<void (UITweener::*)(const EventDelegate &)>(&UITweener::RemoveOnFinished),
                 &UITweener::current, &UITweener::audioSwitch, &UITweener::GetHierarchy>()
        .Derived<&UITweener::isPlaying>()
        .Derived<&UITweener::tweenFactor, &UITweener::SetTweenFactor>();

Ref<UITweener> UITweener::current;
bool UITweener::audioSwitch = true;

namespace
{
/// A ball that comes to rest at 1.
float Bounce(float aX)
{
    constexpr float STEEP = 7.5625f;
    // Each arc is a parabola that starts and ends near 1 and dips in its middle, to 0.75, 0.9375
    // and 0.984375 in turn.
    const auto arc = [&](float aMiddle, float aHeight) { return STEEP * (aX - aMiddle) * (aX - aMiddle) + aHeight; };
    if (aX < 0.363636f) return 7.5685f * aX * aX;
    if (aX < 0.727272f) return arc(0.545454f, 0.75f);
    if (aX < 0.90909f) return arc(0.818181f, 0.9375f);
    return arc(0.9545454f, 0.984375f);
}

constexpr float QUARTER = 1.5707964f, ROUND = 6.2831855f;
}

std::shared_ptr<AnimationCurve> UITweener::Straight()
{
    // Made anew for each call, so changing one movement's curve doesn't change another's.
    return std::make_shared<AnimationCurve>(std::vector<AnimationCurve::Key>{{0, 0, 0, 1}, {1, 1, 1, 0}});
}

float UITweener::At(const std::shared_ptr<AnimationCurve> &aCurve, float aFactor)
{
    return aCurve ? aCurve->Evaluate(aFactor) : aFactor;
}

std::shared_ptr<AnimationCurve> UITweener::LoadCurve(const std::string &aName, Object *aPage,
                                                     const std::shared_ptr<AnimationCurve> &aElse)
{
    const auto *data = AssetMgr::GetAssetAnimationCurveData(AnimationCurveData::GetAssetPath(aName), aPage);
    // Data that holds no curve gives null, which At() takes as a straight one.
    return data ? data->animationCurve : aElse;
}

float UITweener::amountPerDelta()
{
    // Worked out again only when `duration` has changed. The old sign is kept: a new duration of
    // 0.5 on a movement that runs backwards gives -2. Without a duration the rate is 1000, enough
    // to cross the whole way in a millisecond.
    if (mDuration != duration)
    {
        mDuration = duration;
        mAmountPerDelta = std::copysign(duration > 0 ? 1 / duration : 1000, mAmountPerDelta);
    }
    return mAmountPerDelta;
}

// Only places the factor; the object moves with the next sample.
void UITweener::SetTweenFactor(float aFactor) { mFactor = std::clamp(aFactor, 0.f, 1.f); }

TweenDirection UITweener::direction()
{
    const TweenDirection now = amountPerDelta() < 0 ? TweenDirection::Reverse : TweenDirection::Forward;
    // The new direction is stored before anything is played. An infinite factor lets every entry
    // of the old direction pass, so sounds skipped by the turn are still heard. After a fresh
    // start the old value is `Toggle`, for which PlayPassed() plays nothing.
    if (const TweenDirection before = std::exchange(mHeardDir, now); now != before)
    {
        PlayPassed(before, before == TweenDirection::Forward ? HUGE_VALF : -HUGE_VALF); // all that was still to come
        mHeard.clear();
    }
    // Kept apart from `mHeardDir`, which each start sets back, so a restart in the same direction
    // isn't told as a change. As the value is exchanged first, a handler that calls direction()
    // doesn't set off the event again.
    if (std::exchange(mLastDir, now) != now && !changeDirEvent.IsGone())
        Guard([&] { return CallName("changeDirEvent"); }, [&] { changeDirEvent(now); });
    return now;
}

void UITweener::PlayLogic(bool aForward, const std::string &aCurveDataPath, bool aIsStartOrClose)
{
    if (aIsStartOrClose) OnPlayStart();
    else OnPlayClose();
    if (!aCurveDataPath.empty()) animationCurve = LoadCurve(aCurveDataPath, nullptr, animationCurve);
    // Only the sign changes. One that stands at 0.3 and is played backwards goes from 0.3 to 0.
    mAmountPerDelta = std::copysign(amountPerDelta(), aForward ? 1.f : -1.f);
    mPlaying = true;
    audioSwitch = true;
    // Takes the first step now rather than with the next update. Before OnCreate() it is only
    // marked as playing.
    if (mInit && !mPaused && !inLateUpdate) Advance();
}

void UITweener::Play(bool aForward, const std::string &aCurveDataPath, bool aIsStartOrClose)
{
    if (!mPlaying) PlayLogic(aForward, aCurveDataPath, aIsStartOrClose);
}

void UITweener::Toggle()
{
    // At 0 the only way is forward. Anywhere else it turns round, so one that ended at 1 runs
    // back.
    mAmountPerDelta = mFactor > 0 ? -amountPerDelta() : std::abs(amountPerDelta());
    mPlaying = true;
}

void UITweener::ResetToBeginning()
{
    mStarted = false;
    // The beginning depends on the direction: a backward movement begins at 1. ResetToInit() goes
    // to 0 in either case.
    mFactor = amountPerDelta() < 0 ? 1 : 0;
    Sample(tweenFactor(), false);
}

void UITweener::ResetToInit()
{
    mStarted = false;
    mFactor = 0;
    Sample(0, false);
}

void UITweener::ResetToEnd()
{
    // Stops without Finish(), so no listener is told.
    mStarted = mPlaying = false;
    mFactor = 1;
    Sample(1, false);
}

void UITweener::ResetState()
{
    mStarted = mPlaying = mPaused = false;
    mStartTime = 0;
    // Makes amountPerDelta() work out the rate again; for a duration of 0 the 1000 set below is
    // already right. Nothing is sampled, so the object stays where it is.
    mDuration = 0;
    mFactor = 0;
    mAmountPerDelta = 1000;
}

void UITweener::Reset()
{
    // Once started, the ends stay as they are. Before that both become the current value, so a
    // PlaceTween has no way to go until one of them is set.
    if (mStarted) return;
    SetStartToCurrentValue();
    SetEndToCurrentValue();
}

void UITweener::Destroy() { Engine::Destroy(this); }

double UITweener::Now() const { return ignoreTimeScale ? Time::UnscaledNow() : Time::Now(); }

void UITweener::Advance()
{
    const float delta = ignoreTimeScale ? Time::UnscaledDelta() : Time::Delta();
    const double now = Now();
    if (!mStarted)
    {
        mStarted = true;
        // The delay counts from the first step, on the same clock that Now() reads later.
        mStartTime = now + delay;
        mHeardDir = TweenDirection::Toggle; // nothing is due any more from the last pass
        mHeard.clear();
    }
    if (now < mStartTime) return;
    // The rate carries the direction: with a duration of 0.5, a frame of 0.02 seconds adds 0.04,
    // or takes it away when running backwards.
    mFactor += double(delta * amountPerDelta());

    switch (style)
    {
    case Style::Once:
        // Exactly 0 or 1 is still on the way, as a backward movement begins at 1 and a forward one
        // at 0. Without a duration it ends with this first step.
        if (duration == 0 || mFactor > 1 || mFactor < 0) Finish();
        else Sample(tweenFactor(), false);
        break;
    case Style::Loop:
        if (mFactor > 1)
        {
            // The rest of this round's sounds must play before the factor wraps, say from 1.25 to
            // 0.25. Clearing the list afterwards lets them be heard again in the next round.
            PlayPassed(direction(), tweenFactor());
            mFactor -= std::floor(mFactor);
            mHeard.clear();
        }
        Sample(tweenFactor(), false);
        break;
    case Style::PingPong:
        if (mFactor > 1 || mFactor < 0)
        {
            // What went beyond an end is reflected: 1.2 becomes 0.8 and -0.3 becomes 0.3. The sign
            // flips with it, and direction() below notices the turn.
            const double beyond = mFactor > 1 ? mFactor : -mFactor;
            const double back = beyond - std::floor(beyond);
            mFactor = mFactor > 1 ? 1 - back : back;
            mAmountPerDelta = -mAmountPerDelta;
        }
        Sample(tweenFactor(), false);
        break;
    }
    // Comes after the switch, so that entries at the very end are reached too: Finish() puts the
    // factor at exactly 0 or 1.
    PlayPassed(direction(), tweenFactor());
}

void UITweener::Finish()
{
    mIsPart = false;
    mFactor = amountPerDelta() < 0 ? 0 : 1; // also if no time has gone by
    Sample(tweenFactor(), true);
    // Must come before the listeners are told, or it would undo a new start made by one of them.
    mPlaying = false;
    OnEnded();
    // A listener may play this movement again, and without a duration it ends at once, inside that
    // call. It is not told a second time then, which would go round forever.
    if (current != Ref(this)) TellEnd();
}

void UITweener::TellEnd()
{
    const Ref<UITweener> before = std::exchange(current, this);
    if (!onFinished.empty())
    {
        // The list is moved out, so listeners added meanwhile land in `onFinished` and wait for
        // the next end. `mTemp` lets removals reach the list being called, and must be null again
        // before that list goes out of scope.
        EventDelegate::List told = std::exchange(onFinished, {});
        mTemp = &told;
        EventDelegate::Execute(told);
        mTemp = nullptr;
        // Lasting listeners go back behind those added meanwhile, unless an equal one is there.
        // With A and a one-shot B, where A adds C, the list is then C, A.
        for (const auto &entry : told)
            if (entry && !entry->oneShot) EventDelegate::Add(onFinished, *entry, false);
    }
    if (eventReceiver && !callWhenFinished.empty()) eventReceiver->Send(callWhenFinished, this);
    // Ends can nest, when a listener sets off another movement that ends at once, so the outer one
    // is put back.
    current = before;
}

float UITweener::Shaped(float aFactor) const
{
    const float v = std::clamp(aFactor, 0.f, 1.f);
    switch (method)
    {
    case Method::Linear: return v;
    case Method::EaseIn:
    {
        // Halfway this gives about 0.29, and 0.09 when steeper.
        const float eased = 1 - std::sin(QUARTER * (1 - v));
        return steeperCurves ? eased * eased : eased;
    }
    case Method::EaseOut:
    {
        // Halfway this gives about 0.71, and 0.91 when steeper.
        const float eased = std::sin(QUARTER * v);
        return steeperCurves ? 1 - (1 - eased) * (1 - eased) : eased;
    }
    case Method::EaseInOut:
    {
        const float eased = v - std::sin(ROUND * v) / ROUND;
        if (!steeperCurves) return eased;
        // Each half is steepened by its distance from the middle, and the sign puts it back on its
        // side. A quarter of the way gives about 0.09, and 0.02 when steeper.
        const float side = 2 * eased - 1, rest = 1 - std::abs(side);
        return std::copysign(1 - rest * rest, side) * 0.5f + 0.5f;
    }
    // Bounces towards the end of the way; `BounceOut` is its mirror image and bounces at the
    // start.
    case Method::BounceIn: return Bounce(v);
    case Method::BounceOut: return 1 - Bounce(1 - v);
    }
    return v;
}

// `mFactor` is not touched, so any point can be shown without losing the place. The clamp comes
// before the curve, so only the curve can lead beyond 0 and 1.
void UITweener::Sample(float aFactor, bool aIsFinished) { OnFactor(At(animationCurve, Shaped(aFactor)), aIsFinished); }

void UITweener::SetOnFinished(const Callback &aDel)
{
    onFinished.clear();
    SetOnFinishedEx(aDel);
}

void UITweener::SetOnFinishedEx(const Callback &aDel) { onFinished.push_back(std::make_shared<EventDelegate>(aDel)); }

void UITweener::SetOneShotOnFinished(const Callback &aDel)
{
    onFinished.clear();
    SetOneShotOnFinishedEx(aDel);
}

void UITweener::SetOneShotOnFinishedEx(const Callback &aDel)
{
    SetOnFinishedEx(aDel);
    // The last entry is the one just added.
    onFinished.back()->oneShot = true;
}

void UITweener::AddOnFinished(const Callback &aDel) { AddOnFinished(EventDelegate(aDel)); }
void UITweener::AddOnFinished(const EventDelegate &aDel) { EventDelegate::Add(onFinished, aDel, aDel.oneShot); }

void UITweener::RemoveOnFinished(const EventDelegate &aDel)
{
    EventDelegate::Remove(onFinished, aDel);
    // While the end is being told, the listeners are in the other list. One removed only from
    // `onFinished` would be put back afterwards.
    if (mTemp) EventDelegate::Remove(*mTemp, aDel);
}

void UITweener::ClearOnFinished()
{
    onFinished.clear();
    if (mTemp) mTemp->clear();
}

void UITweener::OnReused()
{
    // Waiting for its delay counts as under way too.
    const bool isUnderWay = mIsPart || Now() < mStartTime || (mFactor > 0 && mFactor < 1);
    if (isUnderWay && !(mPlaying && (autoPlay || style != Style::Once))) // in sight, these go on
    {
        mIsPart = mPlaying = false;
        // A forward movement that plays once and was left at 0.4 goes to 1, a backward one to 0.
        // It is shown as finished, but no listener is told.
        mFactor = style == Style::Once && amountPerDelta() > 0 ? 1 : 0; // without an end, as it began
        Sample(tweenFactor(), true);
    }
    const auto isOneShot = [](const auto &aEntry) { return aEntry && aEntry->oneShot; };
    std::erase_if(onFinished, isOneShot);
    if (mTemp) std::erase_if(*mTemp, isOneShot);
}

std::string UITweener::GetHierarchy(const SceneObject &aObject)
{
    const Engine::Transform *parent = aObject.Transform().Parent();
    // The parents are named first, up to the object that has none.
    return (parent ? GetHierarchy(parent->Owner()) + "\\" : "") + aObject.Name();
}

UITweener *UITweener::Begin(const Class &aType, SceneObject &aObject, float aDuration)
{
    UITweener *tween = nullptr;
    // Takes the first one of that class outside any group; those in a group are left alone.
    for (Component *component : aObject.Components())
        if (component->Is(aType) && static_cast<UITweener *>(component)->tweenGroup == 0)
        {
            tween = static_cast<UITweener *>(component);
            break;
        }
    if (!tween) tween = static_cast<UITweener *>(aObject.Add(aType));
    tween->duration = aDuration;
    tween->mStarted = false;
    tween->mFactor = 0;
    // The rate is asked for after `duration` is set, and made positive so that it runs forward.
    // Delay, method and listeners stay as they were. The caller still has to set the ends and then
    // call Settle().
    tween->mAmountPerDelta = std::abs(tween->amountPerDelta());
    tween->style = Style::Once;
    tween->animationCurve = Straight();
    tween->eventReceiver = nullptr;
    tween->callWhenFinished.clear();
    tween->mPlaying = true;
    return tween;
}

void UITweener::Settle()
{
    SetEnabled(duration > 0);
    if (duration > 0) return;
    Stop();
    // Shows the end at once, so both ends must be set by now. Listeners are not told.
    Sample(1, true);
}

void UITweener::PlayPassed(TweenDirection aDirection, float aFactor)
{
    // Either flag is enough for both directions; which entries play is decided by `clockwise`.
    const bool hasAudio = (playForwardAudio || playReverseAudio) && mAudioEventTrigger &&
                          mAudioEventTrigger->componentType == AudioEventTrigger::ComponentType::Tween;
    if (!hasAudio || aDirection == TweenDirection::Toggle) return;
    const bool isForward = aDirection == TweenDirection::Forward;
    const auto &entries = mAudioEventTrigger->tweenTypeList;
    for (size_t i = 0; i < entries.size(); ++i)
    {
        // At a factor of 0.5, a forward pass has reached an entry at 0.2, and a backward pass one
        // at 0.8.
        const bool isPassed = isForward ? entries[i].progress <= aFactor : entries[i].progress >= aFactor;
        if (entries[i].clockwise != isForward || !isPassed) continue;
        // Entries with one event are heard as one.
        const auto isSame = [&](size_t aHeard) { return entries[aHeard].audioEvent == entries[i].audioEvent; };
        // An entry also equals itself, so this keeps it from playing again with every frame.
        if (std::ranges::any_of(mHeard, isSame)) continue;
        mHeard.push_back(i);
        mAudioEventTrigger->PlayAudioByIndex(int32_t(i));
    }
}

void UITweener::OnCreate()
{
    mAudioEventTrigger = Owner().Get<AudioEventTrigger>();
    mInit = true;
}

void UITweener::OnEnable()
{
    mIsOpenOrClose = true;
    if (!autoPlay) return;
    // Goes first, as Play() may take a step at once.
    ResetToBeginning();
    Play(true, "", true);
}

void UITweener::OnDisable()
{
    // The factor stays, so a later Play() goes on from there, after waiting for the delay again.
    mStarted = mPlaying = mPaused = false;
    mHeard.clear();
}

void UITweener::OnUpdate()
{
    if (mPlaying && !mPaused && !inLateUpdate) Advance();
}

void UITweener::OnLateUpdate()
{
    // `inLateUpdate` picks one of the two updates, so they don't both advance it in a frame.
    if (mPlaying && !mPaused && inLateUpdate) Advance();
}
}
