/*
 * Opens a page with a few small effects for the tests of effects, and offers ways to let time
 * pass, wait for a Lua condition and read the middle pixel. The constructor counts effects and
 * held assets before the page opens; the destructor shuts the pages down and expects the same
 * counts again.
 */
#include "EffectPage.h"

#include "client/assets/instances/AssetManager.h"
#include "client/ui/effects/UIEffect.h"
#include "engine/scene/Frame.h"

using namespace Engine;
using Quillmark::Framework::UI::UIEffect;
using ResourceManager::AssetManager;

static std::string Effect(const std::string &aHandle)
{
    // aHandle is the text of a further component and brings its own trailing comma; empty text
    // leaves the particle system alone in the list.
    return R"({ "name": "Top", "components": [)" + aHandle + R"({ "type": "Engine.ParticleSystem", "Rate": 0,
        "Lifetime": 100, "StartSpeed": 0, "StartSize": 300, "Bursts": [{ "Count": 1 }],
        "ColorOverLife": [[0, "#ffffff"]],
        "Shape": { "Kind": "POINT" } }],
        "children": [{ "name": "Part" }] })";
}

EffectPage::EffectPage(const Content &aMore)
{
    // Left without its closing brace, so that each effect can add fields such as TimeLength before
    // closing it.
    const std::string type = R"({ "type": "Quillmark.Public.EffectExtendedPublic")";
    Content content{{"Bay", R"({ "rect": { "AnchorMin": [0, 0], "AnchorMax": [1, 1], "SizeDelta": [0, 0] },
                "components": [{ "type": "Quillmark.UI.UILuaPage" }] })"},
                    {"Effect/UI/glow.objtpl", Effect(type + R"(, "TimeLength": 2 },)")},
                    {"Effect/UI/haze.objtpl", Effect(type + "},")},
                    {"Effect/UI/coin.objtpl", R"({ "rect": { "SizeDelta": [300, 300] }, "components": [)" + type +
                                                  R"(}, { "type": "Engine.Image" }] })"},
                    {"Effect/UI/flag.objtpl", Effect("")}};
    content.insert(aMore.begin(), aMore.end());
    Begin(content, R"lua(
            UI = Quillmark.Framework.UI
            classes.Bay = { Init = function(self, own) page = own end }
            function place(type) return Engine.SceneObject("Place", page.Transform):Add(type or UI.UIEffect) end
            function tell(isDone) hear(isDone) end
          )lua");
    Enter(*this);
    // Counted before Open, so that whatever the page and its effects take has to be given back by
    // the end.
    mEffectsBefore = Effects();
    mHeldBefore = Held();
    Open(1);
    Run(2);
}

EffectPage::~EffectPage()
{
    Pages().Shutdown();
    Run(2);
    EXPECT_EQ(Effects(), mEffectsBefore) << "no effect is left over";
    EXPECT_TRUE(RunUntil([this] { return Held() == mHeldBefore; })) << "something wasn't given back";
    Leave(*this);
}

void EffectPage::DispatchToLuaString(const std::string &aEvent, const std::string &aText)
{
    using Handler = Quillmark::Framework::LuaIntegration::ActionString2;
    Lua().Globals().Get<Handler>("onEvent")(aEvent, aText);
}

void EffectPage::Until(const std::string &aCondition)
{
    const auto isTrue = [&]
    {
        // "and true or false" turns nil or an object into a plain bool. The condition runs again
        // on each try, so it should change nothing.
        Lua().Run("isTrue = (" + aCondition + ") and true or false", "test");
        return Lua().Globals().Get<bool>("isTrue");
    };
    EXPECT_TRUE(RunUntil(isTrue)) << aCondition;
}

void EffectPage::Pass(double aSeconds)
{
    // Rounded, since 0.05 has no exact binary form and cutting off could lose a frame: 0.5 seconds
    // are 10 frames, 7.5 are 150.
    for (int64_t frames = std::lround(aSeconds / 0.05); frames > 0; --frames) Frame::Run(0.05);
}

Pixel EffectPage::Look()
{
    // Draws the current state first, which also moves the game on by 0.01 seconds.
    Frame::Run(0.01);
    return mSurface->Read().At(54, 36);
}

size_t EffectPage::Effects() { return AssetManager::instance()->instanceAssetRef.size(); }
