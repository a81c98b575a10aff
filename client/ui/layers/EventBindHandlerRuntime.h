#pragma once

#include "client/ui/layers/DataSourceInfo.h"

#include <map>

namespace Quillmark::Framework::UI
{
class UILayerBinder;

/// A function of the binder module, and what it is told. In place of all that, a template may have the function's name,
/// or a list of that and its parameters: `["trade", "-1"]`.
struct EventHandleInfo
{
    /// Without one, nothing is called.
    UIEventHandleType HandleType = UIEventHandleType::NONE;
    BindId HandleId;
    std::string Params;
    int32_t SwitchNodeId = 0;

    bool IsCalled() const { return HandleType > UIEventHandleType::NONE && HandleType < UIEventHandleType::COUNT; }
};

/// Listens to an object, and tells the binder module what happens to it. The object's listeners own it.
class EventBindHandlerRuntime : public std::enable_shared_from_this<EventBindHandlerRuntime>
{
public:
    using Infos = std::vector<EventHandleInfo>;
    using ItemPointer = std::shared_ptr<LayoutScrollRect::Item>;

    /// In an item of a list, it tells which one that is at the time.
    explicit EventBindHandlerRuntime(const std::shared_ptr<UILayerBinder> &aBinder, ItemPointer aItem = nullptr)
        : mLayerBinder(aBinder), mLayoutItem(std::move(aItem))
    {
    }

    /// Why the object can't have such an event; empty if it can.
    static std::string FindFault(const Engine::SceneObject &aObject, NativeEventType aEvent);
    /// From now on, these are told of the event, after those that are already.
    void Bind(const Engine::SceneObject &aObject, NativeEventType aEvent, const Infos &aInfos);

private:
    void Listen(const Engine::SceneObject &aObject, NativeEventType aEvent);
    void Tell(NativeEventType aEvent) const;

    std::map<NativeEventType, Infos> mEvent2HandleInfoDict;
    std::weak_ptr<UILayerBinder> mLayerBinder;
    ItemPointer mLayoutItem;
    bool mExtButtonLongDown = false; // the latest press was a long one
};
}
