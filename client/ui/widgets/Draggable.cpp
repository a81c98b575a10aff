/*
 * Moves an object with the one pointer that began the drag, and keeps the control on it disabled
 * until `LetGo`.
 */
#include "client/ui/widgets/Draggable.h"

#include "engine/core/Describe.h"
#include "engine/render/Screen.h"
#include "engine/ui/ScreenPoint.h"
#include "engine/ui/Selectable.h"

using namespace Engine;

namespace Quillmark::Tools
{
static const auto description = Describe<Draggable, Component>("Quillmark.Tools.Draggable");

void Draggable::OnBeginDrag(PointerEvent &aEvent)
{
    // Comes before the test, so a second finger's drag doesn't end in a click either.
    aEvent.Clicked = nullptr;
    if (mPointer || !aEvent.IsMain()) return;
    mPointer = aEvent.Pointer;
    auto *control = Owner().Get<Selectable>();
    if (!control || !control->Enabled()) return;
    control->SetEnabled(false);
    // Kept only if it was enabled, so `LetGo` doesn't switch on a control that was off before the
    // drag.
    mControl = control;
}

void Draggable::OnDrag(PointerEvent &aEvent)
{
    const Engine::Transform *parent = Transform().Parent();
    if (mPointer != aEvent.Pointer || !parent) return;
    // Held within the screen, so the object can't be dragged out of reach.
    const Vector2 point = glm::clamp(aEvent.Position, Vector2(0), Screen::Size());
    Vector2 place;
    if (ScreenPoint::ToRect(parent->Owner().MakeRect(), point, aEvent.Camera.Get(), place))
        Transform().SetLocalPosition({place, 0});
}

void Draggable::OnEndDrag(PointerEvent &aEvent)
{
    if (mPointer == aEvent.Pointer) LetGo();
}

void Draggable::LetGo()
{
    mPointer.reset();
    if (const Ref<Component> control = std::exchange(mControl, nullptr)) control->SetEnabled(true);
}
}
