/*
 * Passes a section's life on to its script's object and then to its plugins, much as UILuaPage
 * does for pages, but a script that fails to load is not reported here and the plugins wake all
 * the same.
 */
#include "client/ui/pages/UILuaSection.h"

#include "engine/core/Describe.h"

using Quillmark::Framework::UI::ILayerPlugin;

namespace Quillmark::UI
{
static const auto description =
    Engine::Describe<UILuaSection, UISectionBase>("Quillmark.UI.UILuaSection")
        .Members<&UILuaSection::keyList, &UILuaSection::valueList, &UILuaSection::GetComponentsNeed,
                 &UILuaSection::GetWidget, &UILuaSection::GetPartWidget, &UILuaSection::GetLuaTable>();

void UILuaSection::OnInit()
{
    if (MakeLuaObject(ScriptPath)) Tell("Init", Engine::Ref(this), BelongPageId());
    WakePlugins();
}

void UILuaSection::OnShow(const Param &)
{
    Tell("DoShow");
    TellPlugins(&ILayerPlugin::PluginEnter);
}

void UILuaSection::OnHide()
{
    Tell("DoHide");
    TellPlugins(&ILayerPlugin::PluginHide);
}

void UILuaSection::OnClose()
{
    // The base closes first, so DoClose reaches the script after that. In UILuaPage::OnClose it is
    // the other way round.
    UISectionBase::OnClose();
    Tell("DoClose");
}

void UILuaSection::DoDestroy()
{
    Tell("DoDestroy");
    TellPlugins(&ILayerPlugin::PluginDestroy);
    Release();
}
}
