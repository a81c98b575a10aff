/*
 * Turns a list of elements through a fixed row of slots by setting the time of an animation by
 * hand. The position is a fraction, `mPlace`: Turn splits it into the element in the select slot
 * and the progress of the up or down state, and calls Fill when that element changes. Dragging
 * sets the position directly, while letting go and turning only set `mTarget`, which OnUpdate then
 * approaches. Scripts give the count with SetElementInfo before SetDefaultSelectIndex, which
 * limits its index by that count and fills the slots.
 */
#include "client/ui/lists/wheels/SliderList.h"

#include "client/core/Log.h"
#include "client/ui/binding/LuaPart.h"
#include "engine/core/Describe.h"
#include "engine/core/Time.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/ScreenPoint.h"

#include <algorithm>
#include <cmath>

using namespace Engine;
using Quillmark::UI::LuaPart;

namespace Quillmark::Framework::UI
{
static const auto description =
    Describe<SliderList, Component>("Quillmark.Framework.UI.SliderList")
        .Members<&SliderList::NormalRectTrans, &SliderList::SelectRectTrans, &SliderList::FrontItemArr,
                 &SliderList::BackItemArr, &SliderList::DoSelectRate, &SliderList::Anim_Up, &SliderList::Anim_Down,
                 &SliderList::Default, &SliderList::AutoPlaySpeed, &SliderList::PlayProgress,
                 &SliderList::SetElementInfo, &SliderList::SetUpdateFunction, &SliderList::SetDefaultSelectIndex,
                 &SliderList::FindIndex>();

// A length above 0 marks it as done; until then each call tries again.
bool SliderList::SetUp()
{
    if (mLen > 0) return true;
    mAnimator = Owner().Get<Animator>();
    mInputButton = Owner().Get<UIButtonExtension>();
    const char *missing = !mAnimator         ? "Animator is null!"
                          : !mInputButton    ? "InputButton is null!"
                          : !SelectRectTrans ? "SelectRectTrans is null!"
                          : !NormalRectTrans ? "NormalRectTrans is null!"
                                             : nullptr;
    if (!missing)
    {
        const double height = double(SelectRectTrans->Size().y) + double(NormalRectTrans->Size().y);
        // The distance between the centres of the select slot and a normal one, which is the drag
        // for one element: heights of 120 and 80 at scale 1 give 100.
        mLen = height * double(SelectRectTrans->LocalScale().y) / 2;
        if (!(mLen > 0)) missing = "its slots have no height";
    }
    if (missing)
    {
        Log::Warn(CallName("SetUp") + ": " + missing);
        return false;
    }
    // Turn sets the animation's time itself, so it mustn't run on its own.
    mAnimator->Speed = 0;
    return true;
}

void SliderList::OnStart()
{
    // Fills only if no script has done so before the start.
    if (!mIsFilled && SetUp()) mFilling.Do([this] { Fill(); });
}

void SliderList::SetElementInfo(int32_t aMaxEleNum, int32_t aAllowSelectMaxIndex)
{
    if (aMaxEleNum < 0 || aAllowSelectMaxIndex < 0)
        Log::Warn(CallName("SetElementInfo") + ": " + std::to_string(aMaxEleNum) + " elements, and " +
                  std::to_string(aAllowSelectMaxIndex) + " as the last one to select, count as 0 where below");
    // Only stored: slots already on view don't change until the next Fill.
    mMaxEleNum = std::max(aMaxEleNum, 0);
    mAllowSelectMaxIndex = std::max(aAllowSelectMaxIndex, 0);
}

void SliderList::SetUpdateFunction(const LuaIntegration::UpdateItemFunction &aFunc)
{
    mUpdateItemFunction = aFunc;
    mFilling.Renew(true);
}

void SliderList::SetDefaultSelectIndex(int32_t aDefaultIndex)
{
    const int32_t index = std::clamp(aDefaultIndex, 0, Last());
    if (index != aDefaultIndex)
        Log::Warn(CallName("SetDefaultSelectIndex") + ": there is no element " + std::to_string(aDefaultIndex) +
                  " among " + std::to_string(mMaxEleNum));
    mFilling.Do(
        [this, index]
        {
            if (mLen > 0 && index != mShown)
                for (const auto &[slot, element] : Slots())
                    if (slot) LuaPart::PutAway(*slot);
            // The drag's starting point moves along too, so a finger that is down goes on from the
            // new element instead of jumping back.
            mPlace = mHeldPlace = mShown = mOrigin = mTarget = index;
            mHeldHeight = mHeight;
            if (!SetUp()) return;
            Turn(index);
            // `mShown` already equals the index, so Turn sees no change and doesn't fill by
            // itself.
            Fill();
        });
}

// Pairs the slots with consecutive elements around the shown one: with 2 in front and element 5
// shown, they get 3 and 4, the select slot 5, those behind 6 onwards. A missing slot still uses up
// its number, so the others keep theirs.
std::vector<SliderList::Slot> SliderList::Slots() const
{
    std::vector<Slot> slots;
    int64_t element = int64_t(mShown) - int64_t(FrontItemArr.size());
    for (const Ref<SceneObject> &slot : FrontItemArr) slots.emplace_back(slot, element++);
    slots.emplace_back(SelectRectTrans ? &SelectRectTrans->Owner() : nullptr, element++);
    for (const Ref<SceneObject> &slot : BackItemArr) slots.emplace_back(slot, element++);
    return slots;
}

int32_t SliderList::FindIndex(const SceneObject *aItemObject) const
{
    for (const auto &[slot, element] : Slots())
        if (slot && slot.Get() == aItemObject) return int32_t(element);
    return -1;
}

void SliderList::Fill()
{
    mIsFilled = true;
    for (const auto &[slot, element] : Slots())
    {
        const bool isThere = element >= 0 && element < mMaxEleNum;
        if (slot && isThere) slot->SetActive(true);
        else if (slot) LuaPart::PutAway(*slot);
        if (!slot || !isThere || mUpdateItemFunction.IsGone()) continue;
        const auto fill = [&] { mUpdateItemFunction(int32_t(element), mShown, slot.Get()); };
        const auto name = [&]
        { return CallName("SetUpdateFunction") + ", filling element " + std::to_string(element); };
        mFilling.Begin(*slot, element);
        Guard(name, fill);
        // The callback may have ended this round; the rest would be outdated, so all is filled
        // anew.
        if (mFilling.IsOver()) return mFilling.Do([this] { Fill(); });
    }
}

// With a DoSelectRate of 0.3 and origin 3, letting go at 3.4 selects 4, at 2.6 it selects 2, and
// at 3.2 it stays at 3.
int32_t SliderList::Selected() const
{
    if (PlayProgress <= 0 || PlayProgress < DoSelectRate) return mShown;
    return std::clamp(mPlace > mOrigin ? mShown + 1 : mShown - 1, 0, Last());
}

void SliderList::Turn(double aPlace)
{
    mPlace = std::clamp(aPlace, 0.0, double(Last()));
    const double whole = std::round(mPlace);
    const double place = std::abs(mPlace - whole) * mLen < 1 ? whole : mPlace; // nobody sees less than a unit
    const bool isUp = place > mOrigin;
    // Rounds towards the origin, so the progress grows on the way out: from origin 3, place 3.4
    // shows 3 with 0.4 of the up state, 2.7 shows 3 with 0.3 of the down state, and 4.2 shows 4
    // with 0.2 of the up state.
    const auto shown = int32_t(isUp ? std::floor(place) : std::ceil(place));
    if (shown != mShown)
        for (const auto &[slot, element] : Slots())
            if (slot) EventSystem::Free(*slot); // a finger on a slot mustn't click the element that it shows next
    PlayProgress = float(std::abs(place - shown));
    if (mAnimator)
    {
        mAnimator->Play(PlayProgress <= 0 ? Default : isUp ? Anim_Up : Anim_Down, PlayProgress);
        // Applies the pose now, without letting time pass.
        mAnimator->Advance(0);
    }
    if (std::exchange(mShown, shown) != shown) Fill();
}

void SliderList::TurnTo(double aPlace)
{
    mFilling.Do([this, aPlace] { Turn(aPlace); });
}

double SliderList::HeightOf(const Vector2 &aPoint) const
{
    // Starts from the last height, which remains if the conversion writes nothing.
    Vector2 point{0, mHeight};
    ScreenPoint::ToRect(Owner().MakeRect(), aPoint, Canvas::CameraAt(Owner()), point);
    return double(point.y);
}

void SliderList::OnHeld(const Vector2 &aPoint)
{
    mHeldHeight = mHeight = HeightOf(aPoint);
    mHeldPlace = mPlace;
    // Taking the element shown, not the one selected, keeps the picture still when a turning list
    // is caught.
    mOrigin = mShown;
}

void SliderList::OnPulled(const Vector2 &aPoint)
{
    mHeight = HeightOf(aPoint);
    // Counted from the press, so small errors don't add up: with a length of 100, 50 units upwards
    // add half an element.
    TurnTo(mHeldPlace + (mHeight - mHeldHeight) / mLen);
}

void SliderList::OnLetGo() { mTarget = std::min(Selected(), mAllowSelectMaxIndex); }

void SliderList::OnTurned(int32_t aSteps)
{
    mTarget = int32_t(std::clamp<int64_t>(int64_t(mTarget) + aSteps, 0, std::min(Last(), mAllowSelectMaxIndex)));
}

float SliderList::LengthOf(const std::string &aState) const
{
    if (!mAnimator || !mAnimator->Controller) return 0;
    const std::vector<AnimatorController::State> &states = mAnimator->Controller->States;
    const auto state = std::ranges::find(states, aState, &AnimatorController::State::Name);
    return state != states.end() && state->Clip ? state->Clip->Length() : 0;
}

void SliderList::OnUpdate()
{
    if (mLen <= 0 || !mInputButton) return;
    Follow(*mInputButton);
    const int32_t target = std::min(mTarget, Last());
    if (!IsActive() || IsHeld() || mPlace == target) return;
    const float length = LengthOf(mPlace > mOrigin ? Anim_Up : Anim_Down);
    const double left = target - mPlace;
    const bool isTimed = length > 0 && AutoPlaySpeed > 0;
    // One element takes the state's clip length divided by the speed: 0.5 seconds at speed 1 make
    // 0.04 elements in a frame of 0.02. Without a clip or a speed it arrives at once.
    const double step = isTimed ? double(AutoPlaySpeed * Time::UnscaledDelta() / length) : std::abs(left);
    // The last step lands exactly on the target, which the comparison above needs to come to rest.
    TurnTo(std::abs(left) <= step ? target : mPlace + std::copysign(step, left));
}

void SliderList::OnEnable()
{
    if (mLen > 0) TurnTo(mPlace);
}

void SliderList::OnDisable()
{
    // First, because letting go may still choose the target that is taken over next; OnEnable then
    // shows that place.
    LetGo();
    mPlace = std::min(mTarget, Last()); // hidden, it doesn't turn: it is there at once
}
}
