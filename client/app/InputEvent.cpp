/*
 * Turns the state of mouse or fingers into press, move, click, scroll and release events, once a
 * frame. `OnUpdate` picks one source, and both share one status through `Press` and `Release`.
 * Whether a page was under the pointer is found at the press and kept for what follows it. A
 * second finger turns a press into a pinch, which ends without click or release.
 */
#include "client/app/InputEvent.h"

#include "client/ui/helper/UnderPointer.h"
#include "engine/core/Describe.h"
#include "engine/core/Time.h"
#include "engine/render/Screen.h"
#include "engine/ui/EventSystem.h"

using namespace Engine;
using Quillmark::UI::UnderPointer;

namespace Quillmark::Game
{
static const auto description =
    Describe<InputEvent, Component>("Quillmark.Game.InputEvent")
        .Members<&InputEvent::LockInput, &InputEvent::AddDownListener, &InputEvent::RemoveDownListener,
                 &InputEvent::AddUpListener, &InputEvent::RemoveUpListener, &InputEvent::AddClick,
                 &InputEvent::RemoveClick, &InputEvent::AddMoveListener, &InputEvent::RemoveMoveListener,
                 &InputEvent::AddScrollListener, &InputEvent::RemoveScrollListener, &InputEvent::Clear,
                 &InputEvent::SetTouchMaxErrorOffest, &InputEvent::HasInput, &InputEvent::GetInputPosition,
                 &InputEvent::CheckValid>();

namespace
{
constexpr double CLICK_SECONDS = 1;
constexpr float MOUSE_SLACK = 1; // pixels

template <class... Args>
void Tell(const Delegate<void(Args...)> &aListeners, const std::type_identity_t<Args> &...aArgs)
{
    // Each listener is guarded by itself, so one that fails doesn't keep the others from hearing.
    aListeners.Each([](auto &&aCall) { Guard("a listener of the app's input", aCall); }, aArgs...);
}
}

void InputEvent::Clear()
{
    mClickEvent = mDownEvent = mUpEvent = nullptr;
    mScrollEvent = nullptr;
    mMoveEvent = nullptr;
}

// Fingers go before the mouse: with two of them down the answer is no, even if the button is
// pressed.
bool InputEvent::HasInput() const { return Input::FingerCount() ? Input::FingerCount() == 1 : Input::IsDown(0); }

bool InputEvent::CheckValid(const Vector2 &aPosition) const
{
    const Vector2 screen = Screen::Size();
    return aPosition.x >= 0 && aPosition.y >= 0 && aPosition.x <= screen.x && aPosition.y <= screen.y;
}

void InputEvent::OnUpdate()
{
    // The status stands still meanwhile. A press that ended during the lock gets its release in
    // the first frame after it, if nothing is down by then.
    if (LockInput || !EventSystem::Current()) return;
    // A finger's end comes in a frame without one; and a computer may have both a mouse and a screen to touch.
    mByFingers = Input::FingerCount() || (mByFingers && mInputStatus != InputStatus::Up);
    mByFingers ? UpdateTouches(Input::Fingers()) : UpdateMouse();
}

void InputEvent::UpdateMouse()
{
    const Vector2 position = Input::MousePosition();
    const bool isInside = CheckValid(position);
    if (Input::IsDown(0))
    {
        // Leaving the screen ends the press without a click. Coming back with the button held
        // begins a new one.
        if (!isInside) return Release(position, false);
        if (mInputStatus == InputStatus::Up) Press(position);
        Tell(mMoveEvent, position, mClickOnUI, 1);
    }
    else Release(position, true);
    // The wheel needs no press, so the page under the pointer is looked up anew.
    if (const float turns = Input::Wheel().y; turns != 0 && isInside)
        Tell(mScrollEvent, turns, UnderPointer::IsOverUI());
}

void InputEvent::UpdateTouches(const std::vector<Finger> &aFingers)
{
    if (aFingers.size() < 2) mLastTouchDistance = {};
    if (aFingers.empty())
    {
        // The finger is gone, so its last known place counts.
        Release(mLastDownPosition, true);
        // `Release` leaves the status alone after a pinch, so it is reset here.
        mInputStatus = InputStatus::Up;
        return;
    }
    if (aFingers.size() > 1)
    {
        // Forgetting the distance avoids a jump in scrolling when both fingers are back on the
        // screen.
        if (!CheckValid(aFingers[0].Position) || !CheckValid(aFingers[1].Position)) return mLastTouchDistance.reset();
        Pinch(aFingers[0], aFingers[1]);
    }
    else
    {
        const Vector2 position = aFingers[0].Position;
        if (mInputStatus == InputStatus::MultiTouchUp) return; // what is left of a pinch
        if (!CheckValid(position)) return Release(mLastDownPosition, false);
        mLastDownPosition = position;
        if (mInputStatus == InputStatus::Up) Press(position);
    }
    Tell(mMoveEvent, Input::MousePosition(), mClickOnUI, int32_t(aFingers.size()));
}

void InputEvent::Pinch(const Finger &aFirst, const Finger &aSecond)
{
    constexpr float SCROLL_PER_PIXEL = 0.01f;
    mInputStatus = InputStatus::MultiTouchUp;
    const float distance = glm::distance(aFirst.Position, aSecond.Position);
    const auto last = std::exchange(mLastTouchDistance, distance);
    // Parting from 200 to 250 pixels scrolls by 0.5, closing by a negative value. A finger that
    // has just come down only sets the distance to measure from.
    if (last && !aSecond.JustDown) Tell(mScrollEvent, (distance - *last) * SCROLL_PER_PIXEL, mClickOnUI);
}

void InputEvent::Press(const Vector2 &aPosition)
{
    mInputStatus = InputStatus::SingleDown;
    mDownPosition = aPosition;
    mClickOnUI = UnderPointer::IsOverUI();
    // Unscaled, so slowing or stopping the game's time doesn't change what a click is.
    mClickValidTime = Time::UnscaledNow() + CLICK_SECONDS;
    Tell(mDownEvent, aPosition.x, aPosition.y, mClickOnUI);
}

void InputEvent::Release(const Vector2 &aPosition, bool aMayClick)
{
    // Makes repeated calls harmless: the mouse comes here in every frame without a button.
    if (mInputStatus != InputStatus::SingleDown) return;
    mInputStatus = InputStatus::Up;
    const float slack = mByFingers ? mTouchMaxErrorOffest : MOUSE_SLACK;
    // A finger clicks where it was last, the mouse where it was pressed.
    const Vector2 clicked = mByFingers ? aPosition : mDownPosition;
    // With the slack of 16, a finger that slid 10 pixels across and 10 up has moved about 14.1 and
    // still clicks; with 12 and 12 it is about 17, and only the release is told.
    if (aMayClick && Time::UnscaledNow() <= mClickValidTime && glm::distance(mDownPosition, aPosition) <= slack)
        Tell(mClickEvent, clicked.x, clicked.y, mClickOnUI);
    Tell(mUpEvent, aPosition.x, aPosition.y, mClickOnUI);
}
}
