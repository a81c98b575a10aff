#include "client/ui/binding/LuaPart.h"

#include "client/lua/LuaGlobalState.h"
#include "client/ui/binding/BhPartable.h"
#include "client/ui/widgets/QuillToggle.h"
#include "engine/core/Describe.h"
#include "engine/ui/Toggle.h"

#include <algorithm>
#include <functional>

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
Object *WidgetOf(const LuaPartItem &aItem)
{
    if (aItem.PartType == "SceneNode") return aItem.ObjPart.Get();
    return BhPartable::GetObjByTypeName(*aItem.ObjPart, aItem.PartType);
}
}

void LuaPart::OnCreate()
{
    if (LuaGlobalState::Instance().LuaEnv()) Init();
}

void LuaPart::Init()
{
    isInit = true;
    mTableParts = LuaGlobalState::NewTable(luaParts.size() + 1);
    mTableParts.Set("sceneNode", &Owner());
    for (const Item &item : luaParts)
    {
        if (!item) continue;
        if (!item->ObjComponent)
        {
            if (!item->ObjPart)
            {
                Console::Error("error null " + item->PartName);
                continue;
            }
            item->ObjComponent = WidgetOf(*item);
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
            std::string fault = item->ObjPart->Name() + " has no \"" + item->PartType + "\", only SceneNode";
            for (const Component *widget : item->ObjPart->Components())
                fault.append(", ") += widget->Type().ShortName();
            aTell(field + "PartType", fault);
        }
    }
}

LuaTable LuaPart::GetLuaTableParts()
{
    if (!mTableParts) Init();
    return mTableParts;
}

LuaPart::Item LuaPart::GetpartItem(const std::string &aPartName) const
{
    const auto item =
        std::ranges::find(luaParts, aPartName, [](const Item &aItem) { return aItem ? aItem->PartName : ""; });
    if (item != luaParts.end()) return *item;
    Console::Warn("控件未找到，请确认控件是否在 LuaPart 的名单中 :" + aPartName);
    return nullptr;
}

template <class F>
void LuaPart::EachItem(const F &aCall)
{
    if (!isInit || std::exchange(mIsClearing, true)) return;
    for (size_t i = 0; i < luaParts.size(); ++i) // which a toggle's listener may change
        if (const Item item = luaParts[i]) std::invoke(aCall, *item);
    mIsClearing = false;
}

void LuaPart::ShowEntry(int64_t aEntry, int32_t aUse)
{
    const std::pair entry{aEntry, aUse};
    mIsForAnother |= mEntry != entry;
    mEntry = entry;
}

void LuaPart::ClearItems()
{
    ForgetListeners();
    if (std::exchange(mIsForAnother, !mEntry)) OnReused();
}

void LuaPart::ForgetListeners()
{
    EachItem(
        [](LuaPartItem &aItem)
        {
            aItem.RemoveListeners();
            aItem.SwitchOff();
        });
}

void LuaPart::OnReused() { EachItem(&LuaPartItem::EndUse); }

void LuaPartItem::RemoveListeners()
{
    Object *widget = ObjComponent.Get();
    if (!widget) return;
    for (const Member *event : EventsOf(widget->Type())) EventOf(*widget, *event).Clear();
    if (auto *forgetful = dynamic_cast<Quillmark::IForgetful *>(widget)) forgetful->ForgetListeners();
}

void LuaPartItem::SwitchOff()
{
    if (!ObjPart) return;
    if (auto *toggle = PartType == "Toggle" ? ObjPart->Get<Toggle>() : nullptr) toggle->SetOn(false);
    if (auto *toggle = PartType == "QuillToggle" ? ObjPart->Get<QuillToggle>() : nullptr; toggle && toggle->isOn())
        toggle->SetIsOn(false); // a tab that is off already may call who refuses it
}

void LuaPartItem::EndUse()
{
    if (auto *widget = dynamic_cast<IReused *>(ObjComponent.Get())) widget->OnReused();
}
}
