/*
 * Plays animated figures through Lua scripts and frames of chosen length, and judges them by what
 * is seen at a place: the way, the picture and whether it is mirrored. Pictures load over several
 * frames, so tests wait with Until, whose frames take no time, before they count playing time.
 * Callbacks, speed and order are checked first, random script calls last. The Lua state and the
 * settings are shared, so a test that changes them sets them up again.
 */
#include "tests/client/world/sprites/Figures.h"

#include "client/config/AppConfig.h"
#include "client/core/Log.h"
#include "client/lua/LuaGlobalState.h"
#include "tests/support/Console.h"

using namespace Engine;
using namespace Quillmark::Framework::SpriteAsset;
using Quillmark::Framework::Log;
using Quillmark::Framework::Config::AppConfig;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;

TEST_F(Figures, ShowWhatTheyHaveUntilTheRestIsLoaded)
{
    AddSailor();
    // Checks what is seen at each look on the way: either the old picture or the new one may be
    // there, so a gap or a third picture fails even if the right one comes later.
    const auto waitFor = [&](const Seen &aBefore, const Seen &aAfter)
    {
        const auto isThere = [&]
        {
            const Seen seen = LookAt();
            EXPECT_TRUE(seen == aBefore || seen == aAfter) << seen;
            return seen == aAfter;
        };
        Frame::Run(0);
        EXPECT_TRUE(Until(isThere)) << aAfter;
    };
    waitFor({}, {0, 0});
    Frame::Run(0.1);
    Run("sailor.Direction = Engine.Vector2(-1, 0.1)");
    waitFor({0, 1}, {2, 1}); // in step
    // Up is replaced within the same script, so it must never show. The pictures for the left then
    // come mirrored for the right.
    Run("sailor.Direction = Engine.Vector2(0, 1); sailor.Direction = Engine.Vector2(1, 0)");
    waitFor({2, 1}, {2, 1, true});
    Run("sailor:Play('salute'); sailor:Play('wave')");
    waitFor({2, 1, true}, {9, 0});
    Run("sailor.CurrentAnimation = nil");
    waitFor({9, 0}, {});
    Run("sailor:Play('walk')");
    waitFor({}, {2, 0, true});
}

TEST_F(Figures, EndOnceAndPlayAgainFromInside)
{
    SpriteAnim *sailor = AddSailor();
    Run(R"(ends = 0
        sailor:PreloadAllAnimAsset(function() loaded = (loaded or 0) + 1 end))");
    ASSERT_TRUE(Until([] { return Lua().Globals().Get<int>("loaded") == 1; }));
    // The callback plays the same wave again from inside its own end, twice, and then walks. The
    // second Play finds the wave under way: its callback is dropped and the first one stays.
    Run(R"(local function wave()
            ends = ends + 1
            sailor.CurrentAnimation = nil
            if ends < 3 then sailor:Play("wave", wave) else sailor:Play("walk") end
        end
        sailor:Play("wave", wave)
        sailor:Play("wave", function() error("it waves already") end))");
    // A wave is four pictures of 0.1 seconds. At i = 5 one wave has ended and picture 5 % 4 = 1 of
    // the second shows.
    for (int i = 0; i < 12; ++i)
    {
        EXPECT_EQ((Frame::Run(0), LookAt()), (Seen{9, i % 4})) << i;
        EXPECT_EQ(Lua().Globals().Get<int>("ends"), i / 4);
        Frame::Run(0.1);
    }
    EXPECT_EQ(Lua().Globals().Get<int>("ends"), 3);
    EXPECT_EQ((Frame::Run(0), LookAt()), (Seen{0, 0})) << "walks again";

    // It stays as it ended, also after a frame that took long, and still turns.
    Run("sailor:Play('wave', function() ends = ends + 1 end)");
    Frame::Run(5);
    Frame::Run(5);
    EXPECT_EQ(LookAt(), (Seen{9, 3}));
    Run("assert(ends == 4)");
    EXPECT_EQ(sailor->GetAnimLength("wave", 2), 0.2f);

    // Somebody else gets the figure, and has it do the same.
    Run("sailor:Play('walk') sailor:Play('wave', error)");
    // Reuse drops the waiting callback, error, and forgets the wave it belonged to. The next Play
    // of the same wave counts as new, so its callback is heard and ends becomes 5.
    sailor->OnReused();
    Pass(1);
    Run("sailor:Play('wave', function() ends = ends + 1 end)");
    Pass(1);
    Run("assert(ends == 5)");

    // Whichever is told first gives both to somebody else.
    SpriteAnim *mate = AddSailor("mate");
    Run("mate:PreloadAllAnimAsset(function() loaded = 2 end)");
    ASSERT_TRUE(Until([] { return Lua().Globals().Get<int>("loaded") == 2; }));
    const auto pass = [&]
    {
        sailor->OnReused();
        mate->OnReused();
    };
    int32_t passed = 0;
    // Both walk first, so that their waves begin afresh and together. The first callback reuses
    // both figures, which drops the other's callback, and passed stays 1.
    for (SpriteAnim *figure : {sailor, mate})
    {
        figure->Play("walk", nullptr);
        figure->Play("wave", [&] { ++passed, pass(); });
    }
    Pass(1);
    EXPECT_EQ(passed, 1);
}

TEST_F(Figures, EndAmidTheirLoadsAndCallbacks)
{
    // Under either setting the figure is destroyed 0 to 4 frames into its load, so that different
    // stages of loading find it gone. Its callback still has to come.
    for (const bool atOnce : {false, true})
    {
        const auto settings = std::make_shared<Quillmark::Framework::Config::AssetConfig>();
        settings->DisposeAssetSpriteAnim = atOnce;
        AppConfig::Instance().AssetConf = settings;
        for (int i = 0; i < 5; ++i) // frames after its loads have begun
        {
            SpriteAnim *sailor = AddSailor();
            Run("loads = 0; sailor:PreloadAllAnimAsset(function() loads = loads + 1 end)");
            for (int j = 0; j < i; ++j) Frame::Run(0);
            DestroyNow(&sailor->Owner());
            EXPECT_TRUE(Until([] { return Lua().Globals().Get<int>("loads") == 1; }));
        }
    }
    AppConfig::Instance().AssetConf = nullptr;

    AddSailor("one");
    AddSailor("other");
    Run(R"(loads = 0
        for _, each in ipairs { one, other } do each:PreloadAllAnimAsset(function() loads = loads + 1 end) end)");
    ASSERT_TRUE(Until([] { return Lua().Globals().Get<int>("loads") == 2; }));
    // Both waves end in the same frame. The first callback destroys both figures, its own
    // included, so the other's must not come.
    Run(R"(ends = 0
        local function stop() ends = ends + 1; one.Owner:DestroyNow(); other.Owner:DestroyNow() end
        one:Play("wave", stop); other:Play("wave", stop))");
    Pass(1);
    Run("assert(ends == 1)");
    EXPECT_EQ(LookAt(), Seen());

    // The game begins anew: nobody is there to be told.
    AddSailor();
    Run("sailor:PreloadAllAnimAsset(print); sailor:Play('wave', print)");
    // The waiting callbacks belong to the Lua state that goes away here. The load and the wave
    // still run on to the last picture.
    LuaGlobalState::Instance().Destroy();
    EXPECT_TRUE(Until([&] { return LookAt().Way == 9; }));
    Pass(1);
    EXPECT_EQ(LookAt(), (Seen{9, 3}));
    LuaGlobalState::Instance().Init(std::vector<std::string>{"Init.lua"});
}

TEST_F(Figures, PlayTheirPicturesInOrder)
{
    // Frames keep the order of their asset: run_10 follows run_2, where sorting by text would put
    // it before, and backwards or repeated names stay as they are.
    const std::pair<std::string, std::vector<std::string>> cases[] = {
        {"Sailor/walk_0.png", {"walk_0_0", "walk_0_1", "walk_0_2", "walk_0_3"}},
        {"Order/sorted.png", {"run_0", "run_1", "run_2", "run_10"}}, // as a program has put them
        {"Order/words.png", {"up", "down", "aside"}},
        {"Order/sorted.spriteatlas", {"run_0", "run_2", "run_10"}},
        {"Order/backwards.spriteatlas", {"run_2", "run_1", "run_0"}},
        {"Order/again.spriteatlas", {"run_0", "run_1", "run_0"}},
        {"Order/text.txt", {}},
    };
    const ExpectedLine line("there are no sprites in Order/text.txt");
    for (const auto &[file, names] : cases)
    {
        const auto frames = std::make_shared<RuntimeFrames>(Frames{.AtlasFilePath = file});
        int told = 0;
        // The second Load comes while the first is under way, and both callbacks have run once
        // IsLoaded is seen, even for the file without sprites.
        for (int i = 0; i < 2; ++i) frames->Load([&] { ++told; });
        ASSERT_TRUE(Until([&] { return frames->IsLoaded; }));
        EXPECT_EQ(told, 2);
        std::vector<std::string> found;
        for (const Ref<Sprite> &sprite : frames->SpriteArr) found.push_back(sprite->Name());
        EXPECT_EQ(found, names) << file;
    }
}

TEST_F(Figures, KeepTheirOwnTime)
{
    SpriteAnim *sailor = AddSailor();
    Until([&] { return LookAt().Way == 0; });
    // After each script, what shows 0.1, 0.2 and 0.3 seconds later.
    const std::pair<const char *, std::vector<int32_t>> cases[] = {
        {"sailor:SetAnimSpeed(2)", {1, 3, 1}}, // what was due already keeps its time
        {"sailor:SetAnimSpeed(0)", {2, 2, 2}},
        {"sailor:SetAnimSpeed(1)", {3, 0, 1}}, // a picture's time after it went on
        {"sailor:SetAnimSpeed(-1)", {2, 2, 2}},
        {"sailor:SetAnimSpeed(1e30)", {2, 2, 2}},
        {"sailor:SetAnimSpeed(1); sailor.Visible = false", {-1, -1, -1}},
        {"sailor.Visible = true", {2, 3, 0}}, // as if it had gone on
    };
    // The rows build on each other. At speed 2 a picture lasts 0.05 seconds, but the one already
    // due keeps its 0.1: picture 1 comes, then 3, then 5 % 4 = 1. Speed 0 still lets the due
    // picture 2 come and then stands. Hidden at 2 for 0.3 seconds, the figure gets to 1 unseen and
    // so returns with 2.
    for (const auto &[script, frames] : cases)
    {
        Run(script);
        std::vector<int32_t> found;
        for (size_t i = 0; i < frames.size(); ++i)
        {
            Frame::Run(0.1);
            found.push_back(LookAt().Frame);
        }
        EXPECT_EQ(found, frames) << script;
    }
    EXPECT_EQ(sailor->GetAnimSpeed(), 1);
}

TEST_F(Figures, BearWhateverScriptsDo)
{
    const Log::LogLevel level = Log::OutputLevel.exchange(Log::LogLevel::None);
    for (int i = 0; i < 12; ++i) AddSailor("sailor" + std::to_string(i));
    // The function try runs a random act under pcall, so an error doesn't end the round, and done
    // remembers which acts ever succeeded. It also serves as the callback of Play and
    // PreloadAllAnimAsset, so acts happen inside callbacks too.
    Run(R"(
        math.randomseed(7)
        local V, Utils = Engine.Vector2, Quillmark.Framework.SpriteAsset.SpriteUtils
        local all, numbers = {}, { 0, 1, -1, 16, -2147483648, 2147483647 }
        for i = 0, 11 do all[i] = _G["sailor" .. i] end
        local function any(list) return list[math.random(#list)] end
        local function one() return all[math.random(0, 11)] end
        local acts
        local done = {}
        local function try()
            local i = math.random(#acts)
            done[i] = pcall(acts[i], one()) or done[i]
        end
        acts = {
            function(s) s:Play(any { "walk", "wave", "salute", "none", "" }, try) end,
            function(s) s.CurrentAnimation = one().CurrentAnimation end,
            function(s) s.CurrentAnimation = nil end,
            function(s) s:SetSpriteDir(any(numbers)) end,
            function(s) s.mSectionIndex = any(numbers) end,
            function(s) s.Direction = V(math.random() - 0.5, math.random() - 0.5) end,
            function(s) s:SetAnimSpeed(any { 0, 1, -3, 1e-30, 1e30, 1 / 0, 0 / 0 }) end,
            function(s) s.Visible = not s.Visible end,
            function(s) s:SetRenderVisible(false) end,
            function(s) s:UpdateRender(nil) end,
            function(s) s:PreloadAllAnimAsset(try) end,
            function(s) Utils.GenerateSpriteImage(s.Owner) end,
            function(s) Utils.GenerateSpriteRenderer(s.Owner) end,
            function(s) s.mAnimations[1].mLoop = not s.mAnimations[1].mLoop end,
            function(s) s.SpriteRender:DestroyNow() end,
            function(s) s.mAnimations[3].mAllFrames = one().mAnimations[math.random(3)].mAllFrames end,
            function()
                local i = math.random(0, 11)
                local old = all[i].Owner
                all[i] = Engine.SceneObject.Copy(old):Get(Quillmark.Public.SpriteAnim)
                old:DestroyNow()
            end,
            function(s) s.Transparency = s:GetAnimLength("wave", 0) + #tostring(s:GetCurSpriteOffset()) end,
        }
        function act() for i = 1, 5 do try() end end
        function stop()
            for i = 0, 11 do all[i].Owner:DestroyNow() end
            for i = 1, #acts do assert(done[i], i) end
        end)");
    for (int i = 0; i < 2000; ++i)
    {
        Run("act()");
        Frame::Run(i % 7 * 0.01);
    }
    // Besides destroying the figures, stop asserts that each act succeeded at least once. An act
    // that failed every time would otherwise go unnoticed.
    Run("stop()");
    Log::OutputLevel = level;
}
