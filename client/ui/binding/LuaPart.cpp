/*
 * Resolves the named widgets of an object, hands them to scripts as a Lua table, and clears them
 * when the object is to serve another entry. Init looks a widget up by its type and keeps it in
 * the item, so the table, GetpartItem and the clearing methods share one result. ClearItems
 * collects its items through OwnItems before it touches them, while ShowEntry and PutAway use
 * mEntry to decide whether what runs in a row has to end. OnPack makes the same lookup as Init
 * beforehand and reports what would fail.
 */
#include "client/ui/binding/LuaPart.h"

#include "client/lua/LuaGlobalState.h"
#include "client/ui/binding/BhPartable.h"
#include "client/ui/widgets/QuillToggleGroup.h"
#include "engine/core/Describe.h"
#include "engine/core/InterfaceOf.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/Toggle.h"

#include <algorithm>

using namespace Engine;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;

namespace Quillmark::UI
{
static const auto itemDescription =
    Describe<LuaPartItem>("Quillmark.UI.LuaPartItem")
        .Members<&LuaPartItem::PartName, &LuaPartItem::ObjPart, &LuaPartItem::PartType, &LuaPartItem::ObjComponent>()
        .Constructor();
static const auto description =
    Describe<LuaPart, Component>("Quillmark.UI.LuaPart")
        .Members<&LuaPart::luaParts, &LuaPart::isInit, &LuaPart::Init, &LuaPart::GetLuaTableParts,
                 &LuaPart::GetpartItems, &LuaPart::GetpartItem>()
        .Derived<&LuaPart::TableParts>()
        .Derived<&LuaPart::rectTransform>()
        .Derived<&LuaPart::sceneNode>();

namespace
{
// Reads ObjPart without a check, so callers test it first.
Object *WidgetOf(const LuaPartItem &aItem)
{
    if (aItem.PartType == "SceneNode") return aItem.ObjPart.Get();
    return BhPartable::GetObjByTypeName(*aItem.ObjPart, aItem.PartType);
}
}

void LuaPart::OnCreate()
{
    // Without a Lua environment, the table waits for the first GetLuaTableParts.
    if (LuaGlobalState::Instance().LuaEnv()) Init();
}

void LuaPart::Init()
{
    isInit = true;
    // Room for the items and for "sceneNode". That is set first, so an item of the same name would
    // replace it.
    mTableParts = LuaGlobalState::NewTable(luaParts.size() + 1);
    mTableParts.Set("sceneNode", &Owner());
    for (const Item &item : luaParts)
    {
        if (!item) continue;
        // A widget that the template gives, or that an earlier Init found, isn't looked up again,
        // and such an item needs no ObjPart.
        if (!item->ObjComponent)
        {
            if (!item->ObjPart)
            {
                Console::Error("error null " + item->PartName);
                continue;
            }
            item->ObjComponent = WidgetOf(*item);
            // Unlike an item without an object, this one isn't skipped: its name is still set
            // below, with an empty reference.
            if (!item->ObjComponent)
                Console::Warn("the part \"" + item->PartName + "\" is nil: " + item->ObjPart->ToText() + " has no " +
                              item->PartType);
        }
        mTableParts.Set(item->PartName, item->ObjComponent);
    }
}

void LuaPart::OnPack(const Complaints &aTell) const
{
    for (size_t i = 0; i < luaParts.size(); ++i)
    {
        const Item &item = luaParts[i];
        if (!item || item->ObjComponent) continue;
        const std::string field = "luaParts[" + std::to_string(i) + "].";
        if (!item->ObjPart) aTell(field + "ObjPart", "names no object");
        else if (!WidgetOf(*item))
        {
            // Names what could have been meant, for instance: Icon has no "Button", only
            // SceneNode, Image.
            std::string fault = item->ObjPart->Name() + " has no \"" + item->PartType + "\", only SceneNode";
            for (const Component *widget : item->ObjPart->Components())
                fault.append(", ") += widget->Type().ShortName();
            aTell(field + "PartType", fault);
        }
    }
}

LuaTable LuaPart::GetLuaTableParts()
{
    // Later calls give the same table, until Init is run again.
    if (!mTableParts) Init();
    return mTableParts;
}

LuaPart::Item LuaPart::GetpartItem(const std::string &aPartName) const
{
    // A null item counts as one with an empty name, so it can be passed over without being read.
    // Of items with the same name, the first is found here, while in the table the last one
    // replaces the others.
    const auto item =
        std::ranges::find(luaParts, aPartName, [](const Item &aItem) { return aItem ? aItem->PartName : ""; });
    if (item != luaParts.end()) return *item;
    Console::Warn("控件未找到，请确认控件是否在 LuaPart 的名单中 :" + aPartName);
    return nullptr;
}

std::vector<LuaPart::Item> LuaPart::OwnItems() const
{
    // Climbs from the widget towards the root. The object itself counts as below.
    const auto isBelow = [this](const Engine::Transform *aPlace)
    {
        while (aPlace && aPlace != &Transform()) aPlace = aPlace->Parent();
        return aPlace != nullptr;
    };
    std::vector<Item> items;
    std::vector<const LuaPart *> parts{this}; // each once: they may name each other
    // Goes by index because the list grows in the loop: push_back may move the elements, which
    // would break an iterator.
    for (size_t i = 0; i < parts.size(); ++i)
    {
        if (!parts[i]->isInit) continue;
        for (const Item &item : parts[i]->luaParts)
        {
            Component *widget = item ? item->Widget() : nullptr;
            // Leaves out items that stand for an object, as they have no widget, and widgets that
            // hang elsewhere in the scene.
            if (!widget || !isBelow(&widget->Transform())) continue;
            items.push_back(item);
            if (const auto *holder = InterfaceOf<IPartHolder>(*widget))
                for (const LuaPart *part : holder->Parts())
                    if (std::ranges::find(parts, part) == parts.end()) parts.push_back(part);
        }
    }
    return items;
}

void LuaPart::ShowEntry(int64_t aEntry)
{
    // With entry 3 shown, 3 again changes nothing, but 4 ends the use of the row. Entry 0 counts
    // like the others, since the optional is tested for having a value.
    if (mEntry && mEntry != aEntry) EndUse(Owner()); // before its first entry, only what the template says runs there
    mEntry = aEntry;
}

void LuaPart::PutAway(SceneObject &aRow)
{
    EventSystem::PutAway(aRow);
    // A row that has shown no entry yet has nothing of its own to end.
    if (const auto *part = aRow.Get<LuaPart>(); part && part->mEntry) EndUse(aRow);
}

void LuaPart::ClearItems()
{
    // The copied pointers keep the items alive if a callback changes luaParts. Listeners go from
    // all items in the first loop, before the second switches anything off; in a single loop,
    // switching one toggle off could still reach the listeners of a later item.
    const std::vector<Item> items = OwnItems();
    for (const Item &item : items)
    {
        item->RemoveListeners();
        // Whoever fills a row closes its tabs anew. Those of a panel stay closed.
        if (auto *tabs = mEntry ? dynamic_cast<QuillToggleGroup *>(item->Widget()) : nullptr) tabs->RemoveAllUnActive();
    }
    for (const Item &item : items)
        Guard([this] { return CallName("ClearItems"); }, [&] { item->SwitchOff(); }); // its group may call a script
}

Component *LuaPartItem::Widget() const
{
    // ObjComponent may hold a scene object, so its type is checked before the cast.
    Object *widget = ObjComponent.Get();
    return widget && widget->Is(ClassOf<Component>()) ? static_cast<Component *>(widget) : nullptr;
}

void LuaPartItem::RemoveListeners()
{
    Component *widget = Widget();
    if (!widget) return;
    Engine::RemoveListeners(*widget);
    // A widget that keeps callbacks itself is asked to drop them. It may hold on to them for a
    // while, as AnimationCustomEvt does during an animation.
    if (auto *reused = InterfaceOf<IReused>(*widget)) reused->ForgetListeners();
}

void LuaPartItem::SwitchOff()
{
    // Goes by the object and the type, not by ObjComponent, so it also works for an item that Init
    // hasn't resolved.
    if (!ObjPart) return;
    if (auto *toggle = PartType == "Toggle" ? ObjPart->Get<Toggle>() : nullptr) toggle->SetOn(false);
    if (auto *toggle = PartType == "QuillToggle" ? ObjPart->Get<QuillToggle>() : nullptr; toggle && toggle->isOn())
        toggle->SetIsOn(false); // for a closed tab, that would tell the player why it is closed
}
}
