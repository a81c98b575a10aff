/*
 * Turns each frame's pointer changes into lists of fingers for the recognisers. `Process` runs on
 * `Input::OnPointers` while the component is enabled; it passes each change to `Follow`, which
 * keeps `mTouches` up to date and calls `Tell`. Moves are gathered and told once, but always
 * before a finger comes or goes, so that recognisers see the last positions of the old set first.
 */
#include "engine/gestures/GestureSystem.h"

#include "engine/core/Describe.h"
#include "engine/ui/EventSystem.h"

#include <algorithm>

namespace Engine
{
static const auto description = Describe<GestureSystem, Component>("Engine.GestureSystem")
                                    .Members<&GestureSystem::Current, &GestureSystem::Forget>();

// In order of creation, from `OnCreate` to `OnDestroy`, so those that are switched off are in it
// too.
static std::vector<GestureSystem *> created;

GestureSystem *GestureSystem::Current()
{
    const auto system = std::ranges::find_if(created, [](auto *aOne) { return aOne->Owner().IsActiveInScene(); });
    return system == created.end() ? nullptr : *system;
}

void GestureSystem::OnCreate() { created.push_back(this); }
void GestureSystem::OnDestroy() { std::erase(created, this); }
void GestureSystem::OnEnable() { Input::OnPointers += Bind(this, &GestureSystem::Process); }

void GestureSystem::OnDisable()
{
    Input::OnPointers -= Bind(this, &GestureSystem::Process);
    Forget();
}

void GestureSystem::OnPause(bool aPaused)
{
    if (aPaused) Forget(); // while the app is away, nobody tells where the fingers go
}

void GestureSystem::Forget()
{
    mTouches.clear();
    mDoPagesCount = true;
    // No touches are left by now, so each active recogniser gets an empty list, with `LOST` as the
    // reason.
    Tell(PointerChange::EKind::LOST);
}

void GestureSystem::Process()
{
    // Movement counts for one frame: it is cleared here and then summed over the changes, so steps
    // of 3 and 4 pixels make 7.
    for (auto &[finger, isOnPage] : mTouches)
    {
        finger.Move = {};
        finger.JustDown = false;
    }
    for (const PointerChange &change : Input::Changes())
        if (IsActive()) Follow(change); // whoever hears of a gesture may switch all off
    if (std::exchange(mHaveMoved, false)) Tell(PointerChange::EKind::MOVED);

    const Vector2 place = Input::MousePosition();
    const float turns = Input::Wheel().y;
    // Over a page, the wheel is not for gestures.
    if (turns == 0 || !IsActive() || !EventSystem::Hits(place).empty()) return;
    for (Recogniser *recogniser : Owner().GetAllBelow<Recogniser>())
        if (recogniser->IsActive()) recogniser->Turn(turns, place);
}

void GestureSystem::Follow(const PointerChange &aChange)
{
    using enum PointerChange::EKind;
    if (aChange.Pointer < -1) return; // the mouse's other buttons
    const auto isIt = [&](const Touch &aTouch) { return aTouch.Finger.Id == aChange.Pointer; };
    const auto touch = std::ranges::find_if(mTouches, isIt);
    // A release may bring a new position as well. That last way is told as a move below, before
    // the finger is taken out.
    if (touch != mTouches.end() && (aChange.Kind == MOVED || aChange.Kind == RELEASED))
    {
        mHaveMoved |= touch->Finger.Position != aChange.Position;
        touch->Finger.Move += aChange.Position - touch->Finger.Position;
        touch->Finger.Position = aChange.Position;
    }
    if (aChange.Kind == MOVED) return; // all that moved in a frame is told at once

    if (std::exchange(mHaveMoved, false)) Tell(MOVED);
    // Also true if a finger is pressed that is still in the list: the old touch is told as lost
    // before the new one begins.
    if (std::erase_if(mTouches, isIt))
    {
        // With no fingers left this is true, which is the state to start from.
        mDoPagesCount = std::ranges::all_of(mTouches, &Touch::IsOnPage);
        Tell(aChange.Kind == RELEASED ? RELEASED : LOST);
    }
    if (aChange.Kind == PRESSED) Press(aChange);
}

void GestureSystem::Press(const PointerChange &aChange)
{
    const bool isOnPage = !EventSystem::Hits(aChange.Position).empty();
    // Until now all touches were on pages, so once the flag is down the recognisers get an empty
    // list. The new finger is added only after that.
    if (!isOnPage && std::exchange(mDoPagesCount, false)) Tell(aChange.Kind); // gestures on pages end first
    if (!IsActive()) return;
    mTouches.push_back({{aChange.Pointer, aChange.Position, {}, true}, isOnPage});
    // Needed although the flag was lowered above: a recogniser that was told may have called
    // `Forget`, which raises it again.
    mDoPagesCount &= isOnPage;
    // A finger on a page beside one elsewhere is kept but not told, as it changes nothing for the
    // recognisers.
    if (mDoPagesCount == isOnPage) Tell(aChange.Kind);
}

void GestureSystem::Tell(PointerChange::EKind aWhat)
{
    for (Recogniser *recogniser : Owner().GetAllBelow<Recogniser>())
    {
        if (!recogniser->IsActive()) continue;
        std::vector<Finger> fingers; // anew for each, since what one tells may change them
        for (const Touch &touch : mTouches)
            if (touch.IsOnPage == mDoPagesCount) fingers.push_back(touch.Finger);
        recogniser->Follow(fingers, aWhat);
    }
}
}
