#pragma once

#include "engine/ui/PointerEvent.h"
#include "engine/ui/UIPart.h"

namespace Engine
{
/// A stick under a thumb. The finger, or the mouse, that presses it pulls a handle out of the middle of a background,
/// until it lets go; others don't count meanwhile. It takes presses wherever there is a graphic on its object or below.
class Joystick : public UIPart, public IPointerDown, public IPointerUp, public IPotentialDrag, public IDrag
{
public:
    enum class EWays : int32_t
    {
        ALL,
        HORIZONTAL,
        VERTICAL,
    };

    Ref<RectTransform> Background, Handle;
    /// How far the handle goes, in radii of the background.
    float Reach = 1;
    /// Pushed less far than this, from 0 to 1, it is still in the middle.
    float DeadZone = 0;
    /// Those that it can be pushed.
    EWays Ways = EWays::ALL;

    /// From -1 to 1, to the right and up.
    float Horizontal() const { return mPush.x; }
    float Vertical() const { return mPush.y; }

    void OnPointerDown(PointerEvent &aEvent) override;
    void OnPointerUp(PointerEvent &aEvent) override;
    void OnPotentialDrag(PointerEvent &aEvent) override { aEvent.UsesThreshold = false; }
    void OnDrag(PointerEvent &aEvent) override;
    void OnDisable() override;
    void OnPack(const Complaints &aTell) const override;

protected:
    /// It was pressed there, and will be pushed from where the background is after this.
    virtual void OnHeld(const PointerEvent & /*aEvent*/) {}
    /// The pointer is so many radii from the background's middle, in that direction. The radius is in units of the rect
    /// that the background is in.
    virtual void OnPushed(float aLength, const Vector2 &aDirection, const Vector2 &aRadius);
    virtual void OnLetGo() {}

    /// Puts the background's middle under the pointer.
    void MoveTo(const PointerEvent &aEvent);
    void SetVisible(bool aVisible) const;
    /// Of the background with all on it.
    void SetAlpha(float aAlpha) const;

private:
    void Push(const Vector2 &aPush);
    void LetGo();

    std::optional<int32_t> mPointer; // the finger that holds the stick
    Vector2 mPush{};
};
}
