#include "engine/ui/EventSystem.h"

#include "engine/core/Describe.h"
#include "engine/ui/Canvas.h"

#include <algorithm>

namespace Engine
{
static const auto pointerEvent =
    Describe<PointerEvent>("Engine.PointerEvent")
        .Constructor<>()
        .Members<&PointerEvent::Pointer, &PointerEvent::Position, &PointerEvent::Delta, &PointerEvent::PressPosition,
                 &PointerEvent::Scroll, &PointerEvent::Hit, &PointerEvent::Pressed, &PointerEvent::Dragged,
                 &PointerEvent::Clicked, &PointerEvent::Camera, &PointerEvent::IsDragging,
                 &PointerEvent::UsesThreshold>();
static const auto description = Describe<EventSystem, Component>("Engine.EventSystem")
                                    .Members<&EventSystem::Current, &EventSystem::DragThreshold, &EventSystem::Select,
                                             &EventSystem::IsOverUI, &EventSystem::Hits>()
                                    .Defaults<&EventSystem::IsOverUI>({-1})
                                    .Derived<&EventSystem::Selected>();

static std::vector<EventSystem *> active;

EventSystem *EventSystem::Current() { return active.empty() ? nullptr : active.front(); }

void EventSystem::OnEnable()
{
    active.push_back(this);
    Input::OnFrame += Bind(this, &EventSystem::Process);
}

void EventSystem::OnDisable()
{
    std::erase(active, this);
    Input::OnFrame -= Bind(this, &EventSystem::Process);
    for (const auto &pointer : std::exchange(mPointers, {}))
    {
        Release(*pointer, false);
        Enter(*pointer, nullptr);
    }
    Select(nullptr);
}

void EventSystem::Select(SceneObject *aObject)
{
    if (aObject == mSelected.Get()) return;
    const Ref<SceneObject> before = std::exchange(mSelected, aObject);
    if (before) before->Tell<&IDeselect::OnDeselect>();
    if (aObject && mSelected == Ref(aObject)) aObject->Tell<&ISelect::OnSelect>();
}

bool EventSystem::IsOverUI(int32_t aPointer) const
{
    for (const auto &pointer : mPointers)
        if (pointer->Event.Pointer == aPointer || (aPointer == -1 && pointer->Event.Pointer == 0))
            if (pointer->Event.Hit) return true;
    return false;
}

std::vector<Graphic *> EventSystem::Hits(const Vector2 &aPoint)
{
    std::vector<Graphic *> hits;
    for (Canvas *canvas : Canvas::Sorted())
    {
        const Camera *camera = canvas->SeenBy();
        if (camera && !(camera->Layers >> canvas->Owner().Layer() & 1)) continue;
        canvas->Content().Hit(*canvas, aPoint, hits);
    }
    std::ranges::reverse(hits);
    return hits;
}

void EventSystem::Process()
{
    if (Current() != this) return;
    if (!Input::Changes().empty() || Input::Wheel() != Vector2(0) || !mPointers.empty()) Canvas::Update();

    using enum PointerChange::EKind;
    for (const PointerChange &change : Input::Changes())
    {
        if (!IsActive()) return; // an event has switched it off
        const std::shared_ptr<Pointer> pointer = PointerOf(change.Pointer);
        Aim(*pointer, change.Position);
        if (change.Kind == PRESSED) Press(*pointer);
        else Drag(*pointer);
        if (change.Kind != RELEASED && change.Kind != LOST) continue;
        Release(*pointer, change.Kind == RELEASED);
        if (change.Pointer < 0) continue;
        Enter(*pointer, nullptr); // a finger that is gone is over nothing
        std::erase(mPointers, pointer);
    }
    // What a resting pointer is over may have moved.
    if (Input::Changes().empty())
        for (const std::shared_ptr<Pointer> &pointer : std::vector(mPointers)) Aim(*pointer, pointer->Event.Position);

    if (Input::Wheel() != Vector2(0))
    {
        const std::shared_ptr<Pointer> mouse = PointerOf(-1);
        Aim(*mouse, Input::MousePosition());
        mouse->Event.Scroll = Input::Wheel();
        TellAbove<&IScroll::OnScroll>(mouse->Event.Hit.Get(), mouse->Event);
        mouse->Event.Scroll = {};
    }
    if (mSelected) mSelected->Tell<&IUpdateSelected::OnUpdateSelected>();
    if (mSelected && Input::WentKeyDown(EKey::ENTER)) mSelected->Tell<&ISubmit::OnSubmit>();
}

std::shared_ptr<EventSystem::Pointer> EventSystem::PointerOf(int32_t aNumber)
{
    for (const auto &pointer : mPointers)
        if (pointer->Event.Pointer == aNumber) return pointer;
    const auto pointer = mPointers.emplace_back(std::make_shared<Pointer>());
    pointer->Event.Pointer = aNumber;
    return pointer;
}

void EventSystem::Aim(Pointer &aPointer, const Vector2 &aPosition)
{
    PointerEvent &event = aPointer.Event;
    event.Delta = aPosition - event.Position;
    event.Position = aPosition;
    const std::vector<Graphic *> hits = Hits(aPosition);
    SceneObject *object = hits.empty() ? nullptr : &hits.front()->Owner();
    const Canvas *canvas = hits.empty() ? nullptr : hits.front()->Canvas();
    event.Camera = canvas ? canvas->SeenBy() : nullptr;
    Enter(aPointer, object);
}

void EventSystem::Enter(Pointer &aPointer, SceneObject *aObject)
{
    aPointer.Event.Hit = aObject;
    std::vector<Ref<SceneObject>> entered;
    for (Engine::Transform *above = aObject ? &aObject->Transform() : nullptr; above; above = above->Parent())
        entered.push_back(&above->Owner());
    const std::vector<Ref<SceneObject>> before = std::exchange(aPointer.Entered, entered);
    for (const Ref<SceneObject> &object : before)
        if (object && std::ranges::find(entered, object) == entered.end())
            object->Tell<&IPointerExit::OnPointerExit>(aPointer.Event);
    for (const Ref<SceneObject> &object : entered)
        if (object && std::ranges::find(before, object) == before.end())
            object->Tell<&IPointerEnter::OnPointerEnter>(aPointer.Event);
}

void EventSystem::Press(Pointer &aPointer)
{
    PointerEvent &event = aPointer.Event;
    event.PressPosition = event.Position;
    event.Delta = {};
    event.IsDragging = false;
    event.UsesThreshold = true;
    SceneObject *hit = event.Hit.Get();
    if (FindAbove<&ISelect::OnSelect>(hit) != Selected()) Select(nullptr);

    event.Clicked = FindAbove<&IPointerClick::OnPointerClick>(hit);
    event.Dragged = FindAbove<&IDrag::OnDrag>(hit);
    event.Pressed = FindAbove<&IPointerDown::OnPointerDown>(hit);
    if (event.Pressed) event.Pressed->Tell<&IPointerDown::OnPointerDown>(event);
    else event.Pressed = event.Clicked;
    if (event.Dragged) event.Dragged->Tell<&IPotentialDrag::OnPotentialDrag>(event);
}

void EventSystem::Drag(Pointer &aPointer)
{
    PointerEvent &event = aPointer.Event;
    if (!event.Dragged || event.Delta == Vector2(0)) return;
    if (!event.IsDragging)
    {
        if (event.UsesThreshold && glm::distance(event.Position, event.PressPosition) < DragThreshold) return;
        event.IsDragging = true;
        event.Dragged->Tell<&IBeginDrag::OnBeginDrag>(event);
        // Whoever drags a list by a button doesn't press the button any more.
        if (event.Pressed && event.Pressed != event.Dragged)
        {
            event.Pressed->Tell<&IPointerUp::OnPointerUp>(event);
            event.Pressed = event.Clicked = nullptr;
        }
    }
    if (event.Dragged) event.Dragged->Tell<&IDrag::OnDrag>(event);
}

void EventSystem::Release(Pointer &aPointer, bool aMayClick)
{
    PointerEvent &event = aPointer.Event;
    SceneObject *hit = event.Hit.Get();
    if (event.Pressed) event.Pressed->Tell<&IPointerUp::OnPointerUp>(event);
    if (aMayClick && event.Clicked && event.Clicked.Get() == FindAbove<&IPointerClick::OnPointerClick>(hit))
        event.Clicked->Tell<&IPointerClick::OnPointerClick>(event);
    if (event.IsDragging)
    {
        if (aMayClick) TellAbove<&IDrop::OnDrop>(event.Hit.Get(), event);
        if (event.Dragged) event.Dragged->Tell<&IEndDrag::OnEndDrag>(event);
    }
    event.Pressed = event.Clicked = event.Dragged = nullptr;
    event.IsDragging = false;
}
}
