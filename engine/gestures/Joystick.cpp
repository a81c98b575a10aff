/*
 * Turns the pointer that holds the stick into a push from -1 to 1 on each axis. A press claims the
 * pointer and is handled as a first drag at once; `OnDrag` measures the way from the background's
 * middle in radii, `OnPushed` applies the dead zone, and `Push` stores the result and places the
 * handle. Release and disabling both end in `LetGo`, which centres the stick.
 */
#include "engine/gestures/Joystick.h"

#include "engine/core/Describe.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/ScreenPoint.h"

#include <algorithm>

namespace Engine
{
using EWays = Joystick::EWays;

static const auto ways =
    Describe<EWays>("Engine.Joystick.EWays").Members<EWays::ALL, EWays::HORIZONTAL, EWays::VERTICAL>();
static const auto description =
    Describe<Joystick, UIPart>("Engine.Joystick")
        .Members<&Joystick::Background, &Joystick::Handle, &Joystick::Reach, &Joystick::DeadZone, &Joystick::Ways>()
        .Derived<&Joystick::Horizontal>()
        .Derived<&Joystick::Vertical>();

/// To a point of the world.
static void PutMiddle(RectTransform &aRect, const Vector3 &aPoint)
{
    // Moves by the difference between the two points, since a rect's position need not be its
    // middle.
    aRect.SetPosition(aRect.Position() + aPoint - aRect.PointToWorld({aRect.Rect().Center(), 0}));
}

void Joystick::OnPack(const Complaints &aTell) const
{
    if (!Background) aTell("Background", "is missing: without one, the stick can't be pushed");
}

void Joystick::OnPointerDown(PointerEvent &aEvent)
{
    if (mPointer || !aEvent.IsMain()) return;
    mPointer = aEvent.Pointer;
    // Comes before the drag because an override may move the background, and the push is measured
    // from there.
    OnHeld(aEvent);
    OnDrag(aEvent);
}

void Joystick::OnPointerUp(PointerEvent &aEvent)
{
    if (mPointer == aEvent.Pointer) LetGo();
}

void Joystick::OnDisable()
{
    UIPart::OnDisable();
    LetGo(); // while it is off, it doesn't hear of the release
}

void Joystick::LetGo()
{
    // Without a holder there is nothing to end, so `OnLetGo` is called once for each hold.
    if (!mPointer) return;
    mPointer.reset();
    Push({0, 0});
    OnLetGo();
}

void Joystick::MoveTo(const PointerEvent &aEvent)
{
    Vector2 place;
    if (Background && ScreenPoint::ToRect(Rect(), aEvent.Position, aEvent.Camera.Get(), place))
        PutMiddle(*Background, Rect().PointToWorld({place, 0}));
}

void Joystick::SetVisible(bool aVisible) const
{
    if (Background) Background->Owner().SetActive(aVisible);
}

void Joystick::SetAlpha(float aAlpha) const
{
    // The group is added the first time that it is needed.
    if (Background) Background->Owner().GetOrAdd<CanvasGroup>()->Alpha = aAlpha;
}

void Joystick::OnDrag(PointerEvent &aEvent)
{
    Vector2 place;
    if (mPointer != aEvent.Pointer || !Background) return;
    if (!ScreenPoint::ToRect(*Background, aEvent.Position, aEvent.Camera.Get(), place)) return;
    constexpr float LEAST = 5e-3f; // radii; far off, the way through a camera is no more exact, and no finger is
    const Vector2 radius = Background->Size() * 0.5f;
    Vector2 way = place - Background->Rect().Center();
    for (const int axis : {0, 1})
    {
        // For axis 0 the comparison is true with `HORIZONTAL`, for axis 1 with `VERTICAL`.
        const bool isOpen = Ways == EWays::ALL || (Ways == EWays::HORIZONTAL) == (axis == 0);
        // Each axis has its own radius: on a background of 200 by 100, 50 units are 0.5 to the
        // right but 1 upwards. A flat one gives 0 instead of a division by zero.
        way[axis] = isOpen && radius[axis] > 0 ? way[axis] / radius[axis] : 0;
        if (std::abs(way[axis]) < LEAST) way[axis] = 0;
    }
    const float length = glm::length(way);
    // In the exact middle there is no direction, so the zero vector is passed on undivided.
    OnPushed(length, length > 0 ? way / length : way, radius * Vector2(Background->LocalScale()));
}

void Joystick::OnPushed(float aLength, const Vector2 &aDirection, const Vector2 &)
{
    // The push isn't stretched beyond the dead zone: with 0.2, a length of 0.2 gives 0, 0.5 stays
    // 0.5, and 1.7 is cut to 1.
    Push(aLength > DeadZone ? aDirection * std::min(aLength, 1.0f) : Vector2(0));
}

void Joystick::Push(const Vector2 &aPush)
{
    // Stored before the check, so the axes also work without a handle.
    mPush = aPush;
    if (!Background || !Handle) return;
    // `Reach` moves only the handle, not the values: at a width of 200 and a reach of 1, a push of
    // 0.5 puts it 50 to the right.
    const Vector2 place = Background->Rect().Center() + aPush * Reach * Background->Size() * 0.5f;
    PutMiddle(*Handle, Background->PointToWorld({place, 0}));
}
}
