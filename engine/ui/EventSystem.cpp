/*
 * Turns what the mouse and fingers did in a frame into events for the objects under them. Each
 * enabled system hears of the frame, but only the one enabled first works on it: for each change
 * it aims the pointer, which brings exits and entries, then presses or drags, and releases last. A
 * press settles who is to be clicked and dragged, and the later steps tell those. The selection is
 * shared by all systems. Listeners may switch the system off or select anew in the middle of a
 * step, so the code works on copies and checks again after telling.
 */
#include "engine/ui/EventSystem.h"

#include "engine/core/Describe.h"
#include "engine/scene/GameEnd.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/ScrollRect.h"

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
                                    .Derived<&EventSystem::Enabled, &EventSystem::SetEnabled>()
                                    .Derived<&EventSystem::Selected>();

static std::vector<EventSystem *> active;

static const bool registered = (GameEnd::On(EGameEnd::TOLD, [] { EventSystem::Select(nullptr); }), // ends any writing
                                GameEnd::On(EGameEnd::SETTINGS,
                                            []
                                            {
                                                for (Component *events : FindAll(ClassOf<EventSystem>()))
                                                    static_cast<EventSystem *>(events)->Reset();
                                            }),
                                true);

EventSystem *EventSystem::First() { return active.empty() ? nullptr : active.front(); }
EventSystem *EventSystem::Current() { return IsHeld() ? nullptr : First(); }

void EventSystem::SetLocked(bool aLocked)
{
    // The flag is stored before OnEnable runs, which does nothing while it is set. On an inactive
    // system only the flag changes, and OnEnable heeds it later.
    if (std::exchange(mIsLocked, aLocked) == aLocked || !IsActive()) return;
    if (aLocked) OnDisable();
    else OnEnable();
}

void EventSystem::OnEnable()
{
    if (mIsLocked) return;
    active.push_back(this);
    Input::OnFrame += Bind(this, &EventSystem::Process);
}

void EventSystem::OnDisable()
{
    std::erase(active, this);
    Input::OnFrame -= Bind(this, &EventSystem::Process);
    LetGo();
    if (active.empty()) Select(nullptr); // another system would go on with the selection
}

void EventSystem::LetGo()
{
    // The list is emptied first, so that a listener who comes back here finds no pointers to
    // release a second time. Presses end without a click, and what was entered hears its exit.
    for (const auto &pointer : std::exchange(mPointers, {}))
    {
        Release(*pointer, false);
        Enter(*pointer, nullptr);
    }
    sActing = NOBODY;
}

void EventSystem::Select(SceneObject *aObject)
{
    sSelector = sActing;
    if (aObject == sSelected.Get()) return;
    // The new one is stored before the old one hears of it, as OnDeselect may select again: if A
    // is left for B and selects C in OnDeselect, C stays, and B is not told OnSelect.
    const Ref<SceneObject> before = std::exchange(sSelected, aObject);
    if (before) before->Tell<&IDeselect::OnDeselect>();
    if (aObject && sSelected == Ref(aObject)) aObject->Tell<&ISelect::OnSelect>();
}

/// What has been hidden has ended its press or drag itself: that doesn't go on when it is seen again.
static void LetGoOfHidden(PointerEvent &aEvent)
{
    for (Ref<SceneObject> *held : {&aEvent.Pressed, &aEvent.Clicked, &aEvent.Dragged})
        if (*held && !(*held)->IsActiveInScene()) *held = nullptr;
    aEvent.IsDragging &= bool(aEvent.Dragged);
}

void EventSystem::PutAway(SceneObject &aObject)
{
    // Switched off first, since what follows drops only what is no longer active in the scene. The
    // pointers forget it without an exit or a release being told here.
    if (aObject.Active()) aObject.SetActive(false);
    const EventSystem *system = First();
    if (!system) return;
    for (const auto &pointer : system->mPointers)
    {
        LetGoOfHidden(pointer->Event);
        // Seen again below a resting pointer, it is entered anew.
        std::erase_if(pointer->Entered, [](const auto &aOne) { return !aOne || !aOne->IsActiveInScene(); });
    }
}

void EventSystem::PassDrags(const SceneObject &aFrom, SceneObject &aTo)
{
    // A drag that has begun sends aTo no OnBeginDrag; its next OnDrag and its OnEndDrag go there.
    for (const auto &pointer : mPointers)
        if (pointer->Event.Dragged.Get() == &aFrom) pointer->Event.Dragged = &aTo;
}

void EventSystem::LoosenPress(int32_t aPointer)
{
    // Takes effect in Drag, once the pointer is far enough from where it pressed; the next press
    // clears the mark.
    for (const auto &pointer : mPointers)
        if (pointer->Event.Pointer == aPointer) pointer->IsLoose = true;
}

void EventSystem::Take(int32_t aPointer)
{
    for (const auto &pointer : mPointers)
        if (pointer->Event.Pointer == aPointer) pointer->IsTaken = true;
}

bool EventSystem::IsTaken(int32_t aPointer)
{
    const EventSystem *system = Current();
    return system && std::ranges::any_of(system->mPointers, [&](const auto &aOther)
                                         { return aOther->Event.Pointer == aPointer && aOther->IsTaken; });
}

bool EventSystem::IsOverUI(int32_t aPointer) const
{
    // For -1, the mouse, pointer 0 counts too, so a finger with that number on a graphic gives
    // true.
    for (const auto &pointer : mPointers)
        if (pointer->Event.Pointer == aPointer || (aPointer == -1 && pointer->Event.Pointer == 0))
            if (pointer->OnScreen) return true;
    return false;
}

std::vector<Graphic *> EventSystem::Hits(const Vector2 &aPoint) { return Canvas::Hits(aPoint); }

/// How far from the camera the picture is met at a point of the screen.
static float DistanceTo(const Graphic &aGraphic, const Camera &aCamera, const Vector2 &aPoint)
{
    // From the point at depth 1, `way` leads one further in depth, so the quotient is the depth
    // still to go to the graphic's plane. Looking along z at a facing graphic 10 away: (10 - 1) /
    // 1 = 9, plus 1 is 10.
    const Vector3 from = aCamera.ScreenToWorld({aPoint, 1}), way = aCamera.ScreenToWorld({aPoint, 2}) - from;
    const Vector3 front = aGraphic.Transform().Forward();
    return 1 + glm::dot(front, aGraphic.Transform().Position() - from) / glm::dot(front, way);
}

Raycaster::Hit EventSystem::FindTop(const Vector2 &aPoint, std::span<Graphic *const> aGraphics)
{
    std::vector<Raycaster::Hit> hits;
    for (const Raycaster *raycaster : std::vector(Raycaster::Active())) hits.push_back(raycaster->Find(aPoint));
    for (Graphic *graphic : aGraphics)
    {
        const Canvas *canvas = graphic->Canvas();
        if (!canvas) continue;
        Camera *camera = canvas->SeenBy();
        // Each raycaster has left one entry, so no hits here means no raycasters: the distance
        // then has nothing to be compared with, and the loop ends with the first graphic that has
        // a canvas.
        const float distance = camera && !hits.empty() ? DistanceTo(*graphic, *camera, aPoint) : 0;
        hits.push_back({&graphic->Owner(), camera, Layering::Of(canvas->DrawnOn(), camera), distance});
        if (hits.size() == 1) break; // there are no raycasters: the first is the top
    }
    return Raycaster::Topmost(hits);
}

void EventSystem::Process()
{
    if (First() != this) return;
    if (IsHeld()) LetGo();
    else FollowPointers();
    const Ref<SceneObject> selected = sSelected;
    if (selected) selected->Tell<&IUpdateSelected::OnUpdateSelected>();
    // What is selected only by that, as the next field or a button, hears of the next one.
    if (selected && selected == sSelected && Input::WentKeyDown(EKey::ENTER) && IsAtWork())
        selected->Tell<&ISubmit::OnSubmit>();
}

void EventSystem::FollowPointers()
{
    for (const std::shared_ptr<Pointer> &pointer : mPointers) LetGoOfHidden(pointer->Event);
    using enum PointerChange::EKind;
    const std::vector<PointerChange> &changes = Input::Changes();
    for (size_t i = 0; i < changes.size(); ++i)
    {
        const PointerChange &change = changes[i];
        const bool goesOn = i + 1 < changes.size() && changes[i + 1].Kind == MOVED;
        // Moves to 10, 20 and 30 in a row lead to one step to 30; Aim counts from the last
        // position it had, so the delta covers the whole way.
        if (change.Kind == MOVED && goesOn && changes[i + 1].Pointer == change.Pointer) continue; // the next one tells
        // Held by a copy: a listener may switch the system off, and LetGo empties mPointers while
        // the steps below still use the pointer.
        const std::shared_ptr<Pointer> pointer = PointerOf(change.Pointer);
        sActing = change.Pointer;
        if (change.Kind == PRESSED) Release(*pointer, false); // its release may have got lost
        if (!IsAtWork()) return;                              // here and below: a listener may have switched it off
        // Aim comes first, as Press and Drag go by the position and Press by the hit. A release is
        // aimed and dragged too, so the last stretch before it counts.
        Aim(*pointer, change.Position);
        if (!IsAtWork()) return;
        if (change.Kind == PRESSED) Press(*pointer);
        else Drag(*pointer);
        if (change.Kind == RELEASED || change.Kind == LOST)
        {
            Release(*pointer, change.Kind == RELEASED);
            if (change.Pointer != -1) // a finger that is gone is over nothing; the mouse stays
            {
                Enter(*pointer, nullptr);
                std::erase(mPointers, pointer);
            }
        }
        if (!IsAtWork()) return;
    }
    sActing = NOBODY;
    // What a resting pointer is over may have moved.
    if (changes.empty())
        for (const std::shared_ptr<Pointer> &pointer : std::vector(mPointers))
            if (IsAtWork()) Aim(*pointer, pointer->Event.Position);

    if (IsAtWork() && Input::Wheel() != Vector2(0))
    {
        const std::shared_ptr<Pointer> mouse = PointerOf(-1);
        Aim(*mouse, Input::MousePosition());
        mouse->Event.Scroll = Input::Wheel();
        TellAbove<&IScroll::OnScroll>(mouse->Event.Hit.Get(), mouse->Event);
        mouse->Event.Scroll = {};
    }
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
    aPointer.OnScreen = hits.empty() ? nullptr : hits.front();
    const Raycaster::Hit top = FindTop(aPosition, hits);
    // While something is held, the camera stays the one of the press, even when the pointer moves
    // over what another camera shows.
    if (!event.Pressed && !event.Dragged) event.Camera = top.Camera;
    if (event.IsMain()) Enter(aPointer, top.Object);
    else event.Hit = top.Object; // other buttons of the mouse enter nothing
}

void EventSystem::Enter(Pointer &aPointer, SceneObject *aObject)
{
    aPointer.Event.Hit = aObject;
    std::vector<Ref<SceneObject>> path;
    for (Engine::Transform *above = aObject ? &aObject->Transform() : nullptr; above; above = above->Parent())
        path.push_back(&above->Owner());

    // Each is noted before it hears of it: the event may switch the system off, which leaves all that were entered.
    std::vector<Ref<SceneObject>> &entered = aPointer.Entered;
    // Exits come before entries, innermost first. Erasing tells whether the object was still
    // noted, so an exit that a listener has already caused isn't told twice.
    for (const Ref<SceneObject> &object : std::vector(entered))
        if (std::ranges::find(path, object) == path.end() && std::erase(entered, object) && object)
            object->Tell<&IPointerExit::OnPointerExit>(aPointer.Event);
    // Stops once a listener has changed the hit. With {panel, root} entered and {button, panel,
    // root} as the path, only the button is put in, at 0, which keeps the order of the path.
    for (size_t i = 0; i < path.size() && aPointer.Event.Hit == Ref(aObject); ++i)
    {
        if (!path[i] || std::ranges::find(entered, path[i]) != entered.end()) continue;
        entered.insert(entered.begin() + std::ptrdiff_t(std::min(i, entered.size())), path[i]);
        path[i]->Tell<&IPointerEnter::OnPointerEnter>(aPointer.Event);
    }
}

void EventSystem::Press(Pointer &aPointer)
{
    PointerEvent &event = aPointer.Event;
    event.PressPosition = event.Position;
    event.Delta = {};
    event.IsDragging = false;
    event.UsesThreshold = true;
    aPointer.IsLoose = aPointer.IsTaken = false;
    SceneObject *hit = event.Hit.Get();
    // Deselects unless the nearest selectable object at or above the hit is the selected one. Done
    // before OnPointerDown, so that a listener can select anew.
    if (FindAbove<&ISelect::OnSelect>(hit) != Selected()) Select(nullptr);

    event.Clicked = FindAbove<&IPointerClick::OnPointerClick>(hit);
    event.Dragged = FindAbove<&IDrag::TakesPointer>(hit);
    event.Pressed = FindAbove<&IPointerDown::TakesPointer>(hit);
    // Who uses a slider doesn't click the row on which it stands.
    if (event.Clicked != event.Pressed &&
        event.Clicked == FindAbove<&IPointerClick::OnPointerClick>(event.Pressed.Get()))
        event.Clicked = nullptr;
    // Those on the way up to it leave it the press, and hear of that all the same.
    for (Engine::Transform *on = hit ? &hit->Transform() : nullptr; on && event.Pressed != &on->Owner();
         on = on->Parent())
        on->Owner().Tell<&IPointerDown::OnPointerDown>(event);
    // If nobody takes the press, the one to be clicked holds it, so that it is told OnPointerUp
    // later.
    if (event.Pressed) event.Pressed->Tell<&IPointerDown::OnPointerDown>(event);
    else event.Pressed = event.Clicked;
    // Told last: a listener can clear UsesThreshold here, and Drag then begins at the first
    // movement.
    if (event.Dragged) event.Dragged->Tell<&IPotentialDrag::OnPotentialDrag>(event);
}

/// Whoever drags a list by a button doesn't press the button any more.
static void LetGoOfPressed(PointerEvent &aEvent)
{
    if (aEvent.Pressed) aEvent.Pressed->Tell<&IPointerUp::OnPointerUp>(aEvent);
    aEvent.Pressed = aEvent.Clicked = nullptr;
}

void EventSystem::Free(const SceneObject &aObject)
{
    EventSystem *system = First();
    if (!system) return;
    const auto isOn = [&](const Ref<SceneObject> &aHeld)
    {
        const Engine::Transform *above = aHeld ? &aHeld->Transform() : nullptr;
        while (above && &above->Owner() != &aObject) above = above->Parent();
        return above != nullptr;
    };
    for (const std::shared_ptr<Pointer> &pointer : std::vector(system->mPointers))
        if (isOn(pointer->Event.Pressed) || isOn(pointer->Event.Clicked)) LetGoOfPressed(pointer->Event);
    if (isOn(sSelected)) Select(nullptr);
}

/// Whether what would be clicked lies in a list that would be dragged, but is switched off, or was when it was pressed.
static bool IsInStillList(const PointerEvent &aEvent)
{
    // The walk ends before the dragged object, whose own ScrollRect doesn't count; with none
    // dragged it goes up to the root.
    const Transform *above = aEvent.Clicked ? &aEvent.Clicked->Transform() : nullptr;
    for (; above && &above->Owner() != aEvent.Dragged.Get(); above = above->Parent())
        if (above->Owner().Get<ScrollRect>()) return true;
    return false;
}

/// What a drag that begins like that is for: the object, or the one that it leaves it to.
static SceneObject *TakerOf(const PointerEvent &aEvent)
{
    for (Component *component : aEvent.Dragged->Components())
    {
        const auto *drag = component->IsActive() ? dynamic_cast<IDrag *>(component) : nullptr;
        if (SceneObject *other = drag ? drag->LeavesTo(aEvent) : nullptr) return other;
    }
    return aEvent.Dragged.Get();
}

void EventSystem::Drag(Pointer &aPointer)
{
    PointerEvent &event = aPointer.Event;
    const float way = glm::distance(event.Position, event.PressPosition);
    // Measured from the press, not from the last move: with a threshold of 10, (6, 8) away is just
    // far enough. A threshold of 0 still needs some movement.
    const bool isFar = way > 0 && way >= DragThreshold;
    if (isFar && std::exchange(aPointer.IsLoose, false)) LetGoOfPressed(event);
    if (isFar && IsInStillList(event)) event.Clicked = nullptr;
    if (!event.Dragged || event.Delta == Vector2(0)) return;
    if (!event.IsDragging)
    {
        if (event.UsesThreshold && !isFar) return;
        event.IsDragging = true;
        event.Dragged = TakerOf(event);
        event.Dragged->Tell<&IBeginDrag::OnBeginDrag>(event);
        // A pressed object that isn't the dragged one hears OnPointerUp and can't be clicked any
        // more; one that is both may still be clicked at the release.
        if (event.Pressed != event.Dragged) LetGoOfPressed(event);
    }
    if (event.Dragged) event.Dragged->Tell<&IDrag::OnDrag>(event);
}

/// All that are there when it is clicked hear of it, though the first of them may hide the object by that.
static void TellClick(const SceneObject &aObject, PointerEvent &aEvent)
{
    std::vector<Ref<Component>> listeners;
    for (Component *component : aObject.Components())
        if (component->IsActive() && dynamic_cast<IPointerClick *>(component)) listeners.push_back(component);
    // Enabled is checked here, not IsActive as above, so a listener that was itself switched off
    // is passed over while one on a hidden object still hears.
    for (const Ref<Component> &listener : listeners)
        if (listener && listener->Enabled())
            Guard([&] { return listener->CallName("OnPointerClick"); },
                  [&] { dynamic_cast<IPointerClick &>(*listener).OnPointerClick(aEvent); });
}

void EventSystem::Release(Pointer &aPointer, bool aMayClick)
{
    if (std::exchange(aPointer.IsLeaving, true)) return; // a listener to its release has switched the system off
    PointerEvent &event = aPointer.Event;
    // Asked anew before the click and the drop, as OnPointerUp or the click may switch the system
    // off.
    const auto mayClick = [&] { return aMayClick && IsAtWork(); };
    SceneObject *hit = event.Hit.Get();
    if (event.Pressed) event.Pressed->Tell<&IPointerUp::OnPointerUp>(event);
    // A click needs the release over the same clickable object as the press: pressed on a button
    // and let go beside it, OnPointerUp comes alone.
    if (mayClick() && event.Clicked && event.Clicked.Get() == FindAbove<&IPointerClick::OnPointerClick>(hit))
        TellClick(*event.Clicked, event);
    if (event.IsDragging)
    {
        // The drop is told before the end of the drag, while the event still names what is
        // dragged, and goes to what the pointer is over.
        if (mayClick()) TellAbove<&IDrop::OnDrop>(event.Hit.Get(), event);
        if (event.Dragged) event.Dragged->Tell<&IEndDrag::OnEndDrag>(event);
    }
    aPointer.IsLeaving = false;
    event.Pressed = event.Clicked = event.Dragged = nullptr;
    event.IsDragging = false;
}
}
