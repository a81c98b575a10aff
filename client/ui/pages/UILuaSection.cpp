#include "client/ui/pages/UILuaSection.h"

#include "engine/core/Describe.h"

namespace Quillmark::UI
{
static const auto description =
    Engine::Describe<UILuaSection, UISectionBase>("Quillmark.UI.UILuaSection")
        .Members<&UILuaSection::keyList, &UILuaSection::valueList, &UILuaSection::GetComponentsNeed,
                 &UILuaSection::GetWidget, &UILuaSection::GetPartWidget, &UILuaSection::GetLuaTable>();

void UILuaSection::OnInit()
{
    if (MakeLuaObject(ScriptPath)) Tell("Init", Engine::Ref(this), BelongPageId());
}

void UILuaSection::OnClose()
{
    UISectionBase::OnClose();
    Tell("DoClose");
}

void UILuaSection::DoDestroy()
{
    Tell("DoDestroy");
    Release();
}
}
