#pragma once

#include "client/ui/pages/LuaScreen.h"
#include "client/ui/pages/UIPageBase.h"

namespace Quillmark::UI
{
/// A page whose behaviour is a script's: an object with the functions Init(self, page, widgets), DoShow(self, page,
/// widgets), DoHide(self), DoClose(self) and DoDestroy(self), as far as it has them.
class UILuaPage : public UIPageBase, public LuaScreen
{
public:
    UILuaPage() : LuaScreen("LuaPage") {}

    /// As `LuaScreen` does it. Canvases among the widgets keep their own order.
    Engine::LuaTable GetWidgets();
    /// Puts another one in a widget's place, and gives the new table; none if there is no such widget.
    Engine::LuaTable ChangeWidgets(const std::string &aKey, Engine::Object *aValue);

    /// Has no effect.
    void SetCurFadeInTimeScale(float) {}
    /// For scripts alone.
    Engine::Ref<Engine::Object> tempObj;

    // What is loaded for no page in particular: `OwnerlessAssets`.
    static void addAssetRef(const Reference &aReference);
    /// Gives all of that back, and what open pages hold. What is in sight stays.
    static void clearAssetRefs();
    /// With it, what was loaded for no page is given back.
    static Engine::Ref<UILuaPage> currentStackBottomPage;

protected:
    void OnInit(const Param &aParam) override;
    void OnShow(const Param &aParam) override;
    void OnHide() override;
    void OnClose() override;
    void DoDestroy() override;
    Pool::UIBase &Screen() const override { return const_cast<UILuaPage &>(*this); }
};
}
