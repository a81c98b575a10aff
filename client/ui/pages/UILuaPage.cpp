/*
 * Drives a page through a script's object: the steps of the page's life are passed to the script
 * by name, and afterwards, except on closing, to the page's plugins. The widget tables that the
 * script gets are built anew from keyList and valueList, which belong together by index. The
 * static functions look after assets loaded for no page, and give them back when the game ends or
 * the bottom page closes.
 */
#include "client/ui/pages/UILuaPage.h"

#include "client/core/IApp.h"
#include "client/core/Log.h"
#include "client/ui/pages/OwnerlessAssets.h"
#include "engine/core/Describe.h"
#include "engine/scene/GameEnd.h"

#include <algorithm>

using namespace Engine;
using Quillmark::Framework::UI::ILayerPlugin;

namespace Quillmark::UI
{
static const auto description =
    Describe<UILuaPage, UIPageBase>("Quillmark.UI.UILuaPage")
        .Members<&UILuaPage::keyList, &UILuaPage::valueList, &UILuaPage::tempObj, &UILuaPage::GetWidget,
                 &UILuaPage::GetPartWidget, &UILuaPage::ChangeWidgets, &UILuaPage::SetCurFadeInTimeScale,
                 &UILuaPage::addAssetRef, &UILuaPage::clearAssetRefs, &UILuaPage::currentStackBottomPage>()
        .Method<&UILuaPage::GetWidgets>("GetComponentsNeed");
static const bool registered = (GameEnd::On(EGameEnd::ASSETS, &UILuaPage::clearAssetRefs), true);

Ref<UILuaPage> UILuaPage::currentStackBottomPage;

LuaTable UILuaPage::GetWidgets()
{
    // try_emplace leaves a canvas that is already listed as it is, so doing this again at each
    // show does not overwrite its entry.
    for (const Ref<Object> &widget : valueList)
        if (widget && &widget->Type() == &ClassOf<Canvas>())
            cannotSortCanvas.try_emplace(static_cast<Canvas *>(widget.Get()));
    return GetComponentsNeed();
}

LuaTable UILuaPage::ChangeWidgets(const std::string &aKey, Object *aValue)
{
    const size_t index = size_t(std::ranges::find(keyList, aKey) - keyList.begin());
    if (index == keyList.size()) return {};
    // valueList may be shorter than keyList. For a key at index 3 and two values it grows to four,
    // with index 2 left empty.
    valueList.resize(std::max(valueList.size(), index + 1));
    valueList[index] = aValue;
    return GetWidgets();
}

void UILuaPage::OnInit(const Param &)
{
    // Without its script the page neither gets Init nor wakes its plugins.
    if (!MakeLuaObject(ScriptPath))
        return Framework::Log::Fatal("ui page script load error, script path:" + ScriptPath);
    Tell("Init", Ref(this), GetWidgets());
    WakePlugins();
}

void UILuaPage::OnShow(const Param &)
{
    if (GetLuaTable()) Tell("DoShow", Ref(this), GetWidgets());
    TellPlugins(&ILayerPlugin::PluginEnter);
}

void UILuaPage::OnHide()
{
    Tell("DoHide");
    TellPlugins(&ILayerPlugin::PluginHide);
}

void UILuaPage::OnClose()
{
    Tell("DoClose");
    UIPageBase::OnClose();
    // Other pages close without this, as what they leave may still be needed by the pages above
    // the bottom one.
    if (currentStackBottomPage != Ref(this)) return;
    OwnerlessAssets::GiveBackOld();
    IApp::Current().ReleaseMemory(true);
}

void UILuaPage::DoDestroy()
{
    Tell("DoDestroy");
    TellPlugins(&ILayerPlugin::PluginDestroy);
    Release();
}

void UILuaPage::addAssetRef(const Reference &aReference) { OwnerlessAssets::Add(aReference); }

void UILuaPage::clearAssetRefs()
{
    // The list is emptied before the walk, so changes to it meanwhile cannot disturb the loop.
    for (const Ref<UIBase> &one : std::exchange(uiBaseList, {}))
        if (one) one->baseClearAssetRefs();
    OwnerlessAssets::GiveBackAll();
    // Clearing the bottom page here means that a second call in a row releases no memory again.
    if (std::exchange(currentStackBottomPage, nullptr)) IApp::Current().ReleaseMemory(true);
}
}
