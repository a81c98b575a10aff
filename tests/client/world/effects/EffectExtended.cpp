/*
 * Tests an effect controller that plays, pauses, hides, scales, fades and sorts the particles,
 * animations, trails and renderers belonging to it. Objects are put together from JSON, driven by
 * Lua scripts and judged after a stretch of simulated time, by pictures, speeds, callback counts
 * or logged lines. Tables of scripts run either on a new effect each, or, where speed on copies
 * and drawing order are tested, on one effect whose state carries over from row to row. Effects
 * are destroyed at the end of a round so that the next picture does not show them.
 */
#include "client/world/effects/EffectExtended.h"

#include "Field.h"
#include "engine/render/MeshRenderer.h"
#include "engine/scene/Scene.h"
#include "tests/support/Console.h"

#include <gtest/gtest.h>

using namespace Engine;
using Quillmark::Framework::SceneEx::EffectExtended;

namespace
{
/// Scripts know the effect at hand as `effect`.
class EffectExtendedTest : public Field
{
protected:
    // aFields goes inside the braces of the controller and so has to begin with a comma, while
    // aComponents follows as further entries of the list. The name Sparks turns up in a logged
    // line that is tested below.
    SceneObject *Begin(const std::string &aComponents, const std::string &aFields = "")
    {
        return Put("effect",
                   R"({ "name": "Sparks", "components": [{ "type": "Quillmark.Public.EffectExtendedPublic")" + aFields +
                       "}, " + aComponents + "] }",
                   "Quillmark.Public.EffectExtendedPublic");
    }
    /// One square of that size, which stays for long.
    static std::string Square(const std::string &aFields = "")
    {
        // A single burst of one particle, in a box of no size and without speed, gives a square of
        // 2 units at the origin that outlasts any test here.
        return R"({ "type": "Engine.ParticleSystem", "Rate": 0, "Loops": false, "Bursts": [{ "Count": 1 }],
                    "StartSpeed": 0, "StartSize": 2, "Lifetime": 1000, "ColorOverLife": [],
                    "Shape": { "Kind": "BOX", "Size": [0, 0, 0] })" +
               aFields + "}";
    }
};
}

// Checks when an effect ends, whether its object goes with it, and how many callbacks come.
TEST_F(EffectExtendedTest, EndsWhenItsTimeIsOver)
{
    // What a script leaves behind: whether the object is there after 1 second and after about 3,
    // and how often it was called back.
    struct Case
    {
        const char *Script;
        bool StaysAt1, StaysAt3;
        int Ends; // callbacks
    };
    // The `true` given to Play destroys the object at the end. A length of 0 or NaN makes Play
    // refuse, with no callback and nothing destroyed. Hide drops the callbacks of plays under way,
    // yet a play begun after it, even from within a callback, counts again.
    for (const Case &each : std::initializer_list<Case>{
             {"assert(effect:Play(count, true))", true, false, 1},
             {"assert(effect:Play(count))", true, true, 1},
             {"assert(effect:Play())", true, true, 0},
             {"effect:Play(count); effect:Play(count)", true, true, 2},
             {"effect:Play(count, true); effect:Play(count, true); effect:Hide()", true, true, 0},
             {"effect.TimeLength = 0; assert(not effect:Play(count, true))", true, true, 0},
             {"effect.TimeLength = 0 / 0; assert(not effect:Play(count, true))", true, true, 0},
             {"effect:Play(function() count(); effect.Owner:Destroy() end, true)", true, false, 1},
             {"effect:Play(function() count(); effect:Hide(); effect:Play(count) end)", true, true, 2},
             {"effect:Play(count); effect.Owner:Destroy()", false, false, 0},
         })
    {
        // The length is 1.5, so nothing has ended at the first look after 1 second. A play begun
        // by a callback at 1.5 ends at 3, just within the 3.1 that pass in all.
        const Ref<SceneObject> effect = Begin(Square(), R"(, "TimeLength": 1.5)");
        Run("ends = 0; count = function() ends = ends + 1 end");
        Run(each.Script);
        Pass(1);
        EXPECT_EQ(bool(effect), each.StaysAt1) << each.Script;
        Run("assert(ends == 0)");
        Pass(2.1);
        EXPECT_EQ(bool(effect), each.StaysAt3) << each.Script;
        EXPECT_EQ(Lua().Globals().Get<int>("ends"), each.Ends) << each.Script;
        // The object may be gone by now, depending on the case.
        DestroyNow(effect);
    }
    const Ref<SceneObject> effect = Begin(Square(), R"(, "TimeLength": 1)");
    Run("effect:Play(function() error('no more sparks') end, true)");
    // Expected from here on, as the callback fails during the time that passes next and not when
    // Play is called.
    const ExpectedLine line("no more sparks");
    Pass(1.1);
    EXPECT_FALSE(effect) << "an error leaves nothing over";
}

// Speed, pause and hiding may come in any order, and the last speed told has to win for particles,
// Animation and Animator alike.
TEST_F(EffectExtendedTest, GoesAsFastAsItWasLastTold)
{
    auto *controller = New<AnimatorController>();
    // The clip climbs 100 units in 100 seconds, so the height gained in one second is the speed
    // itself.
    controller->States = {{.Name = "rise", .Clip = AddClip("rise", {{0, {}}, {100, {0, 100, 0}}})}};
    Keep(controller);
    mNamed["way"] = controller;
    // Pausing twice must not take 0 for the speed to come back to, so Resume still gives 3. Show
    // after Hide runs again even if it was paused before, and a speed told while hidden holds once
    // it is shown.
    for (const auto &[script, speed] : std::initializer_list<std::pair<const char *, float>>{
             {"", 1},
             {"effect:SetSpeed(3)", 3},
             {"effect:SetSpeed(3); effect:Pause(); effect:Pause()", 0},
             {"effect:SetSpeed(3); effect:Pause(); effect:Pause(); effect:Resume(); effect:Resume()", 3},
             {"effect:SetSpeed(3); effect:Pause(); effect:Hide(); effect:Show()", 3},
             {"effect:SetSpeed(3); effect:Pause(); effect:Hide(); effect:SetSpeed(2); effect:Show()", 2},
             {"effect:Hide(); effect:SetSpeed(2); effect:Show()", 2},
             {"effect:Hide(); effect:SetSpeed(2); effect:SetSpeed(1); effect:Show()", 1},
             {"effect:Hide(); effect:Pause(); effect:Show(); effect:Resume()", 1},
             {"effect:Hide(); effect:Pause(); effect:Resume(); effect:Show()", 1},
         })
    {
        // The three children climb by different means but at the same rate of 1 per second, which
        // lets one number stand for them.
        SceneObject *effect =
            Put("effect",
                R"({ "components": [{ "type": "Quillmark.Framework.SceneEx.EffectExtended" }], "children": [
            { "components": [)" +
                    Square(R"(, "Velocity": [0, 1, 0])") + R"(] },
            { "components": [{ "type": "Engine.Animation", "Clips": ["rise"] }] },
            { "components": [{ "type": "Engine.Animator", "Controller": "way" }] }] })",
                "Quillmark.Framework.SceneEx.EffectExtended");
        Run(script);
        Pass(0.1); // all have begun
        const auto height = [&](int32_t aPart)
        {
            // The animated children move their own transforms. The particle system stays where it
            // is, so its particle is baked into a mesh and the middle of that is taken.
            if (aPart > 0) return effect->Transform().Child(aPart)->Position().y;
            auto *mesh = New<Mesh>("particles");
            Keep(mesh);
            effect->GetBelow<ParticleSystem>()->Bake(mesh, nullptr, false);
            return mesh->Bounds().Center.y;
        };
        // Each part is measured against its own start, since they need not have begun at the same
        // height.
        const std::array before{height(0), height(1), height(2)};
        Pass(1);
        for (int32_t part = 0; part < 3; ++part)
            EXPECT_NEAR(height(part) - before[size_t(part)], speed, 0.03f) << script << part;
        DestroyNow(effect);
    }
}

// Copies must run at the speed that was told and not at the 0 of a pause.
TEST_F(EffectExtendedTest, TakesItsSpeedToCopiesAndToWhatComesLater)
{
    SceneObject *effect = Begin(Square());
    // One effect goes through these in order. The last row still expects 3, although the copy
    // before it was set to 1.
    for (const auto &[script, speed] : std::initializer_list<std::pair<const char *, float>>{
             {"", 1}, {"effect:Pause()", 1}, {"effect:Resume(); effect:SetSpeed(3)", 3}, {"effect:Pause()", 3}})
    {
        Run(script);
        SceneObject *copy = SceneObject::Copy(*effect);
        // Gives the copy time to take its speed over before it is read.
        Pass(0.1);
        EXPECT_EQ(copy->Get<ParticleSystem>()->Speed, speed) << script;
        Lua().Globals().Set("copy", copy->Get<EffectExtended>());
        Run("copy:SetSpeed(1)");
        EXPECT_EQ(copy->Get<ParticleSystem>()->Speed, 1) << script;
        DestroyNow(copy);
    }
    // Added when the effect has long begun and is paused; the next speed told has to find it.
    auto *later = SceneObject::Make("Later", &effect->Transform())->Add<ParticleSystem>();
    Run("effect:Resume(); effect:SetSpeed(2)");
    EXPECT_EQ(later->Speed, 2);
}

// Fades particles, trails, sprites and meshes, with and without materials of their own, and
// compares the light that is left with the light before.
TEST_F(EffectExtendedTest, FadesWhateverItIsMadeOf)
{
    auto *wall = New<Mesh>("wall");
    wall->SetPoints({{-1, -1, 0}, {-1, 1, 0}, {1, 1, 0}, {1, -1, 0}});
    wall->SetTriangles({0, 1, 2}, 0);
    wall->SetTriangles({2, 3, 0}, 1);
    Keep(wall);
    Material *glow = MaterialOf("#pragma blend add");
    // This one reads _Transparency itself and darkens its output by it, unlike the other.
    Material *own = MaterialOf("#pragma property float _Transparency\n#pragma fragment\n"
                               "void main() { result = texture(_MainTex, uv) * (1.0 - _Transparency); }");
    // Marks them as assets that others use as well, so a fade may not write to them; the end of
    // the test checks that.
    for (Material *asset : {glow, own}) asset->SetShared(true);
    mNamed.insert({{"wall", wall}, {"glow", glow}, {"own", own}});
    const std::string trails = R"(, "Velocity": [1, 0, 0], "Trails": { "Enabled": true, "Time": 5 })";
    for (const std::string &part : {
             Square(),
             Square(R"(, "Material": "glow")"),
             Square(R"(, "Material": "own", "Sprites": ["white"])"),
             Square(trails),
             std::string(R"({ "type": "Engine.SpriteRenderer", "Sprite": "white" })"),
             std::string(R"({ "type": "Engine.MeshRenderer", "Mesh": "wall" })"),
             std::string(R"({ "type": "Engine.MeshRenderer", "Mesh": "wall", "Material": "glow",
                             "MoreMaterials": ["own"] })"),
             std::string(R"({ "type": "Engine.TrailRenderer", "Time": 1000, "Width": 1 })"),
         })
    {
        SceneObject *effect = Begin(part);
        auto *drawable = effect->Get<Drawable>();
        // Moves in three steps with time between them, for a trail needs a way to show itself.
        for (const float x : {0.0f, 1.0f, 2.0f})
        {
            effect->Transform().SetPosition({x, 0, 0});
            Pass(0.4);
        }
        // Remembered before any fade, to see whether the material is exchanged without need.
        const Material *shared = drawable->Material();
        const float light = Light(Look());
        EXPECT_GT(light, 20) << part;
        // 0, a negative value and NaN all mean no fading.
        Run("effect.Transparency = 0; effect.Transparency = -3; effect.Transparency = 0 / 0");
        EXPECT_EQ(drawable->Material(), shared) << "nothing of its own, for others fade not";
        // What is left is one less the transparency: 0.75 leaves a quarter, 9 counts as 1 and
        // leaves nothing, and 0 brings back the full light.
        for (const auto &[transparency, left] :
             std::initializer_list<std::pair<const char *, float>>{{"0.5", 0.5f}, {"0.75", 0.25f}, {"9", 0}, {"0", 1}})
        {
            Run(std::string("effect.Transparency = ") + transparency);
            // Where a trail lies over its particle, two halves leave more than one.
            EXPECT_NEAR(Light(Look()) / light, left, 0.07f) << part << transparency;
        }
        // The original goes on to 1 after it was copied at 0.5, which needs two materials.
        Run("effect.Transparency = 0.5; copy = Engine.SceneObject.Copy(effect.Owner); effect.Transparency = 1");
        auto *copy = Lua().Globals().Get<SceneObject *>("copy");
        EXPECT_NE(copy->Get<Drawable>()->Material(), drawable->Material()) << part;
        DestroyNow(copy);
        DestroyNow(effect);
    }
    for (Material *asset : {glow, own})
    {
        // A fade writes _Transparency into a material, so an entry here would mean it went to the
        // shared one.
        EXPECT_TRUE(asset->Floats.Entries().empty()) << "others have it too";
        asset->SetShared(false);
    }
}

// An effect scaled by 4 and seen by a view 4 times as high must look like the unscaled one,
// whichever scaling and space its particles use.
TEST_F(EffectExtendedTest, GrowsAsAWhole)
{
    // The fixed seed makes the swarm the same in each run. The closing brace is missing on
    // purpose, as further fields are put in before it.
    const std::string swarm = R"({ "type": "Engine.ParticleSystem", "Seed": 7, "Rate": 60, "Lifetime": 2,
        "StartSpeed": [0.5, 1.5], "StartSize": [0.1, 0.2], "Gravity": 0.7, "Velocity": [0.4, 0, 0],
        "Force": [-0.3, 0.2, 0], "Limit": { "Speed": 1, "Damping": 3 }, "Sprites": ["white"],
        "SizeBySpeed": { "Value": [[0, 2], [1, 0.5]], "Speeds": { "From": 0, "To": 1 } })";
    // The script runs before any time passes, so the swarm grows up at its final scale.
    const auto drawn = [&](const std::string &aFields, const std::string &aScript, float aView)
    {
        SceneObject *effect = Begin(swarm + aFields + "}");
        mCamera->Height = aView;
        Run(aScript);
        Pass(1.5);
        const Picture picture = Look();
        DestroyNow(effect);
        return picture;
    };
    const Picture small = drawn("", "", 5);
    EXPECT_GT(Light(small), 1000);
    // Two scalings in two spaces with three scripts make 12 pictures. The longer scripts pass
    // through 2 and 0, or 9, first, so a scale must replace the one before instead of multiplying
    // it.
    for (const char *fields :
         {R"(, "Scaling": "ALL", "Space": "LOCAL")", R"(, "Scaling": "ALL", "Space": "WORLD")",
          R"(, "Scaling": "SHAPE", "Space": "LOCAL")", R"(, "Scaling": "SHAPE", "Space": "WORLD")"})
        for (const char *script : {"effect:SetScale(4)", "effect:SetScale(2); effect:SetScale(0); effect:SetScale(4)",
                                   "effect:SetScale3(Engine.Vector3(9, 9, 9)); effect:SetScale(4)"})
        {
            // From as much further away, all looks as it did.
            const Picture large = drawn(fields, script, 20);
            // Counts differing pixels instead of asking for none, since rounding at another scale
            // may move an edge.
            size_t others = 0;
            for (size_t i = 0; i < large.Pixels().size(); ++i) others += large.Pixels()[i] != small.Pixels()[i];
            EXPECT_LT(others, 100) << fields << script;
        }
}

// Parts of an effect carry a grade and show if it is not above that of the session. The empty last
// entry names no object and has to be passed over.
TEST_F(EffectExtendedTest, ShowsWhatTheGamesGradeAllows)
{
    const std::string graded = R"(, "EffectObjInfo": [{ "Obj": "@Low", "grade": 0 }, { "Obj": "@Middle", "grade": 1 },
                                                      { "Obj": "@High", "grade": 2 }, {}])";
    const auto child = [](const std::string &aName, const std::string &aPlace, bool aActive)
    {
        // Middle begins switched off and the others on, so the effect has to switch parts both
        // ways.
        return R"({ "name": ")" + aName + R"(", "position": [)" + aPlace + R"(, 0, 0], "active": )" +
               (aActive ? "true" : "false") + R"(, "components": [{ "type": "Engine.SpriteRenderer",
               "Sprite": "white" }] })";
    };
    // At -1 nothing shows, at 0 Low, at 1 Middle too, and at 2 or 5 all three.
    for (const int grade : {-1, 0, 1, 2, 5})
    {
        Run("Quillmark.Framework.SceneEx.EffectExtended.SessionEffectGrade = " + std::to_string(grade));
        SceneObject *effect = Put("effect",
                                  R"({ "components": [{ "type": "Quillmark.Public.EffectExtendedPublic")" + graded +
                                      "}], \"children\": [" + child("Low", "-5", true) + ", " +
                                      child("Middle", "0", false) + ", " + child("High", "5", true) + "] }",
                                  "Quillmark.Public.EffectExtendedPublic");
        Pass(0.02);
        // Parts 0, 1 and 2 stand at x -5, 0 and 5.
        for (const int part : {0, 1, 2})
            EXPECT_EQ(At({part * 5 - 5, 0}), part <= grade ? WHITE : BLACK) << grade << part;
        // Lua counts from 1, so entry 3 is High with its grade of 2.
        Run("assert(effect:GetDefaultGrade(effect.EffectObjInfo[3].Obj) == 2)");
        // An object that is not listed has grade 0, and so has none at all.
        Run("assert(effect:GetDefaultGrade(effect.Owner) == 0 and effect:GetDefaultGrade() == 0)");
        DestroyNow(effect);
    }
    // The grade belongs to the class and not to one effect, so it would outlast those destroyed
    // above.
    Run("Quillmark.Framework.SceneEx.EffectExtended.SessionEffectGrade = 2");
}

// A blue effect stands behind a white sprite at the same place; the colour there tells which one
// is drawn last.
TEST_F(EffectExtendedTest, ComesBeforeOrAfterOthersAsItIsTold)
{
    Put("other", R"({ "components": [{ "type": "Engine.SpriteRenderer", "Sprite": "white" }] })",
        "Engine.SpriteRenderer");
    SceneObject *effect = Begin(R"({ "type": "Engine.SpriteRenderer", "Sprite": "blue" })", "");
    effect->Transform().SetPosition({0, 0, 1}); // behind it
    SortingLayer::SetNames({"Over"});
    // Each row goes on from the one before. An offset of 1 << 30 does not outweigh the -20 after
    // it. Then the white sprite moves behind the effect and is still on top because of the offset,
    // until RevertRenderQueue lets the distance decide again. Order and layer both count for more
    // than distance.
    for (const auto &[script, color] : std::initializer_list<std::pair<const char *, Pixel>>{
             {"", WHITE},
             {"effect:OffsetRenderQueue(10)", BLUE},
             {"effect:OffsetRenderQueue(1 << 30); effect:OffsetRenderQueue(-20)", WHITE},
             {"other.Owner.Transform.Position = Engine.Vector3(0, 0, 2); effect:OffsetRenderQueue(-(1 << 30))", WHITE},
             {"effect:RevertRenderQueue()", BLUE},
             {"other.Owner.Transform.Position = Engine.Vector3()", WHITE},
             {"effect:SetSortingOrder(1)", BLUE},
             {"effect:SetSortingOrder(0)", WHITE},
             {"effect:SetSortingLayer('Over')", BLUE},
             {"effect:SetSortingLayer('Default')", WHITE},
         })
    {
        Run(script);
        EXPECT_EQ(At({0, 0}), color) << script;
    }
}

// Useless values and missing parts lead to a logged line or to nothing, but not to a failure.
TEST_F(EffectExtendedTest, TakesWhateverScriptsGiveIt)
{
    // In the row with ListPS the particle system is destroyed first and the speed told 0.05
    // seconds later, when it is really gone but still listed. That lies within the 0.1 that pass
    // below.
    for (const auto &[script, line] : std::initializer_list<std::pair<const char *, const char *>>{
             {"effect:SetSpeed(0 / 0)", "SetSpeed"},
             {"effect:SetScale(1 / 0)", "SetScale"},
             {"effect:SetSortingLayer('Nowhere')", "Nowhere"},
             {"effect:Hide(); effect:SetScale(2)", "not active effect but scale"},
             {"effect.ListPS[1]:Destroy(); effect:CallLater(function() effect:SetSpeed(2) end, 0.05)",
              "这个特效Sparks需要refresh一下"},
             {"effect.ListRenderer = {}; effect.Transparency = 0.5", "Effect Extended Renderer List is Null"},
         })
    {
        SceneObject *effect = Begin(Square());
        const ExpectedLine expected(line);
        Run(script);
        Pass(0.1);
        DestroyNow(effect);
    }

    // None of these says a word.
    SceneObject *effect = Begin(Square());
    // Works through zero and negative scales and speeds, then empties the lists or sets them to
    // nil, and calls the methods that would go through them.
    Run(R"(
        effect.Scale = 0; effect:SetScale(2); effect:SetScale(3); effect:SetScale(0)
        effect:SetSpeed(-1); effect:SetSpeed(1e30)
        effect.ListPS, effect.ListAnim, effect.ListAmr, effect.ListTrail, effect.EffectObjInfo = nil, {}, {}, {}, {}
        effect:Start(); effect:Stop(); effect:ClearTrails(); effect:Pause(); effect:Resume()
        assert(not effect.IsAlive)
        effect.mEffectName = nil
        effect.Position = Engine.Vector3(1, 2, 3)
        assert(effect.Position == Engine.Vector3(1, 2, 3))
    )");
    Pass(0.1);
    DestroyNow(effect);
    // The script still holds the destroyed effect; using it has to raise a Lua error that pcall
    // can catch.
    Run("assert(not pcall(effect.SetSpeed, effect, 2))");
}

// Values set while the object has never been active must hold from its first picture on.
TEST_F(EffectExtendedTest, IsWhollyThereBeforeItFirstShows)
{
    SceneObject *effect = Put("effect", R"({ "active": false, "components": [
        { "type": "Quillmark.Public.EffectExtendedPublic" }, { "type": "Engine.SpriteRenderer", "Sprite": "white" }] })",
                              "Quillmark.Public.EffectExtendedPublic");
    Run("effect.Transparency = 0.6; effect:SetSortingOrder(3); effect:Show()");
    // White at a transparency of 0.6 leaves 0.4 of 255, which is 102.
    EXPECT_NEAR(At({0, 0}).r, 102, 1);
    EXPECT_EQ(effect->Get<Drawable>()->Order, 3);
    const SceneObject *copy = SceneObject::Copy(*effect);
    DestroyNow(effect);
    // The original is gone, so what is seen now is the copy with the same fade.
    EXPECT_NEAR(At({0, 0}).r, 102, 1);
    EXPECT_TRUE(copy->Get<Drawable>()->Material());
}

// Lets random acts loose on up to 40 effects and keeps a record of what each play may do, to find
// orders of calls that no one would write down.
TEST_F(EffectExtendedTest, StaysWholeWhateverScriptsDoAtRandom)
{
    SceneObject *original = Begin(Square() + R"(, { "type": "Engine.TrailRenderer" })", R"(, "TimeLength": 0.7)");
    // Each play records how often its callback may come: once at first, not at all after Hide, and
    // either way once its effect is being destroyed. A quarter of the callbacks act again from
    // within. Hidden effects are scaled to 0, as a real scale would log a line. The seed is fixed,
    // so a failure can be repeated.
    Run(R"(
        math.randomseed(5)
        effect:Hide()
        local original, plays, effects = effect.Owner, {}, {}
        local function forget(which, most) -- what is destroyed may still end in the same frame
            for _, play in ipairs(plays) do
                if play.of == which and play.calls == 0 then play.least, play.most = 0, most or 1 end
            end
        end
        local acts = {
            function(e, i)
                local play = { of = e, calls = 0, least = 1, most = 1, ends = math.random(3) == 1 }
                plays[#plays + 1] = play
                e:Play(function()
                    play.calls = play.calls + 1
                    if play.ends then forget(e); effects[i] = nil end
                    if math.random(4) == 1 then act(i) end
                end, play.ends)
            end,
            function(e) forget(e, 0); e:Hide() end, function(e) e:Show() end, function(e) e:Pause() end,
            function(e) e:Resume() end, function(e) e:SetSpeed(math.random(3)) end, function(e) e:Stop() end,
            function(e) e:SetScale(e.Owner.Active and math.random() + 0.5 or 0) end,
            function(e) e.Transparency = math.random(0, 2) / 2 end, function(e) e:Start() end,
            function(e) e:OffsetRenderQueue(math.random(-9, 9)) end, function(e) e:RevertRenderQueue() end,
            function(e, i) forget(e); effects[i] = nil; e.Owner:Destroy() end,
        }
        function act(i)
            if not effects[i] then
                local object = Engine.SceneObject.Copy(original)
                effects[i] = object:Get(Quillmark.Public.EffectExtendedPublic)
                effects[i]:Show()
            end
            acts[math.random(#acts)](effects[i], i)
        end
        function finish()
            local called = 0
            for _, play in ipairs(plays) do
                assert(play.calls >= play.least and play.calls <= play.most)
                called = called + play.calls
            end
            assert(called > 100)
            for _, e in pairs(effects) do
                e:Show(); e:SetSpeed(2); e.ListPS[1]:Play()
                local before = e.ListPS[1].Time
                e:CallLater(function() assert(e.ListPS[1].Time > before); e.Owner:Destroy() end, 0.1)
            end
        end
    )");
    // 3000 acts spread over 30 seconds, while a play lasts 0.7, so plays end in between.
    for (int i = 0; i < 1500; ++i)
    {
        Run("act(math.random(40)); act(math.random(40))");
        Pass(0.02);
    }
    // Longer than one play, so those still running can come to their end before they are counted.
    Pass(1);
    // Asks for more than 100 callbacks, so that the checks have had something to check. The
    // effects that remain must still be able to run, and then destroy themselves after 0.1
    // seconds.
    Run("finish()");
    Pass(0.3);
    // The template of the copies goes last; after it no controller may be found in the scene.
    DestroyNow(original);
    EXPECT_FALSE(FindFirst<EffectExtended>()) << "none is left";
}
