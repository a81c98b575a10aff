/*
 * Carries an item along with the pointer and lets it glide home, in three states: none, dragging
 * and resetting. A press only notes where and when it began; the routine then checks each frame
 * whether it was held long and pulled far enough, moves the item, notices the release and steps
 * the glide. Scripts can start and stop a drag themselves through the same methods. `busy` lists
 * the buttons whose items are away, so that buttons that share an item don't hide it from one
 * another.
 */
#include "client/ui/widgets/UIButtonDragable.h"

#include "client/core/Log.h"
#include "client/ui/widgets/CallBack.h"
#include "engine/core/Describe.h"
#include "engine/core/Time.h"
#include "engine/input/Input.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/Layout.h"
#include "engine/ui/ScreenPoint.h"

#include <algorithm>

using namespace Engine;
using Quillmark::Framework::Log;

static const auto description =
    Describe<UIButtonDragable, Component>("UIButtonDragable")
        .Members<&UIButtonDragable::mOnDragStart, &UIButtonDragable::mOnDragEnd, &UIButtonDragable::ItemMoveEvent,
                 &UIButtonDragable::DragEventWaitTime, &UIButtonDragable::DragEventOffsetX,
                 &UIButtonDragable::DragEventOffsetY, &UIButtonDragable::ResetAnimPlayTime,
                 &UIButtonDragable::IsDragSelf, &UIButtonDragable::MayDrag>()
        .Alias<&UIButtonDragable::mOnDragStart>("OnDragStart")
        .Alias<&UIButtonDragable::mOnDragEnd>("OnDragEnd")
        .Property<&UIButtonDragable::MoveItem, &UIButtonDragable::SetMoveItem>()
        .Derived<&UIButtonDragable::EnableDrag, &UIButtonDragable::SetEnableDrag>()
        .Derived<&UIButtonDragable::ButtonEx>()
        .Derived<&UIButtonDragable::InputWorldPos>()
        .Members<&UIButtonDragable::AddDragingListener, &UIButtonDragable::RemoveDragingListener,
                 &UIButtonDragable::SetMoveItemPos, &UIButtonDragable::StartDrag, &UIButtonDragable::EndDrag,
                 &UIButtonDragable::StopDrag, &UIButtonDragable::StopResetAnim, &UIButtonDragable::GetCamera>();

/// Those whose items are away.
static std::vector<Ref<UIButtonDragable>> busy;

void UIButtonDragable::RemoveDragingListener(const MoveListener &aListener)
{
    if (!ItemMoveEvent)
        return Log::Fatal("Remove ItemMoveListener err! Can't find move listener in obj " + Name() + ".");
    ItemMoveEvent -= aListener;
}

Camera *UIButtonDragable::GetCamera() const
{
    const Engine::Transform *parent = Transform().Parent();
    return parent ? Canvas::CameraAt(parent->Owner()) : nullptr;
}

Vector3 UIButtonDragable::InputWorldPos() const
{
    const Camera *camera = GetCamera();
    const Vector2 point = Input::PressedAt(mPointer).value_or(Input::MousePosition());
    Vector2 place;
    if (!camera || !ScreenPoint::ToRect(Owner().MakeRect(), point, camera, place)) return {};
    return Transform().PointToWorld({place, 0});
}

void UIButtonDragable::SetMoveItemPos(const Vector3 &aPosition)
{
    if (Engine::Transform *item = MoveItem()) item->SetPosition(aPosition);
    CallBack(*this, ItemMoveEvent, aPosition.x, aPosition.y);
}

void UIButtonDragable::SetMoveItem(Engine::Transform *aItem)
{
    if (mMoveItem == aItem) return;
    const bool isLive = !Owner().IsTemplate(); // or else it is being filled with its values
    // The old item is hidden while `mMoveItem` still names it; the new one appears only if a drag
    // or glide is going on.
    if (isLive) Show(false);
    mMoveItem = aItem;
    if (isLive) Show(mState != DragableButtonState::NONE);
}

void UIButtonDragable::Show(bool aVisible) const
{
    const Engine::Transform *item = MoveItem();
    if (!item || item == &Transform()) return;
    const auto needsIt = [&](const Ref<UIButtonDragable> &aOther)
    { return aOther && aOther.Get() != this && aOther->MoveItem() == item; };
    // Many buttons may share one thing.
    if (aVisible || std::ranges::none_of(busy, needsIt)) item->Owner().SetActive(aVisible);
}

void UIButtonDragable::OnPointerDown(PointerEvent &aEvent)
{
    const UIButtonExtension *button = ButtonEx();
    const bool isFree = !mButtonDown && mState == DragableButtonState::NONE;
    if (!aEvent.IsMain() || !isFree || !EnableDrag() || !button->IsActive() || !button->CanInteract()) return;
    mPointer = aEvent.Pointer;
    mButtonDown = true;
    mDownPos = MoveItem()->Position();
    mStartDragTime = Time::UnscaledNow() + double(DragEventWaitTime);
    Watch();
}

void UIButtonDragable::OnPointerUp(PointerEvent &aEvent)
{
    // This calls off a drag that hasn't begun; one that has is ended in `Follow`, when the pointer
    // is no longer pressed.
    if (aEvent.Pointer == mPointer) mButtonDown = false;
}

void UIButtonDragable::Watch()
{
    Stop(mRoutine);
    mRoutine = Start(Follow());
}

Routine UIButtonDragable::Follow()
{
    while (mButtonDown || mState != DragableButtonState::NONE)
    {
        co_await NextFrame();
        const bool isWaiting = mButtonDown && mState == DragableButtonState::NONE;
        if (isWaiting && Time::UnscaledNow() + Time::TOLERANCE >= mStartDragTime && IsPulled()) StartDrag();
        if (mState == DragableButtonState::RESETING) Glide();
        if (mState != DragableButtonState::DRAGGING) continue;
        if (Input::PressedAt(mPointer)) SetMoveItemPos(InputWorldPos() + mMoveItem2InputOffst);
        else EndDrag();
    }
}

bool UIButtonDragable::IsPulled() const
{
    const Vector3 way = glm::abs(InputWorldPos() - mDownPos);
    // Either axis is enough, and at the default of 0 so is the slightest distance from the item's
    // place.
    return EnableDrag() && (way.x > DragEventOffsetX || way.y > DragEventOffsetY);
}

void UIButtonDragable::StartDrag()
{
    Engine::Transform *item = MoveItem();
    if (mState == DragableButtonState::DRAGGING || !IsActive() || !item) return;
    // A glide has to finish first: `mPlace` below must be the resting place of the button, not a
    // spot on its way back.
    StopResetAnim();
    // A script may start a drag without a press; then the first finger is followed, or -1 without
    // any.
    if (!Input::PressedAt(mPointer)) mPointer = Input::Fingers().empty() ? -1 : Input::Fingers().front().Id;
    if (EventSystem *events = EventSystem::Current()) events->Take(mPointer);
    mState = DragableButtonState::DRAGGING;
    busy.push_back(this);
    mPlace = Owner().MakeRect().AnchoredPosition3D();
    // Keeps the item from jumping to the pointer: with the button at x = 5 and the pointer at 5.5,
    // this is -0.5, and a pointer at 7 puts the item at 6.5.
    mMoveItem2InputOffst = Transform().Position() - InputWorldPos();
    item->SetPosition(Transform().Position());
    Show(true);
    Watch();
    mOnDragStart.Raise();
}

void UIButtonDragable::EndDrag()
{
    if (mState != DragableButtonState::DRAGGING) return;
    mButtonDown = false;
    mState = DragableButtonState::RESETING;
    mWayBack = 0;
    if (Engine::Transform *item = MoveItem())
    {
        mMoveItemEndPos = item->Position();
        // The item is sent home for a moment to measure the way, and then set back to where it was
        // let go.
        PutBack();
        // Short ways take less time, and begin where the item would be by then on a long one.
        constexpr float TIME_PER_UNIT = 0.3f;
        // 2 units give 0.6, which lasts 0.15 s when `ResetAnimPlayTime` is 0.25; from about 3.3
        // units on it takes the full time.
        mWayBack = std::min(1.0f, glm::distance(item->Position(), mMoveItemEndPos) * TIME_PER_UNIT);
        item->SetPosition(mMoveItemEndPos);
    }
    mOnDragEnd.Raise();
}

void UIButtonDragable::Glide()
{
    mWayBack = ResetAnimPlayTime > 0 ? mWayBack - Time::UnscaledDelta() / ResetAnimPlayTime : 0;
    if (!(mWayBack > 0)) return StopResetAnim();
    // Home is found anew in each frame, since it may move: the item is put there, the marked
    // layouts settle, and only then is its position read to mix with the point of release.
    PutBack();
    Layout::ArrangeMarked();
    if (Engine::Transform *item = MoveItem()) item->SetPosition(glm::mix(item->Position(), mMoveItemEndPos, mWayBack));
}

void UIButtonDragable::PutBack()
{
    Engine::Transform *item = MoveItem();
    if (!item) return;
    if (item != &Transform()) return item->SetPosition(Transform().Position());
    RectTransform &button = Owner().MakeRect();
    button.SetAnchoredPosition3D(mPlace);
    Layout::Mark(button); // the row that it is in may have changed meanwhile
}

void UIButtonDragable::End()
{
    mState = DragableButtonState::NONE;
    std::erase(busy, Ref(this));
    PutBack();
    Show(false);
}

void UIButtonDragable::StopResetAnim()
{
    if (mState == DragableButtonState::RESETING) End();
}

void UIButtonDragable::StopDrag()
{
    StopResetAnim();
    mButtonDown = false;
    if (mState != DragableButtonState::DRAGGING) return;
    End();
    // A glide stopped above raises no event, as `EndDrag` did so already; only a drag cut short
    // gets it here.
    mOnDragEnd.Raise();
}

void UIButtonDragable::OnDisable()
{
    StopDrag();
    Stop(mRoutine);
    if (IsDragSelf && !Enabled()) Owner().SetActive(false); // switched off alone, it takes the button along
}
