/*
 * Plays groups of effects by the clock and moves them along curves. PlayAnim sets up the state and
 * starts the first group; StartGroup plays its effects and notes a Flight for each that has a
 * target. OnUpdate moves the flights, counts down the group's time and starts the next one. After
 * the last group it waits until no flight is left, then ends through StopAnim. mRun changes
 * whenever a play begins or ends, so that code that has called scripts can see whether its play is
 * still the current one.
 */
#include "client/ui/effects/UIEffectAnimation.h"

#include "client/core/Log.h"
#include "client/ui/effects/UIEffect.h"
#include "engine/core/Describe.h"
#include "engine/core/Time.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>

using namespace Engine;

namespace Quillmark::Framework::UI
{
static const auto moveDescription =
    Describe<EMoveType>("Quillmark.Framework.UI.EMoveType").Members<EMoveType::LINEAR, EMoveType::SMOOTH>();
static const auto elementDescription =
    Describe<EffectAnimationInfo>("Quillmark.Framework.UI.EffectAnimationInfo")
        .Members<&EffectAnimationInfo::UIEffectObj, &EffectAnimationInfo::TargetTrans, &EffectAnimationInfo::MoveTime,
                 &EffectAnimationInfo::MoveType, &EffectAnimationInfo::ControllPoint>()
        .Constructor<>();
static const auto groupDescription = Describe<GroupInfo>("Quillmark.Framework.UI.GroupInfo")
                                         .Members<&GroupInfo::GroupTime, &GroupInfo::AnimInfoArr>()
                                         .Constructor<>();
static const auto description =
    Describe<UIEffectAnimation, Component>("Quillmark.Framework.UI.UIEffectAnimation")
        .Members<&UIEffectAnimation::mGroupInfoArr, &UIEffectAnimation::PlayAnim, &UIEffectAnimation::StopAnim,
                 &UIEffectAnimation::DeactiveGroupElement, &UIEffectAnimation::BezierPos,
                 &UIEffectAnimation::GetControllPointPos, &UIEffectAnimation::StartGroup,
                 &UIEffectAnimation::PlayGroupEff, &UIEffectAnimation::StopGroupEff>()
        .Defaults<&UIEffectAnimation::PlayAnim>({nullptr, 0, nullptr})
        .Defaults<&UIEffectAnimation::StopAnim>({false})
        .Derived<&UIEffectAnimation::mInPlaying>();

/// In its parent, which may move or be resized while something flies from there.
static Vector3 PlaceOf(Transform &aTransform)
{
    // PutTo must use the same measure as this, or a landed object would not return to its start.
    const RectTransform *rect = aTransform.AsRect();
    return rect ? rect->AnchoredPosition3D() : aTransform.LocalPosition();
}

static void PutTo(const Vector3 &aPlace, Transform &aTransform)
{
    if (RectTransform *rect = aTransform.AsRect()) rect->SetAnchoredPosition3D(aPlace);
    else aTransform.SetLocalPosition(aPlace);
}

void UIEffectAnimation::PlayAnim(const ActionVoid &aEndCallback, int32_t aStartGrpIndex,
                                 const ActionInt &aGrpAnimEndListener)
{
    // The three refusals change nothing, and the callbacks passed in are not called.
    if (mGroupInfoArr.empty()) return Log::Warn("Group info is null!");
    if (mPlays) return Log::Warn("Stop effect anim first! Current is playing effect anim.");
    if (aStartGrpIndex < 0 || size_t(aStartGrpIndex) >= mGroupInfoArr.size())
        return Log::Warn(CallName("PlayAnim") + ": there is no group " + std::to_string(aStartGrpIndex));
    ++mRun;
    mPlays = true;
    mGroup = aStartGrpIndex;
    mEndCallback = aEndCallback;
    mGroupEndCallback = aGrpAnimEndListener;
    // OnUpdate switches the component off while nothing plays, so it has to be switched on for
    // each play.
    SetEnabled(true);
    StartGroup(aStartGrpIndex);
}

void UIEffectAnimation::StartGroup(int32_t aGroupIndex)
{
    const std::shared_ptr<GroupInfo> group = mGroupInfoArr.at(size_t(aGroupIndex));
    // Stays 0 for a group that is null, empty or left out as a whole; the next group then begins
    // as soon as time moves on.
    mTimeLeft = 0;
    if (!group) return;
    // This and the elements are copies, because scripts that hear of a start may call StopAnim,
    // which clears mLeftOut, or change the group.
    const std::set<int32_t> leftOut = mLeftOut[aGroupIndex];
    const auto elements = group->AnimInfoArr;
    const int32_t run = mRun; // scripts hear of each start, and may stop it all
    for (size_t i = 0; i < elements.size() && run == mRun; ++i)
    {
        // Left-out elements count from 1: the first one, at index 0, is looked up as 1.
        if (leftOut.contains(int32_t(i + 1))) continue;
        // One element that isn't left out is enough to give the group its full time, even if its
        // object is gone.
        mTimeLeft = group->GroupTime;
        const std::shared_ptr<EffectAnimationInfo> &element = elements[i];
        if (!element || !element->UIEffectObj) continue;
        if (element->TargetTrans)
        {
            // What still flies for an earlier group begins anew.
            const auto before = std::ranges::find(mFlights, element->UIEffectObj, &Flight::What);
            const bool isFlying = before != mFlights.end();
            // An object in flight is somewhere on its way. Its first start is kept, so that it
            // lands back there and not at a point in between.
            const Vector3 start = isFlying ? before->Start : PlaceOf(element->UIEffectObj->Transform());
            if (isFlying) mFlights.erase(before);
            // A bend of one half on both axes puts the control point midway, which makes the curve
            // a straight line at even speed. From 0 to 8 the control is 4, and a quarter of the
            // way gives 1.5 + 0.5 = 2.
            const bool isSmooth = element->MoveType == EMoveType::SMOOTH;
            mFlights.push_back({element->UIEffectObj, start, element->TargetTrans, element->TargetTrans->Position(),
                                isSmooth ? element->ControllPoint : Vector2(0.5f), element->MoveTime});
        }
        // The flight is noted before this, so that a script that stops everything on hearing of
        // the start also has this one landed.
        PlayGroupEff(element->UIEffectObj.Get());
    }
}

void UIEffectAnimation::OnUpdate()
{
    if (!mPlays) return SetEnabled(false); // a script has switched it on
    Move(Time::Delta());
    // The last group's time is over, but its flights may take longer.
    if (size_t(mGroup) >= mGroupInfoArr.size())
    {
        if (mFlights.empty()) StopAnim(true);
        return;
    }
    mTimeLeft -= Time::Delta();
    // Exactly 0 isn't over yet: a time of 0.5 in steps of 0.25 ends with the third. What was too
    // much isn't taken off the next group's time.
    if (mTimeLeft >= 0) return;
    const int32_t run = mRun;
    if (!mGroupEndCallback.IsGone())
        Guard([this] { return CallName("mGroupAnimEndCallback"); }, [&] { mGroupEndCallback(mGroup); });
    // If the listener has stopped the play or begun another, mGroup is no longer this play's to
    // raise.
    if (run == mRun && size_t(++mGroup) < mGroupInfoArr.size()) StartGroup(mGroup);
}

void UIEffectAnimation::Move(float aSeconds)
{
    const float depth = Transform().Position().z;
    for (Flight &flight : mFlights)
    {
        // Counted even if the object is gone; otherwise the flight would never be over, and the
        // play would never end.
        flight.Flown += aSeconds;
        if (!flight.What) continue;
        // Keeps the last step from going past the target, and a time of 0 from being a divisor.
        const float part = flight.IsOver() || flight.Time <= 0 ? 1 : flight.Flown / flight.Time;
        Engine::Transform &what = flight.What->Transform();
        // Put back to its start for a moment, to read where that is in the world now that the
        // parent may have moved.
        PutTo(flight.Start, what);
        const Vector2 from(what.Position());
        if (flight.Target) flight.To = flight.Target->Position(); // the target may move meanwhile
        const Vector2 bend = GetControllPointPos(from, flight.To, flight.Bend);
        what.SetPosition({BezierPos(from, flight.To, bend, part), depth});
    }
    // Flights that are over leave the list before any of them lands, because landing stops
    // effects, and scripts that hear of it may change the list.
    const auto firstOver = std::ranges::stable_partition(mFlights, std::not_fn(&Flight::IsOver)).begin();
    const std::vector<Flight> landed(firstOver, mFlights.end());
    mFlights.erase(firstOver, mFlights.end());
    for (size_t i = landed.size(); i-- > 0;) Land(landed[i]);
}

void UIEffectAnimation::Land(const Flight &aFlight)
{
    if (!aFlight.What) return;
    StopGroupEff(aFlight.What.Get());
    // Asked again, since scripts that heard of the stop may have destroyed the object.
    if (aFlight.What) PutTo(aFlight.Start, aFlight.What->Transform());
}

void UIEffectAnimation::StopAnim(bool aInvokeEndCallback)
{
    // Raised first, so that a StartGroup or OnUpdate that is still under way gives up.
    ++mRun;
    mPlays = false;
    // What is left out counts for one play only and has to be named again before the next.
    mLeftOut.clear();
    const ActionVoid callback = std::exchange(mEndCallback, {}); // which may play anew
    mGroupEndCallback = {};
    for (const Flight &flight : std::exchange(mFlights, {})) Land(flight);
    if (aInvokeEndCallback && !callback.IsGone())
        Guard([this] { return CallName("mEndCallback"); }, [&] { callback(); });
}

void UIEffectAnimation::DeactiveGroupElement(int32_t aGroupIndex, const LuaTable &aElementIndexArr)
{
    if (!aElementIndexArr) return Log::Warn("IndexArr is null!");
    if (aGroupIndex < 0 || size_t(aGroupIndex) >= mGroupInfoArr.size())
        return Log::Warn("GroupIndex out of range! GrpIndex " + std::to_string(aGroupIndex) + " GroupArrCount " +
                         std::to_string(mGroupInfoArr.size()) + ".");
    // Calls add up until the play is stopped; numbers beyond the group's elements match nothing.
    for (int64_t i = 1; i <= aElementIndexArr.Length(); ++i)
        mLeftOut[aGroupIndex].insert(aElementIndexArr.Get<int32_t>(i));
}

Vector2 UIEffectAnimation::BezierPos(const Vector2 &aSource, const Vector2 &aTarget, const Vector2 &aControl,
                                     float aPercent)
{
    // Gives the source at 0 and the target at 1. The control point is only approached: halfway it
    // weighs 0.5, and each end 0.25.
    const float left = 1 - aPercent;
    return left * left * aSource + 2 * aPercent * left * aControl + aPercent * aPercent * aTarget;
}

void UIEffectAnimation::PlayGroupEff(SceneObject *aEffObj)
{
    // Plays the default path of the UIEffect. An object without one still flies, but nothing is
    // played.
    if (auto *effect = aEffObj ? aEffObj->Get<UIEffect>() : nullptr) effect->Play(-1, {});
}

void UIEffectAnimation::StopGroupEff(SceneObject *aEffObj)
{
    if (auto *effect = aEffObj ? aEffObj->Get<UIEffect>() : nullptr) effect->Stop();
}
}
