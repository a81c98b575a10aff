/*
 * Turns a press that moves far enough along one axis into a slide, and leaves other presses to the
 * button it is built on. Pressing starts a routine that looks at the pointer once a frame, tells
 * the listener of the way while it is held, and ends the slide when it is gone. `mTriggerMove`
 * marks a slide under way; while it is set, the button's up and click are held back.
 */
#include "client/ui/widgets/TouchMove.h"

#include "client/core/Log.h"
#include "client/ui/widgets/CallBack.h"
#include "engine/core/Describe.h"
#include "engine/input/Input.h"

using namespace Engine;
using Quillmark::Framework::Log;

static const auto description = Describe<TouchMove, UIButtonExtension>("TouchMove")
                                    .Members<&TouchMove::LockMove, &TouchMove::mMaxDistance, &TouchMove::mHorizontal,
                                             &TouchMove::mOffset, &TouchMove::mIsDoubled, &TouchMove::SetMovingListener,
                                             &TouchMove::SetMoveEndListener, &TouchMove::IsMoveActionEnd>()
                                    .Derived<&TouchMove::CurrentDownPosition>();

std::optional<Vector2> TouchMove::Place() const
{
    if (mButtonDown) return Input::PressedAt(mPointer);
    return Input::IsDown(0) ? std::optional(Input::MousePosition()) : std::nullopt;
}

Vector2 TouchMove::CurrentDownPosition() const { return Place().value_or(Vector2(0)); }

void TouchMove::OnCreate()
{
    UIButtonExtension::OnCreate();
    // A distance of 5 becomes 10 once; a copy made with the flag set keeps the 10 instead of going
    // on to 20.
    if (!std::exchange(mIsDoubled, true)) mOffset *= 2;
}

void TouchMove::OnPointerDown(PointerEvent &aEvent)
{
    if (!aEvent.IsMain()) return;
    if (mButtonDown) return Log::Warn("Current button is down! " + Name());
    mPointer = aEvent.Pointer;
    if (CanPress())
    {
        mButtonDown = true;
        mDownPos = aEvent.Position;
        mMoveLen = 0;
        // A new press can come before the last routine has noticed that its own is over; without
        // this, two would follow the pointer.
        Stop(mRoutine);
        mRoutine = Start(Follow());
    }
    UIButtonExtension::OnPointerDown(aEvent);
}

Routine TouchMove::Follow()
{
    for (co_await NextFrame(); mButtonDown; co_await NextFrame())
    {
        const std::optional<Vector2> place = Place();
        if (!place) End();
        else if (!LockMove) Slide(*place);
    }
}

void TouchMove::Slide(const Vector2 &aPlace)
{
    const int axis = mHorizontal ? 0 : 1;
    if (!mTriggerMove)
    {
        if (std::abs(aPlace[axis] - mDownPos[axis]) <= mOffset) return;
        mTriggerMove = true;
        // The way is counted from here, so the first one told is 0 and not a jump by `mOffset`.
        mDownPos = aPlace;
    }
    const float most = std::abs(mMaxDistance), way = std::clamp(aPlace[axis] - mDownPos[axis], -most, most);
    // Going from 42 back to 30 tells a way of 30 and a `back` of 12; going on from 30 to 42 gives
    // -12.
    const float back = std::exchange(mMoveLen, way) - way;
    CallBack(*this, mOnMoving, way, back);
}

void TouchMove::End()
{
    mButtonDown = false;
    if (std::exchange(mTriggerMove, false)) CallBack(*this, mOnMoveEnd, mMoveLen);
}

void TouchMove::Up()
{
    if (!mTriggerMove) UIButtonExtension::Up();
}

void TouchMove::OnPointerClick(PointerEvent &aEvent)
{
    if (!mTriggerMove) UIButtonExtension::OnPointerClick(aEvent);
}

void TouchMove::OnPointerUp(PointerEvent &aEvent)
{
    if (aEvent.Pointer != mPointer) return;
    UIButtonExtension::OnPointerUp(aEvent);
    if (!mTriggerMove) mButtonDown = false; // a slide ends in `Follow`
}

void TouchMove::OnPointerExit(PointerEvent &aEvent)
{
    UIButtonExtension::OnPointerExit(aEvent);
    if (aEvent.Pointer == mPointer && Place()) End(); // it has slid off, and wasn't lifted
}

void TouchMove::OnDisable()
{
    UIButtonExtension::OnDisable();
    End();
}
