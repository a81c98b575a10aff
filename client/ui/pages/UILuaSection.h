#pragma once

#include "client/ui/pages/LuaScreen.h"
#include "client/ui/pages/UISectionBase.h"

namespace Quillmark::UI
{
/// A section whose behaviour is a script's: an object with the functions Init(self, section, pageId), DoShow(self),
/// DoHide(self), DoClose(self) and DoDestroy(self), as far as it has them.
class UILuaSection : public UISectionBase, public LuaScreen
{
public:
    UILuaSection() : LuaScreen("LuaSection") {}

protected:
    void OnInit() override;
    void OnShow(const Param &aParam) override;
    void OnHide() override;
    void OnClose() override;
    void DoDestroy() override;
    Pool::UIBase &Screen() const override { return const_cast<UILuaSection &>(*this); }
};
}
