#include "client/world/effects/EffectExtended.h"

#include "client/ui/ScriptDesk.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace
{
/// An effect of sparks on the canvas, whose parts it finds by itself. Scripts know it as `effect`.
class EffectExtendedTest : public ScriptDesk
{
protected:
    EffectExtendedTest()
    {
        mEffect = AddFor("effect", R"({ "name": "Sparks",
            "components": [{ "type": "Quillmark.Public.EffectExtendedPublic", "TimeLength": 2 },
                           { "type": "Engine.ParticleSystem", "Rate": 60, "Lifetime": 1 }] })",
                         "Quillmark.Public.EffectExtendedPublic");
    }

    Ref<SceneObject> mEffect;
};
}

TEST_F(EffectExtendedTest, EndsWhenItsTimeIsOver)
{
    Run("ends = 0; assert(effect:Play(function() ends = ends + 1 end, true))");
    Pass(1.9);
    Run("assert(ends == 0 and effect.IsAlive)");
    Pass(0.2);
    Run("assert(ends == 1)");
    EXPECT_FALSE(mEffect);
}

TEST_F(EffectExtendedTest, GoesOnAsFastAsBeforeItWasPaused)
{
    Run("effect:SetSpeed(3); effect:Pause(); effect:Hide(); effect:Show()");
    Run("assert(effect.Speed == 3 and effect.ListPS[1].Speed == 3)");
}
