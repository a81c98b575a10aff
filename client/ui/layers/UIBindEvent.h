#pragma once

#include "client/ui/layers/EventBindHandlerRuntime.h"
#include "client/ui/layers/ILayerBinder.h"

#include <unordered_set>

namespace Quillmark::Framework::UI
{
/// What is to happen to an object of the screen, and who is told. In place of the record, a template may have a list of
/// a button and the function that a click calls: `["@Close", "close"]`.
struct Event2CommonBindInfo
{
    NativeEventType EventType = NativeEventType::NONE;
    Engine::Ref<Engine::SceneObject> BindObject;
    std::vector<EventHandleInfo> HandleInfoArr;
};

/// The same in each item of a list: `["@Ships", "Sail", "send"]`.
struct Event2ScrollViewBindInfo : SvBoundPlace
{
    NativeEventType EventType = NativeEventType::NONE;
    std::vector<EventHandleInfo> HandleInfoArr;
};

/// On top of a screen: tells its binder module what players press. The template's entries are read when the screen
/// awakes, and for each new item of a list.
class UIBindEvent : public Engine::Component, public ILayerBinder
{
public:
    std::vector<Event2CommonBindInfo> mEvent2CommonBindInfoArr;
    std::vector<Event2ScrollViewBindInfo> mEvent2ScrollViewBindInfoArr;
    /// The lists, though those that entries name are known without it.
    std::vector<Engine::Ref<LayoutScrollRect>> mBindEvtScrollViewArr;

    void OnBinderAwake() override;
    void OnPack(const Complaints &aTell) const override;

    /// Each once, in the template's order.
    std::vector<Engine::Ref<Engine::SceneObject>> BoundObjects() const;
    bool IsContainFuncId(int32_t aFuncId, bool aCheckScrollBind) const;

private:
    /// A list has filled an item, perhaps for the first time.
    void BindEvent2ScrollView(LayoutScrollRect *aList, const EventBindHandlerRuntime::ItemPointer &aItem,
                              int32_t aGroupStyle);
    void Bind(EventBindHandlerRuntime &aHandler, const Engine::SceneObject &aObject, NativeEventType aEvent,
              const EventBindHandlerRuntime::Infos &aInfos) const;

    bool mInitialize = false;
    std::unordered_set<Engine::Ref<Engine::RectTransform>> mItems; // list items whose events are bound
};
}
