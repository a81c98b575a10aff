#pragma once

#include "client/ui/widgets/UIButtonExtension.h"

/// Lets players pick up the button on its object after a moment, or something else that appears on it for that, and
/// drag it about, while the list around it stays. Let go, it glides back to where it belongs by then. The button must
/// be on a canvas that a camera sees; places and distances are those of the world.
class UIButtonDragable : public Engine::Component, public Engine::IPointerDown, public Engine::IPointerUp
{
public:
    using ButtonEvent = Engine::Event<>;
    using MoveListener = Engine::Delegate<void(float aX, float aY)>;

    /// Scripts know them as `OnDragStart` and `OnDragEnd` too.
    ButtonEvent mOnDragStart, mOnDragEnd;
    /// Told where the item is, while it is dragged.
    MoveListener ItemMoveEvent;
    void AddDragingListener(const MoveListener &aListener) { ItemMoveEvent += aListener; }
    void RemoveDragingListener(const MoveListener &aListener);

    /// Seconds for which the button is held until it can be dragged.
    float DragEventWaitTime = 0.25f;
    /// The pointer has to be further than one of these from where the item was when the button was pressed.
    float DragEventOffsetX = 0, DragEventOffsetY = 0;
    /// The longest that it takes to glide back, in seconds.
    float ResetAnimPlayTime = 0.25f;
    /// What is dragged. It is seen only meanwhile, unless it is the button itself.
    Engine::Transform *MoveItem() const { return IsDragSelf ? &Transform() : mMoveItem.Get(); }
    void SetMoveItem(Engine::Transform *aItem);
    bool IsDragSelf = false;

    UIButtonExtension *ButtonEx() const { return Owner().Get<UIButtonExtension>(); }
    /// Never without a button and something to drag.
    bool EnableDrag() const { return MayDrag && ButtonEx() && MoveItem(); }
    void SetEnableDrag(bool aEnable) { MayDrag = aEnable; }
    /// What copies take over: their script may still bring what is to be dragged.
    bool MayDrag = true;

    void SetMoveItemPos(const Engine::Vector3 &aPosition);
    /// At once, as if the button had been held long enough.
    void StartDrag();
    /// Lets the item glide back.
    void EndDrag();
    /// Puts it back at once, as the next does when it glides.
    void StopDrag();
    void StopResetAnim();

    /// Where the pointer is, in the button's plane; the world's origin without a camera.
    Engine::Vector3 InputWorldPos() const;
    Engine::Camera *GetCamera() const;

    bool TakesPointer() const override { return false; } // its button does
    void OnPointerDown(Engine::PointerEvent &aEvent) override;
    void OnPointerUp(Engine::PointerEvent &aEvent) override;
    void OnCreate() override { Show(false); }
    void OnDisable() override;

private:
    enum class DragableButtonState : uint8_t
    {
        NONE,
        DRAGGING,
        RESETING,
    };

    void Show(bool aVisible) const;
    bool IsPulled() const;
    /// At the button; that itself, to its place in its parent.
    void PutBack();
    void End();
    /// Has it followed in each frame while the button is held or the item away.
    void Watch();
    Engine::Routine Follow();
    void Glide();

    Engine::Ref<Engine::Transform> mMoveItem;
    bool mButtonDown = false;
    DragableButtonState mState = DragableButtonState::NONE;
    int32_t mPointer = -1;     // the one that pressed the button last
    double mStartDragTime = 0; // from when on it can be dragged
    int64_t mRoutine = 0;
    float mWayBack = 0;       // the part of the way back that is left
    Engine::Vector3 mPlace{}; // of the button in its parent, from its anchors
    Engine::Vector3 mDownPos{}, mMoveItemEndPos{}, mMoveItem2InputOffst{};
};
