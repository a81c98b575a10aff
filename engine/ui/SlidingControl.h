#pragma once

#include "engine/scene/Event.h"
#include "engine/ui/Selectable.h"

namespace Engine
{
/// Where the low end of a control is that one slides along.
enum class EDirection : int32_t
{
    LEFT_TO_RIGHT,
    RIGHT_TO_LEFT,
    BOTTOM_TO_TOP,
    TOP_TO_BOTTOM,
};

/// What sliders and scrollbars have in common: a handle that is dragged along its parent's rect.
class SlidingControl : public Selectable, public IPotentialDrag, public IDrag
{
public:
    Ref<SceneObject> Handle;
    EDirection Direction() const { return mDirection; }
    void SetDirection(EDirection aDirection);

    /// One that only shows something lies in nobody's way.
    bool TakesPointer() const override { return CanInteract(); }
    void OnPointerDown(PointerEvent &aEvent) override;
    void OnPotentialDrag(PointerEvent &aEvent) override { aEvent.UsesThreshold = false; }
    void OnDrag(PointerEvent &aEvent) override;
    void OnEnable() override;
    void OnAnimated() override { Follow(); }

protected:
    int Axis() const { return mDirection <= EDirection::RIGHT_TO_LEFT ? 0 : 1; }
    bool IsReversed() const
    {
        return mDirection == EDirection::RIGHT_TO_LEFT || mDirection == EDirection::TOP_TO_BOTTOM;
    }
    /// Puts the part of the parent's rect between the two, from 0 to 1 along the direction, into the object's anchors.
    void Anchor(SceneObject *aObject, float aFrom, float aTo) const;

    /// Places what moves.
    virtual void Follow() = 0;
    /// The handle's length along the way, from 0 to 1.
    virtual float Length() const { return 0; }
    /// Where the handle's middle is wanted, from 0 to 1 of the way that it has.
    virtual void Slide(float aPlace) = 0;
    /// Where its middle is, from 0 to 1 of that way.
    virtual float Place() const = 0;

private:
    /// The pointer's place along the way; none if it can't be told.
    std::optional<float> PlaceOf(const PointerEvent &aEvent) const;

    EDirection mDirection = EDirection::LEFT_TO_RIGHT;
    float mGrip = 0;       // from the handle's middle to where it was taken hold of
    int32_t mPointer = -1; // the one that took hold last: others move nothing
};
}
