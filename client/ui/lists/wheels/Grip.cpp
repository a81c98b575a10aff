/*
 * Turns the pointer changes of a frame into calls of the `On...` methods. `Follow` goes through
 * them in order, then checks whether the holder may stay, and at last looks for a pointer that is
 * already down. State is set before each call, so that the method called sees the new one.
 */
#include "client/ui/lists/wheels/Grip.h"

#include "engine/input/Input.h"
#include "engine/ui/EventSystem.h"

#include <cmath>

using namespace Engine;

namespace Quillmark::UI
{
void Grip::Hold(int32_t aPointer, const Vector2 &aPoint)
{
    mPointer = aPointer;
    mPoint = aPoint;
    OnHeld(aPoint);
}

void Grip::PullTo(const Vector2 &aPoint)
{
    if (!IsHeld() || aPoint == mPoint) return;
    mPoint = aPoint;
    OnPulled(aPoint);
}

void Grip::LetGo()
{
    if (!IsHeld()) return;
    mPointer = NOBODY;
    OnLetGo();
}

void Grip::OnScroll(PointerEvent &aEvent)
{
    mTurns += aEvent.Scroll.x - aEvent.Scroll.y;
    // Keeps the rest: three turns of 0.4 make 1.2, so one step, and 0.2 stays. Steps made while it
    // is held are dropped.
    const float steps = std::trunc(mTurns);
    mTurns -= steps;
    if (steps != 0 && !IsHeld()) OnTurned(int32_t(steps));
}

void Grip::Follow(const UIButtonExtension &aArea)
{
    using enum PointerChange::EKind;
    const auto mayHold = [&](int32_t aPointer) { return aArea.IsOver(aPointer) && !EventSystem::IsTaken(aPointer); };
    if (EventSystem::IsTaken(mPointer)) LetGo();
    Vector2 point = mPoint; // all moves up to the next press or release count as one
    for (const PointerChange &change : Input::Changes())
    {
        if (!IsHeld() && change.Kind == PRESSED && aArea.IsOver(change.Pointer, true))
            Hold(change.Pointer, point = change.Position);
        if (change.Pointer != mPointer) continue;
        point = change.Position;
        if (change.Kind != RELEASED && change.Kind != LOST) continue;
        // The last move is told before the release, so a flick within one frame still has its full
        // way.
        PullTo(point);
        LetGo();
    }
    PullTo(point);
    if (IsHeld() && (!Input::PressedAt(mPointer) || !mayHold(mPointer))) LetGo();
    if (IsHeld()) return;
    for (const Finger &finger : Input::Fingers())
        if (mayHold(finger.Id)) return Hold(finger.Id, finger.Position);
    constexpr int32_t MOUSE = -1;
    const bool isMouse = Input::Fingers().empty(); // fingers also hold the mouse's button down
    if (isMouse && mayHold(MOUSE) && Input::IsDown(0)) Hold(MOUSE, Input::MousePosition());
}
}
