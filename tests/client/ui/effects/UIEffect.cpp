#include "EffectPage.h"

#include "support/Console.h"

namespace
{
class UIEffects : public EffectPage
{
};
}

TEST_F(UIEffects, PlayOnThePageUntilTheirTimeIsOver)
{
    Run("glow = place(); glow.mDefaultAssetPath = 'Effect/UI/glow.objtpl'; glow:Initialize('Bag')");
    Run("function onEvent(name, text) hear(name, (text:gsub(glow.Owner.InstanceId, 'ID'))) end");
    EXPECT_FALSE(Shines());
    Run("glow:Play(-1, tell)");
    Load();
    EXPECT_EQ(Heard(), "GlobalEvent.UIEffectUpdate Bag,Effect/UI/glow.objtpl,ID,0 ");
    Run("local o = glow.mEffObject; local ps = o:Get(Engine.ParticleSystem); local t=o.Transform; print('DBG', "
        "ps.Count, ps:IsAlive(), ps.Visible, t.LocalPosition.x, t.LocalScale.x, t.Position.x, t.Position.y, "
        "o:Get(UI.UIParticleRender), o:Get(UI.UIParticleRender).IsActive, page.Transform.Position.x, "
        "ps.Owner.IsActiveInScene)");
    EXPECT_TRUE(Shines());
    Run("local o = glow.mEffObject; local ps = o:Get(Engine.ParticleSystem); print('DBG', ps.Count)");
    Pass(1.8);
    EXPECT_EQ(Heard(), "");
    Pass(0.3);
    EXPECT_EQ(Heard(), "GlobalEvent.UIEffectUpdate Bag,ID,1 true ");
    EXPECT_FALSE(Shines());

    Run("effect = glow.mEffObject; glow:Play(-1, tell); assert(glow.mEffObject == effect and effect.Active)");
    EXPECT_TRUE(Shines()) << "it was loaded already";
}
