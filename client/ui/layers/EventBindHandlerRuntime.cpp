/*
 * Passes clicks, toggles and extended button events of one object on to the functions of the
 * binder module. Bind stores the calls by event and attaches listeners the first time a family of
 * events is needed; from then on they end in Tell, which looks up the calls for the exact event.
 * FindFault has to come back empty before Bind, because Listen uses the widget's events without a
 * check.
 */
#include "client/ui/layers/EventBindHandlerRuntime.h"

#include "client/ui/layers/UILayerBinder.h"
#include "client/ui/widgets/QuillButton.h"
#include "client/ui/widgets/QuillToggle.h"
#include "client/ui/widgets/UIButtonExtension.h"
#include "engine/core/Describe.h"
#include "engine/ui/Toggle.h"

using namespace Engine;

namespace Quillmark::Framework::UI
{
using enum NativeEventType;

static std::shared_ptr<EventHandleInfo> CallWith(BindId aFunction, const std::string &aParams)
{
    return std::make_shared<EventHandleInfo>(UIEventHandleType::OPEN_FUNCTION, aFunction, aParams);
}
static std::shared_ptr<EventHandleInfo> Call(BindId aFunction) { return CallWith(aFunction, {}); }

static const auto description = Describe<EventHandleInfo>("Quillmark.Framework.UI.EventHandleInfo")
                                    .Members<&EventHandleInfo::HandleType, &EventHandleInfo::HandleId,
                                             &EventHandleInfo::Params, &EventHandleInfo::SwitchNodeId>()
                                    .MadeBy<&Call, &CallWith>();

namespace
{
/// The first of the events that come from the same listeners.
NativeEventType FamilyOf(NativeEventType aEvent)
{
    // This depends on the order of the enum: whatever is not below LAYER_BUTTON_EXTEND_CLICK
    // belongs to the extended button.
    if (aEvent >= LAYER_BUTTON_EXTEND_CLICK) return LAYER_BUTTON_EXTEND_CLICK;
    return aEvent == LAYER_TOGGLE_FALSE ? LAYER_TOGGLE_TRUE : aEvent;
}

/// Of the game's own widget if the object has it, or else of the engine's; none without either.
template <class E, class T, class Plain>
E *Either(const SceneObject &aObject, E T::*aEvent, E Plain::*aPlainEvent)
{
    // The game's widget wins if an object has both. The result points into the widget, so
    // listeners are added to the widget's own event.
    if (auto *widget = aObject.Get<T>()) return &(widget->*aEvent);
    auto *plain = aObject.Get<Plain>();
    return plain ? &(plain->*aPlainEvent) : nullptr;
}
auto *ClickOf(const SceneObject &aObject) { return Either(aObject, &QuillButton::onClick, &Button::OnClick); }
auto *ChangeOf(const SceneObject &aObject) { return Either(aObject, &QuillToggle::onValueChanged, &Toggle::OnChanged); }
}

std::string EventBindHandlerRuntime::FindFault(const SceneObject &aObject, NativeEventType aEvent)
{
    const std::string &name = aObject.Name();
    switch (FamilyOf(aEvent))
    {
    case LAYER_BUTTON_CLICK:
        if (ClickOf(aObject)) return {};
        return "Bind Button Click Failed! Can't find Button in Object " + name + "!";
    case LAYER_TOGGLE_TRUE:
        if (ChangeOf(aObject)) return {};
        return "Bind Toggle True Failed! Can't find Toggle in Object " + name + "!";
    case LAYER_BUTTON_EXTEND_CLICK:
        if (aObject.Get<UIButtonExtension>()) return {};
        return "Bind ButtonExt Failed! Can't find ButtonExt in Object " + name + "!";
    // Events outside these families aren't checked, and so have no fault.
    default: return {};
    }
}

void EventBindHandlerRuntime::Bind(const SceneObject &aObject, NativeEventType aEvent, const Infos &aInfos)
{
    const auto hears = [&](const auto &aHeard) { return FamilyOf(aHeard.first) == FamilyOf(aEvent); };
    // One set of listeners serves a family: once LAYER_TOGGLE_TRUE is bound, LAYER_TOGGLE_FALSE
    // adds calls but no listener, or each change would be told twice. The test has to come before
    // the lookup below, which inserts the event and would make it seem heard already.
    if (std::ranges::none_of(mEvent2HandleInfoDict, hears)) Listen(aObject, FamilyOf(aEvent));
    Infos &infos = mEvent2HandleInfoDict[aEvent];
    infos.insert(infos.end(), aInfos.begin(), aInfos.end());
}

void EventBindHandlerRuntime::Listen(const SceneObject &aObject, NativeEventType aEvent)
{
    // The listeners share ownership of this handler, which therefore has to be held by a
    // shared_ptr already. The binder is only held weakly, so listeners don't keep it alive through
    // the handler.
    const auto self = shared_from_this();
    if (aEvent == LAYER_BUTTON_CLICK) ClickOf(aObject)->Add([self] { self->Tell(LAYER_BUTTON_CLICK); });
    else if (aEvent == LAYER_TOGGLE_TRUE)
        ChangeOf(aObject)->Add([self](bool aIsOn) { self->Tell(aIsOn ? LAYER_TOGGLE_TRUE : LAYER_TOGGLE_FALSE); });
    else if (auto *button = aObject.Get<UIButtonExtension>())
    {
        button->mDownEvt.Add(
            [self]
            {
                // A new press starts as a short one, whatever became of the last.
                self->mExtButtonLongDown = false;
                self->Tell(LAYER_BUTTON_EXTEND_DOWN);
            });
        button->mLongDownEvt.Add(
            [self]
            {
                self->mExtButtonLongDown = true;
                self->Tell(LAYER_BUTTON_EXTEND_LONG_DOWN);
            });
        button->mUpEvt.Add(
            [self]
            {
                // The flag is only read here, not cleared, because the click still has to know
                // whether the press was long.
                self->Tell(LAYER_BUTTON_EXTEND_UP);
                if (self->mExtButtonLongDown) self->Tell(LAYER_BUTTON_EXTEND_LONG_DOWN_END);
            });
        button->mClickEvt.Add(
            [self]
            {
                // Clears the flag and drops the click of a long press. Down, up, click tells all
                // three; down, long down, up, click tells down, long down, up and long down end.
                if (!std::exchange(self->mExtButtonLongDown, false)) self->Tell(LAYER_BUTTON_EXTEND_CLICK);
            });
    }
}

void EventBindHandlerRuntime::Tell(NativeEventType aEvent) const
{
    const auto infos = mEvent2HandleInfoDict.find(aEvent);
    // The lock keeps the binder alive through the whole loop, even if one of the functions closes
    // the screen. If it is gone, nothing is told.
    const std::shared_ptr<UILayerBinder> binder = mLayerBinder.lock();
    if (infos == mEvent2HandleInfoDict.end() || !binder) return;
    for (const EventHandleInfo &info : infos->second)
    {
        if (!info.IsCalled()) continue;
        const auto call = [&]
        {
            // The ids are read from the shared item at the time of the event, not when it was
            // bound, so an item that now shows another entry tells that one.
            if (!mLayoutItem) return binder->CallBindFunc(info.HandleId, info.Params, info.SwitchNodeId);
            binder->CallSvBindFunc(mLayoutItem->GrpId, mLayoutItem->Id, info.HandleId, info.Params, info.SwitchNodeId);
        };
        Guard([&] { return binder->CallName(mLayoutItem ? "callSvBindFunc" : "callBindFunc"); }, call);
    }
}
}
