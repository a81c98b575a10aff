/*
 * Turns a pointer's position into a place along the way, and places into anchors. A press notes
 * the pointer and its grip on the handle; drags of that pointer then go through `PlaceOf` to
 * `Slide`, which the derived control turns into its value.
 */
#include "engine/ui/SlidingControl.h"

#include "engine/core/Describe.h"
#include "engine/ui/ScreenPoint.h"

#include <algorithm>

namespace Engine
{
static const auto directions = Describe<EDirection>("Engine.EDirection")
                                   .Members<EDirection::LEFT_TO_RIGHT, EDirection::RIGHT_TO_LEFT,
                                            EDirection::BOTTOM_TO_TOP, EDirection::TOP_TO_BOTTOM>();
static const auto sliding = Describe<SlidingControl, Selectable>("Engine.SlidingControl")
                                .Members<&SlidingControl::Handle>()
                                .Property<&SlidingControl::Direction, &SlidingControl::SetDirection>();

void SlidingControl::SetDirection(EDirection aDirection)
{
    if (Store(mDirection, aDirection)) Follow();
}

void SlidingControl::Anchor(SceneObject *aObject, float aFrom, float aTo) const
{
    if (!aObject) return;
    // Mirrors the part and swaps its ends, so that the lower anchor stays the lower: 0 to 0.3
    // becomes 0.7 to 1.
    if (IsReversed()) aFrom = 1 - std::exchange(aTo, 1 - aFrom);
    RectTransform &rect = aObject->MakeRect();
    Vector2 min = rect.AnchorMin(), max = rect.AnchorMax();
    min[Axis()] = aFrom;
    max[Axis()] = aTo;
    rect.SetAnchorMin(min);
    rect.SetAnchorMax(max);
}

std::optional<float> SlidingControl::PlaceOf(const PointerEvent &aEvent) const
{
    const Engine::Transform *parent = Handle ? Handle->Transform().Parent() : nullptr;
    const RectTransform &way = parent ? parent->Owner().MakeRect() : Rect();
    Vector2 point;
    // A way without size would mean a division by zero.
    if (way.Size()[Axis()] <= 0 || !ScreenPoint::ToRect(way, aEvent.Position, aEvent.Camera.Get(), point)) return {};
    const float place = (point - way.Rect().Position)[Axis()] / way.Size()[Axis()];
    return IsReversed() ? 1 - place : place;
}

void SlidingControl::OnPointerDown(PointerEvent &aEvent)
{
    if (!CanInteract()) return;
    Selectable::OnPointerDown(aEvent);
    const std::optional<float> place = PlaceOf(aEvent);
    if (!aEvent.IsMain() || !place) return;
    mPointer = aEvent.Pointer;
    // The middle can't get nearer to an end than half the handle: with a length of 0.2, places 0
    // and 1 are at 0.1 and 0.9.
    const float middle = Length() / 2 + Place() * (1 - Length());
    mGrip = *place - middle;
    const bool isOnHandle = Handle && ScreenPoint::IsIn(Handle->MakeRect(), aEvent.Position, aEvent.Camera.Get());
    if (isOnHandle) return; // the handle stays under the finger
    // Beside the handle there is no grip, so its middle jumps to the pointer. `OnDrag` needs
    // `mPointer` set by now.
    mGrip = 0;
    OnDrag(aEvent);
}

void SlidingControl::OnDrag(PointerEvent &aEvent)
{
    const std::optional<float> place = PlaceOf(aEvent);
    if (aEvent.Pointer != mPointer || !CanInteract() || !place || Length() >= 1) return;
    // The reverse of the sum in `OnPointerDown`: a length of 0.2 and a pointer at 0.7 without grip
    // give 0.6 / 0.8 = 0.75. A handle that fills the way has been turned away above, as it would
    // divide by zero.
    Slide(std::clamp((*place - mGrip - Length() / 2) / (1 - Length()), 0.0f, 1.0f));
}

void SlidingControl::OnEnable()
{
    Selectable::OnEnable();
    Follow();
}
}
