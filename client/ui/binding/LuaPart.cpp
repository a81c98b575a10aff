#include "client/ui/binding/LuaPart.h"

#include "client/lua/LuaGlobalState.h"
#include "client/ui/binding/BhPartable.h"
#include "client/ui/tween/UITweener.h"
#include "client/ui/widgets/QuillButton.h"
#include "client/ui/widgets/QuillToggle.h"
#include "client/ui/widgets/UIButtonExtension.h"
#include "engine/core/Describe.h"
#include "engine/ui/Button.h"
#include "engine/ui/Dropdown.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Slider.h"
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
            aTell(field + "PartType", item->ObjPart->Name() + " has no \"" + item->PartType + "\", only SceneNode" +
                                          BhPartable::GetTypeNames(*item->ObjPart));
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

void LuaPart::ClearItems()
{
    if (!isInit) return;
    for (const Item &item : std::vector(luaParts))
        if (item) item->Clear();
}

namespace
{
/// Does it to the widget, if that is of the class.
template <class T, class F>
void With(const Ref<Object> &aWidget, F &&aAct)
{
    if (auto *widget = dynamic_cast<T *>(aWidget.Get())) aAct(*widget);
}
}

void LuaPartItem::RemoveListeners()
{
    const auto is = [this](std::string_view aType) { return PartType == aType; };
    if (is("Button")) With<Button>(ObjComponent, [](Button &aButton) { aButton.OnClick.Clear(); });
    else if (is("InputField")) With<InputField>(ObjComponent, [](InputField &aField) { aField.OnChanged.Clear(); });
    else if (is("Dropdown")) With<Dropdown>(ObjComponent, [](Dropdown &aDropdown) { aDropdown.OnChanged.Clear(); });
    else if (is("Toggle")) With<Toggle>(ObjComponent, [](Toggle &aToggle) { aToggle.OnChanged.Clear(); });
    else if (is("Slider")) With<Slider>(ObjComponent, [](Slider &aSlider) { aSlider.OnChanged.Clear(); });
    else if (is("QuillButton"))
        With<QuillButton>(ObjComponent, [](QuillButton &aButton) { aButton.RemoveAllListner(); });
    else if (is("QuillToggle"))
        With<QuillToggle>(ObjComponent, [](QuillToggle &aToggle) { aToggle.onValueChanged.Clear(); });
    else if (is("UIButtonExtension"))
        With<UIButtonExtension>(ObjComponent,
                                [](UIButtonExtension &aButton)
                                {
                                    for (auto *event : {&aButton.mClickEvt, &aButton.mLongDownEvt, &aButton.mDownEvt,
                                                        &aButton.mUpEvt, &aButton.mEnterEvt, &aButton.mExitEvt})
                                        event->Clear();
                                });
    else if (is("TweenAlpha") || is("TweenScale") || is("TweenPosition") || is("TweenRotation"))
        With<UITweener>(ObjComponent, [](UITweener &aTween) { aTween.onFinished.clear(); });
}

void LuaPartItem::SwitchOff()
{
    if (!ObjPart) return;
    if (PartType == "Toggle") With<Toggle>(ObjPart->Get<Toggle>(), [](Toggle &aToggle) { aToggle.SetOn(false); });
    if (PartType == "QuillToggle")
        With<QuillToggle>(ObjPart->Get<QuillToggle>(), [](QuillToggle &aToggle) { aToggle.SetIsOn(false); });
}

void LuaPartItem::Clear()
{
    RemoveListeners();
    SwitchOff();
}
}
