/*
 * Reads the event entries of a template and gives the objects they name a handler that calls the
 * binder module. Objects of the screen are bound once in OnBinderAwake; list items are bound when
 * they are first seen, either there or through the list's update delegate. Both ways share Bind,
 * which checks the object before it adds anything. OnPack checks the same entries on the template
 * and reports faults by field.
 */
#include "client/ui/layers/UIBindEvent.h"

#include "client/core/Log.h"
#include "client/ui/layers/UILayerBinder.h"
#include "engine/core/Describe.h"

#include <algorithm>

using namespace Engine;

namespace Quillmark::Framework::UI
{
static std::shared_ptr<Event2CommonBindInfo> OnClick(const Ref<SceneObject> &aButton, const EventHandleInfo &aCall)
{
    // The short form always means a click; other events need the whole record.
    return std::make_shared<Event2CommonBindInfo>(NativeEventType::LAYER_BUTTON_CLICK, aButton, std::vector{aCall});
}

static std::shared_ptr<Event2ScrollViewBindInfo> OnClickInList(const Ref<LayoutScrollRect> &aList,
                                                               const std::string &aPath, const EventHandleInfo &aCall)
{
    // The 0 is the group style, so the short form reaches only items of that style.
    return std::make_shared<Event2ScrollViewBindInfo>(SvBoundPlace{aList, 0, aPath},
                                                      NativeEventType::LAYER_BUTTON_CLICK, std::vector{aCall});
}

static const auto common = Describe<Event2CommonBindInfo>("Quillmark.Framework.UI.Event2CommonBindInfo")
                               .Members<&Event2CommonBindInfo::EventType, &Event2CommonBindInfo::BindObject,
                                        &Event2CommonBindInfo::HandleInfoArr>()
                               .MadeBy<&OnClick>();
static const auto inList =
    Describe<Event2ScrollViewBindInfo>("Quillmark.Framework.UI.Event2ScrollViewBindInfo")
        .Members<&Event2ScrollViewBindInfo::BindScrollView, &Event2ScrollViewBindInfo::GroupStyle,
                 &Event2ScrollViewBindInfo::EventType, &Event2ScrollViewBindInfo::BindObjectName,
                 &Event2ScrollViewBindInfo::HandleInfoArr>()
        .MadeBy<&OnClickInList>();
static const auto description =
    Describe<UIBindEvent, Component>("Quillmark.Framework.UI.UIBindEvent")
        .Members<&UIBindEvent::mEvent2CommonBindInfoArr, &UIBindEvent::mEvent2ScrollViewBindInfoArr,
                 &UIBindEvent::mBindEvtScrollViewArr, &UIBindEvent::IsContainFuncId>();

using Handlers = std::unordered_map<const SceneObject *, std::shared_ptr<EventBindHandlerRuntime>>;

void UIBindEvent::OnBinderAwake()
{
    // Listeners are added only the first time; a second awakening would add them again, and one
    // click would call its function twice.
    if (std::exchange(mInitialize, true)) return;
    Handlers handlers;
    for (const auto &[event, object, infos] : mEvent2CommonBindInfoArr)
    {
        if (!object) continue;
        // Entries of the same object share a handler, so that its listeners are attached once per
        // family of events. The map is only needed while binding: afterwards the listeners own the
        // handlers, and one that got none goes away with the map.
        auto &handler = handlers[object.Get()];
        if (!handler) handler = std::make_shared<EventBindHandlerRuntime>(LayerBinder);
        Bind(*handler, *object, event, infos);
    }

    // An entry's list is added only if it isn't known yet, so two entries for one list don't
    // subscribe to it twice.
    std::vector<Ref<LayoutScrollRect>> lists = mBindEvtScrollViewArr;
    for (const auto &info : mEvent2ScrollViewBindInfoArr)
        if (std::ranges::find(lists, info.BindScrollView) == lists.end()) lists.push_back(info.BindScrollView);
    for (const Ref<LayoutScrollRect> &list : lists)
    {
        if (!list) continue;
        list->mUpdateItemDelegate += Engine::Bind(this, &UIBindEvent::BindEvent2ScrollView);
        // Items that were filled before the subscription won't be announced for that, so they are
        // bound here.
        for (const auto &item : list->LiveItems()) BindEvent2ScrollView(list.Get(), item, item->Style);
    }
}

void UIBindEvent::BindEvent2ScrollView(LayoutScrollRect *aList, const EventBindHandlerRuntime::ItemPointer &aItem,
                                       int32_t aGroupStyle)
{
    // Lists report an item each time they fill it, but its listeners must be added only once. The
    // insertion tells whether it is new. An item without a transform isn't remembered, and gets
    // another chance at its next update.
    if (!aItem->Trans || !mItems.insert(aItem->Trans).second) return;
    Handlers handlers;
    for (const Event2ScrollViewBindInfo &info : mEvent2ScrollViewBindInfoArr)
    {
        if (info.BindScrollView.Get() != aList || info.GroupStyle != aGroupStyle) continue;
        const Engine::Transform *place = aItem->Trans->Find(info.BindObjectName);
        if (!place)
        {
            // Only this entry is given up; the others of the item are still bound.
            Log::Warn("Can't find Object With Name " + info.BindObjectName + " in " + aItem->Trans->Name() + ".");
            continue;
        }
        auto &handler = handlers[&place->Owner()];
        // The handler shares the item, which makes it call the function for list items with the
        // item's ids. Two paths that lead to one object get one handler.
        if (!handler) handler = std::make_shared<EventBindHandlerRuntime>(LayerBinder, aItem);
        Bind(*handler, place->Owner(), info.EventType, info.HandleInfoArr);
    }
}

void UIBindEvent::Bind(EventBindHandlerRuntime &aHandler, const SceneObject &aObject, NativeEventType aEvent,
                       const EventBindHandlerRuntime::Infos &aInfos) const
{
    // The check has to come first, since the handler uses the button or toggle without testing for
    // it. A fault is logged, and the entry stays without effect.
    const std::string fault = EventBindHandlerRuntime::FindFault(aObject, aEvent);
    if (fault.empty()) return aHandler.Bind(aObject, aEvent, aInfos);
    const bool isButton = aEvent == NativeEventType::LAYER_BUTTON_CLICK;
    // The path of the screen is added only for clicks, and only if there is a layer to ask.
    Log::Warn(isButton && LayerBinder->Layer() ? fault + " " + LayerBinder->Layer()->AssetPath() : fault);
}

std::vector<Ref<SceneObject>> UIBindEvent::BoundObjects() const
{
    std::vector<Ref<SceneObject>> objects;
    // Entries without an object aren't left out, so the result can hold an empty reference.
    for (const Event2CommonBindInfo &info : mEvent2CommonBindInfoArr)
        if (std::ranges::find(objects, info.BindObject) == objects.end()) objects.push_back(info.BindObject);
    return objects;
}

bool UIBindEvent::IsContainFuncId(int32_t aFuncId, bool aCheckScrollBind) const
{
    // Works for both kinds of entries, as both have a HandleInfoArr. Only the id is compared, so a
    // call whose HandleType is NONE counts too.
    const auto contains = [aFuncId](const auto &aInfo)
    {
        return std::ranges::any_of(aInfo.HandleInfoArr,
                                   [aFuncId](const EventHandleInfo &aCall) { return aCall.HandleId == aFuncId; });
    };
    return std::ranges::any_of(mEvent2CommonBindInfoArr, contains) ||
           (aCheckScrollBind && std::ranges::any_of(mEvent2ScrollViewBindInfoArr, contains));
}

void UIBindEvent::OnPack(const Complaints &aTell) const
{
    // The checks go on after a complaint, so one run can tell several faults.
    if (Transform().Parent()) aTell("type", "works only on the topmost object of a page or section");
    const auto check = [&](const std::string &aField, const auto &aInfo, const SceneObject *aObject)
    {
        // Without an object there is no event to check, and the loops below have already told that
        // it is missing.
        if (const std::string fault = aObject ? EventBindHandlerRuntime::FindFault(*aObject, aInfo.EventType) : "";
            !fault.empty())
            aTell(aField + "EventType", fault);
        if (aInfo.EventType == NativeEventType::NONE) aTell(aField + "EventType", "nothing happens then");
        // This also holds for an empty list, since none_of is true when there is nothing to look
        // at.
        if (std::ranges::none_of(aInfo.HandleInfoArr, &EventHandleInfo::IsCalled))
            aTell(aField + "HandleInfoArr", "nothing is called: a function needs a HandleType");
    };
    for (size_t i = 0; i < mEvent2CommonBindInfoArr.size(); ++i)
    {
        // The third entry, for example, gives the prefix "mEvent2CommonBindInfoArr[2].", to which
        // the name of the faulty field is added.
        const std::string field = "mEvent2CommonBindInfoArr[" + std::to_string(i) + "].";
        const Event2CommonBindInfo &info = mEvent2CommonBindInfoArr[i];
        if (!info.BindObject) aTell(field + "BindObject", "there is none");
        check(field, info, info.BindObject.Get());
    }
    for (size_t i = 0; i < mEvent2ScrollViewBindInfoArr.size(); ++i)
    {
        const std::string field = "mEvent2ScrollViewBindInfoArr[" + std::to_string(i) + "].";
        const Event2ScrollViewBindInfo &info = mEvent2ScrollViewBindInfoArr[i];
        Engine::Transform *place = nullptr;
        // A fault without a field means that there is none. The place then leads to the object
        // whose event is checked.
        if (const BindFault fault = info.FindPlace(place); fault.Field) aTell(field + fault.Field, fault.Reason);
        check(field, info, place ? &place->Owner() : nullptr);
    }
}
}
