/*
 * Passes pointer, drag, selection and submit events of a scene object on to the script functions
 * kept in its listener. Scripts fill those slots by way of SetLuaEvent; the engine then calls the
 * overrides, which fetch the value in question, such as a slider's, and hand it to CallBack
 * together with the object. A press has shared state: OnPointerDown starts it, OnUpdate turns it
 * into a long press once, and OnPointerClick reads it to decide whether onClick may run. Drags
 * stay in mDrags from beginning to end, so that OnDisable can finish those still under way.
 */
#include "client/ui/input/UIEventListener.h"

#include "client/ui/widgets/CallBack.h"
#include "client/ui/widgets/QuillToggle.h"
#include "engine/core/Describe.h"
#include "engine/core/Time.h"
#include "engine/input/Input.h"
#include "engine/ui/Dropdown.h"
#include "engine/ui/InputField.h"
#include "engine/ui/ScrollRect.h"
#include "engine/ui/Scrollbar.h"

using namespace Engine;

namespace Quillmark::Lua
{
using Listener = UIEventListener;
using Kind = Listener::CustomUIEventTriggerType;

static const auto types =
    Describe<Kind>("Quillmark.Lua.UIEventListener.CustomUIEventTriggerType")
        .Members<Kind::None, Kind::OnSubmit, Kind::OnClick, Kind::onClickPosition, Kind::OnHover, Kind::OnToggleChanged,
                 Kind::OnSliderChanged, Kind::OnScrollbarChanged, Kind::OnDrapDownChanged, Kind::OnInputFieldChanged,
                 Kind::OnLongPress, Kind::OnPointerDown, Kind::OnPointerUp, Kind::OnDrag, Kind::OnBeginDrag,
                 Kind::OnEndDrag, Kind::OnScrollRectChanged, Kind::OnGlyphInputValueChanged>();

// The setters for single kinds are instances of one template, so each is given its name as a
// string. Some names differ from the kind they set: OnPointerDown goes with
// "SetOnPointDownLuaEvent", and OnGlyphInputValueChanged with
// "SetOnGlyphInputFieldChangedLuaEvent".
static const auto description =
    Describe<Listener, Component>("Quillmark.Lua.UIEventListener")
        .Members<&Listener::Get, &Listener::getListener, &Listener::SetLuaEvent, &Listener::SetGroupOnClickLuaEvent,
                 &Listener::SetLuaButtonClick, &Listener::ClearButtonCB, &Listener::SetLuaSliderValueChange,
                 &Listener::ClearSliderCB, &Listener::ClearPointerUp, &Listener::ClearListener,
                 &Listener::ClearDragListener, &Listener::SetEffectFinishLuaEvent>()
        .Method<&Listener::SetEvent<Kind::OnSubmit>>("SetOnSubmitLuaEvent")
        .Method<&Listener::SetEvent<Kind::OnClick>>("SetOnClickLuaEvent")
        .Method<&Listener::SetEvent<Kind::onClickPosition>>("SetOnClickPositonLuaEvent")
        .Method<&Listener::SetEvent<Kind::OnHover>>("SetOnHoverLuaEvent")
        .Method<&Listener::SetEvent<Kind::OnToggleChanged>>("SetOnToggleChangedLuaEvent")
        .Method<&Listener::SetEvent<Kind::OnSliderChanged>>("SetOnSliderChangedLuaEvent")
        .Method<&Listener::SetEvent<Kind::OnScrollbarChanged>>("SetOnScrollbarChangedLuaEvent")
        .Method<&Listener::SetEvent<Kind::OnDrapDownChanged>>("SetOnDrapDownChangedLuaEvent")
        .Method<&Listener::SetEvent<Kind::OnInputFieldChanged>>("SetOnInputFieldChangedLuaEvent")
        .Method<&Listener::SetEvent<Kind::OnLongPress>>("SetOnLongPressLuaEvent")
        .Method<&Listener::SetEvent<Kind::OnPointerDown>>("SetOnPointDownLuaEvent")
        .Method<&Listener::SetEvent<Kind::OnPointerUp>>("SetOnPointUpLuaEvent")
        .Method<&Listener::SetEvent<Kind::OnDrag>>("SetOnDragLuaEvent")
        .Method<&Listener::SetEvent<Kind::OnBeginDrag>>("SetOnBeginDragLuaEvent")
        .Method<&Listener::SetEvent<Kind::OnEndDrag>>("SetOnEndDragLuaEvent")
        .Method<&Listener::SetEvent<Kind::OnScrollRectChanged>>("SetOnScrollRectChangedLuaEvent")
        .Method<&Listener::SetEvent<Kind::OnGlyphInputValueChanged>>("SetOnGlyphInputFieldChangedLuaEvent")
        .Members<&Listener::durationThreshold, &Listener::allowClickingSuccession, &Listener::bEnable,
                 &Listener::onSubmit, &Listener::onClick, &Listener::onClickPosition, &Listener::onLongPress,
                 &Listener::onPointerDown, &Listener::onPointerUp, &Listener::onHover, &Listener::onToggleChanged,
                 &Listener::onSliderChanged, &Listener::onScrollbarChanged, &Listener::onDrapDownChanged,
                 &Listener::onInputFieldChanged, &Listener::onDrag, &Listener::onBeginDrag, &Listener::onEndDrag,
                 &Listener::onScrollRectChanged, &Listener::onGlyphInputValueChanged>()
        .Members<&Listener::CheckCanClick, &Listener::CheckCanClickPos, &Listener::CheckCanToggleChanged,
                 &Listener::OnScrollRectChanged, &Listener::OnPointerEnter, &Listener::OnPointerExit,
                 &Listener::OnPointerDown, &Listener::OnPointerUp, &Listener::OnPointerClick, &Listener::OnBeginDrag,
                 &Listener::OnDrag, &Listener::OnEndDrag, &Listener::OnSelect, &Listener::OnDeselect,
                 &Listener::OnUpdateSelected, &Listener::OnSubmit>();

Listener *Listener::Get(SceneObject *aObj) { return aObj ? aObj->GetOrAdd<Listener>() : nullptr; }

Listener *Listener::getListener(SceneObject *aObj)
{
    return aObj && aObj->GetBelow<Graphic>() ? aObj->Get<Listener>() : nullptr;
}

// Replaces what the slot held. ClearListener passes a null function to empty it. The listener is
// made before the kind is looked at, so even None or an unknown number such as 18, one past the
// last kind, leaves a listener on the object.
void Listener::SetLuaEvent(SceneObject *aObj, const Function &aFunc, int32_t aType)
{
    Listener *listener = Get(aObj);
    if (!listener) return;
    switch (Kind(aType))
    {
    case Kind::None: return;
    case Kind::OnSubmit: listener->onSubmit = aFunc; return;
    case Kind::OnClick: listener->onClick = aFunc; return;
    case Kind::onClickPosition: listener->onClickPosition = aFunc; return;
    case Kind::OnHover: listener->onHover = aFunc; return;
    case Kind::OnToggleChanged: listener->onToggleChanged = aFunc; return;
    case Kind::OnSliderChanged: listener->onSliderChanged = aFunc; return;
    case Kind::OnScrollbarChanged: listener->onScrollbarChanged = aFunc; return;
    case Kind::OnDrapDownChanged: listener->onDrapDownChanged = aFunc; return;
    case Kind::OnInputFieldChanged: listener->onInputFieldChanged = aFunc; return;
    case Kind::OnLongPress: listener->onLongPress = aFunc; return;
    case Kind::OnPointerDown: listener->onPointerDown = aFunc; return;
    case Kind::OnPointerUp: listener->onPointerUp = aFunc; return;
    case Kind::OnDrag: listener->onDrag = aFunc; return;
    case Kind::OnBeginDrag: listener->onBeginDrag = aFunc; return;
    case Kind::OnEndDrag: listener->onEndDrag = aFunc; return;
    case Kind::OnScrollRectChanged: listener->onScrollRectChanged = aFunc; return;
    case Kind::OnGlyphInputValueChanged: listener->onGlyphInputValueChanged = aFunc; return;
    }
}

void Listener::SetGroupOnClickLuaEvent(const LuaTable &aTabEvent)
{
    // Lua lists count from 1, hence the bounds. In each pair, 1 is the object and 2 its function;
    // SetLuaEvent passes over a null object.
    for (int64_t i = 1; i <= aTabEvent.Length(); ++i)
    {
        const auto pair = aTabEvent.Get<LuaTable>(i);
        SetLuaEvent(pair.Get<Ref<SceneObject>>(1).Get(), pair.Get<Function>(2), int32_t(Kind::OnClick));
    }
}

void Listener::SetLuaButtonClick(QuillButton *aButton, const VoidDelegate &aFunc)
{
    // The button's event carries no argument, so the closure remembers the button and supplies its
    // object to the function.
    if (aButton) aButton->onClick.Add([aFunc, button = Ref(aButton)] { aFunc(&button->Owner()); });
}

void Listener::ClearButtonCB(QuillButton *aButton)
{
    if (aButton) aButton->RemoveAllListner();
}

void Listener::SetLuaSliderValueChange(Slider *aSlider, const Delegate<void(float)> &aFunc)
{
    if (aSlider) aSlider->OnChanged.Add(aFunc);
}

void Listener::ClearSliderCB(Slider *aSlider)
{
    if (aSlider) aSlider->OnChanged.Clear();
}

// Goes through Get, so an object without a listener receives one here, with the slot empty.
void Listener::ClearPointerUp(SceneObject *aObj)
{
    if (Listener *listener = Get(aObj)) listener->onPointerUp = nullptr;
}

void Listener::ClearListener(SceneObject *aObj)
{
    // Asks getListener rather than Get, so that no listener is added merely to be cleared.
    Listener *listener = getListener(aObj);
    if (!listener) return;
    // Runs through the numbers 1 to 17 and leaves out 14, OnBeginDrag. It depends on the kinds
    // being numbered without gaps and on OnGlyphInputValueChanged being the last; a kind added
    // after that would not be cleared.
    for (auto type = int32_t(Kind::OnSubmit); type <= int32_t(Kind::OnGlyphInputValueChanged); ++type)
        if (Kind(type) != Kind::OnBeginDrag) SetLuaEvent(aObj, nullptr, type);
}

void Listener::ClearDragListener(SceneObject *aObj)
{
    Listener *listener = Get(aObj);
    if (listener) listener->onDrag = listener->onEndDrag = nullptr;
}

bool Listener::CheckCanClick() const
{
    constexpr double CLICK_INTERVAL = 0.5;
    const bool isInTime = allowClickingSuccession || Time::UnscaledNow() - mLastClickTime >= CLICK_INTERVAL;
    return onClick && !mLongPressTriggered && isInTime;
}

void Listener::OnPointerEnter(PointerEvent &) { CallBack(*this, onHover, &Owner(), true); }

void Listener::OnPointerExit(PointerEvent &)
{
    // Leaving the object ends the press for OnUpdate, so holding on outside brings no long press.
    mIsPointerDown = false;
    CallBack(*this, onHover, &Owner(), false);
}

void Listener::OnPointerDown(PointerEvent &)
{
    mTimePressStarted = Time::UnscaledNow();
    mIsPointerDown = true;
    // Reset at the next press and not at the release, because the click that ends a long press
    // must still find it set and be refused.
    mLongPressTriggered = false;
    CallBack(*this, onPointerDown, &Owner());
    // A press reports the slider's value too, so that a change made without dragging is not
    // missed.
    TellSlider();
}

// Fires once per press, when it has lasted longer than durationThreshold. With 0.15, a press begun
// at 10.0 seconds is not yet long at 10.1 but is at 10.2. Without a function in onLongPress the
// flag stays unset, so however long the press, it may still count as a click.
void Listener::OnUpdate()
{
    if (!mIsPointerDown || mLongPressTriggered || !onLongPress) return;
    if (Time::UnscaledNow() - mTimePressStarted <= double(durationThreshold)) return;
    mLongPressTriggered = true;
    CallBack(*this, onLongPress, &Owner());
}

void Listener::OnPointerUp(PointerEvent &)
{
    mIsPointerDown = false;
    CallBack(*this, onPointerUp, &Owner());
}

// With bEnable off, none of the three kinds of click callback runs.
void Listener::OnPointerClick(PointerEvent &aEvent)
{
    if (!bEnable) return;
    if (CheckCanClick())
    {
        CallBack(*this, onClick, &Owner());
        // Taken after the callback, so the time the script spends in it doesn't count towards the
        // interval.
        mLastClickTime = Time::UnscaledNow();
    }
    // The script gets a copy of its own, which it may keep after the engine's event is gone. The
    // check beforehand spares making that copy when nobody listens.
    if (onClickPosition) CallBack(*this, onClickPosition, &Owner(), std::make_shared<PointerEvent>(aEvent));
    if (const auto *toggle = Owner().Get<QuillToggle>()) CallBack(*this, onToggleChanged, &Owner(), toggle->isOn());
}

void Listener::TellSlider()
{
    // The component is looked up only if a function is set, since this runs at each step of a
    // drag.
    if (const auto *slider = onSliderChanged ? Owner().Get<Slider>() : nullptr)
        CallBack(*this, onSliderChanged, &Owner(), slider->Value());
}

void Listener::OnBeginDrag(PointerEvent &aEvent)
{
    // Kept even without a function in onBeginDrag, because OnDisable needs the pointer and
    // position to end the drag later.
    mDrags.push_back(aEvent);
    if (onBeginDrag) CallBack(*this, onBeginDrag, &Owner(), std::make_shared<PointerEvent>(aEvent));
}

void Listener::OnDrag(PointerEvent &aEvent)
{
    TellSlider();
    if (const auto *bar = onScrollbarChanged ? Owner().Get<Scrollbar>() : nullptr)
        CallBack(*this, onScrollbarChanged, &Owner(), bar->Value());
    if (const auto *view = onScrollRectChanged ? Owner().Get<ScrollRect>() : nullptr)
        CallBack(*this, onScrollRectChanged, &Owner(), view->NormalizedPosition());
    if (onDrag) CallBack(*this, onDrag, &Owner(), std::make_shared<PointerEvent>(aEvent));
}

void Listener::OnEndDrag(PointerEvent &aEvent)
{
    // Several pointers can drag at once, so only the entries of this one are removed.
    std::erase_if(mDrags, [&](const PointerEvent &aDrag) { return aDrag.Pointer == aEvent.Pointer; });
    if (onEndDrag) CallBack(*this, onEndDrag, &Owner(), std::make_shared<PointerEvent>(aEvent));
}

/// It won't hear of the end of presses and drags.
void Listener::OnDisable()
{
    mIsPointerDown = false;
    // The list is moved out first: OnEndDrag erases from mDrags, which would upset a loop over it.
    for (PointerEvent &drag : std::exchange(mDrags, {}))
    {
        // The end is reported where the pointer is pressed now, or, if that isn't known, at the
        // place recorded when the drag began. The movement is zero, since the pointer has not
        // moved for this event.
        drag.Position = Input::PressedAt(drag.Pointer).value_or(drag.Position);
        drag.Delta = {};
        OnEndDrag(drag);
    }
}

void Listener::OnSelect()
{
    if (const auto *dropdown = onDrapDownChanged ? Owner().Get<Dropdown>() : nullptr)
        CallBack(*this, onDrapDownChanged, &Owner(), dropdown->Value());
}

// Reports the text at every call, changed or not; OnDeselect comes here as well, which delivers
// the text as it was left.
void Listener::OnUpdateSelected()
{
    // The braces hold copies of both delegates, so a callback that replaces or clears its own slot
    // doesn't destroy the function being run.
    for (const StringDelegate &callback : {onInputFieldChanged, onGlyphInputValueChanged})
        if (const auto *field = callback ? Owner().Get<InputField>() : nullptr)
            CallBack(*this, callback, &Owner(), field->Text());
}

void Listener::OnSubmit() { CallBack(*this, onSubmit, &Owner()); }
}
