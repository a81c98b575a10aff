/*
 * Checks which name the events of an effect carry: that of the screen it lies on, or of the page.
 * UILayerEffect gets a stub screen and names the effects below its root when it awakes; for items
 * that a list makes later it leaves a delegate there. The helper `play` loads an effect and
 * returns the name from its event.
 */
#include "client/ui/effects/UILayerEffect.h"

#include "EffectPage.h"
#include "client/ui/effects/UIEffect.h"

using namespace Engine;
using namespace Quillmark::Framework::UI;

namespace
{
struct Screen : ILayer
{
    std::string LuaPath() const override { return "UI/Bag.lua"; }
    std::string AssetPath() const override { return "UI/Bag"; }
    LuaTable LuaLayer() const override { return {}; }
    void LoadAsset(const std::string &, const Quillmark::Framework::LuaIntegration::ActionObject &) override {}
    Engine::Transform *Root() const override { return &Top->Transform(); }

    Ref<SceneObject> Top = SceneObject::Make("Bag");
};

class LayerEffects : public EffectPage
{
};
}

TEST_F(LayerEffects, AreNamedAfterTheirScreenAlsoInLaterItems)
{
    // The text of an event begins with the name, so what comes before the first comma is enough.
    Run("function onEvent(_, text) hear(text:match('^[^,]*')) end bay = page.Owner");
    const auto play = [](SceneObject &aObject)
    {
        Lua().Globals().Set("effect", aObject.GetOrAdd<UIEffect>());
        Run("effect:PlayWithPath('Effect/UI/glow.objtpl')");
        Until("effect.mEffObject");
        return Heard();
    };
    Screen screen;
    SceneObject *hidden = SceneObject::Make("Hidden", screen.Root()), *item = SceneObject::Make("Item", screen.Root());
    hidden->Add<UIEffect>();
    hidden->SetActive(false);
    auto *list = SceneObject::Make("List", screen.Root())->Add<LayoutScrollRect>();
    {
        // The plugin is gone after this block, but the delegate it left on the list must still
        // work below.
        UILayerEffect plugin;
        plugin.PluginAwake(); // without a screen yet
        plugin.SetLayer(&screen);
        plugin.PluginAwake();
    }
    // The object was asleep when the plugin awoke, and its effect was named all the same.
    EXPECT_EQ(play(*hidden), "UI/Bag ");

    item->Add<UIEffect>();
    const auto row = std::make_shared<LayoutScrollRect::Item>();
    row->Trans = &item->MakeRect();
    // Added after the plugin awoke, so it has no name until the list reports its item.
    EXPECT_EQ(play(*item), " ");
    list->mCreateNewItemDelegate(list, row, 0);
    EXPECT_EQ(play(*item), "UI/Bag ");
    DestroyNow(screen.Top);

    // On a page, without a plugin, the name is the path of the page's asset.
    SceneObject *onPage = SceneObject::Make("Lamp", &Lua().Globals().Get<SceneObject *>("bay")->Transform());
    EXPECT_EQ(play(*onPage), "assets/gameresources/ui/objtpls/bay.objtpl ");
}
