#include "client/core/MainLoop.h"
#include "client/lua/HostcodeToLuaFunc.h"
#include "client/lua/LuaGlobalState.h"
#include "client/lua/LuaUtil.h"
#include "engine/core/Console.h"
#include "engine/core/Describe.h"
#include "engine/core/Time.h"
#include "engine/scene/Frame.h"
#include "tests/support/Console.h"

#include <gtest/gtest.h>
#include <map>

using namespace Engine;
using namespace Quillmark::Framework;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;
using Quillmark::Lua::HostcodeToLuaFunc;
using Quillmark::Lua::LuaUtil;

namespace
{
const std::vector<std::string> START{"Init.lua"};
const Color WHITE{1, 1, 1, 1};

/// A Lua host whose sources are the test's.
class LuaHost : public testing::Test
{
protected:
    LuaHost()
    {
        LuaGlobalState::LoadLua = [this](const std::string &aPath) -> std::optional<Bytes>
        {
            if (aPath == "Damaged.lua") throw std::runtime_error("a damaged package");
            const auto source = mSources.find(aPath);
            if (source == mSources.end()) return std::nullopt;
            return Bytes(source->second.begin(), source->second.end());
        };
        mHost.Init(START);
    }
    ~LuaHost() override { mHost.Destroy(); }

    template <class T>
    static T Global(const char *aPath)
    {
        return LuaGlobalState::Globals().Get<T>(aPath);
    }

    LuaGlobalState &mHost = LuaGlobalState::Instance();
    std::map<std::string, std::string> mSources{{"Init.lua", "runs = (runs or 0) + 1"}};
};
}

TEST_F(LuaHost, FindsSourcesAndModules)
{
    mSources["Game/Common/Util.lua"] = "return { where = debug.getinfo(1, 'S').source, name = ... }";
    mSources["Two.lua"] = "return {}, {}";
    mSources["Nil.lua"] = "return nil";
    mSources["Broken.lua"] = "return {";

    mHost.Require("Init.lua");
    EXPECT_EQ(Global<int>("runs"), 2) << "each time anew";
    EXPECT_TRUE(Global<bool>("HOSTENV_ANDROID"));
    mHost.LuaEnv()->Run("util = require 'Game.Common.Util'; rng = require 'RNG'", "test");
    EXPECT_NE(Global<std::string>("util.where").find("Game/Common/Util.lua"), std::string::npos);

    LuaTable table;
    EXPECT_TRUE(mHost.TryRequireAsLuaTable("Game/Common/Util.lua", table));
    EXPECT_TRUE(table);
    EXPECT_FALSE(mHost.TryRequireAsLuaTable("Two.lua", table));
    EXPECT_FALSE(mHost.TryRequireAsLuaTable("None.lua", table));
    {
        const ExpectedLine line("Nil.lua is expected to return a table!");
        EXPECT_FALSE(mHost.TryRequireAsLuaTable("Nil.lua", table));
    }
    const ExpectedLine broken("Broken.lua:1:"), damaged("a damaged package");
    EXPECT_FALSE(mHost.Require("Broken.lua"));
    EXPECT_FALSE(mHost.Require("Damaged.lua"));
}

TEST_F(LuaHost, AScriptMayEndItsOwnEnvironment)
{
    static LuaGlobalState &host = mHost;
    const Delegate<void()> restart = []
    {
        host.Destroy();
        host.Init(START);
    };
    LuaGlobalState::Globals().Set("restart", restart);
    const auto call = mHost.LuaEnv()->Run("return function() restart(); after = 1; return after end", "test");
    Delegate<int()> function;
    ASSERT_TRUE(call[0].To(TypeOf<Delegate<int()>>(), &function));
    EXPECT_EQ(function(), 1) << "the script goes on to its end";
    EXPECT_EQ(Global<int>("after"), 0);
    EXPECT_EQ(Global<int>("runs"), 1) << "in the new environment";

    Frame::Run(0.1);
    const ExpectedLine line("Lua State is null");
    EXPECT_EQ(function(), 0);
}

TEST_F(LuaHost, CollectsNowAndThen)
{
    const int32_t before = mHost.fullGCTime;
    const auto run = [](int aFrames, double aSeconds)
    {
        for (int i = 0; i < aFrames; ++i) Frame::Run(aSeconds);
    };
    MainLoop::Instance();
    run(300, 0.01);
    mHost.ForceGC(true);
    EXPECT_EQ(mHost.fullGCTime, before) << "too early";
    run(1, 0.01);
    mHost.ForceGC(true);
    EXPECT_EQ(mHost.fullGCTime, before + 1);
    run(200, 0.5); // over a minute, but few frames
    EXPECT_EQ(mHost.fullGCTime, before + 1);
    run(200, 0.5);
    EXPECT_EQ(mHost.fullGCTime, before + 2);
    mHost.LuaEnv()->Run("kept = ('x'):rep(70 << 20)", "test");
    run(310, 0.001);
    EXPECT_EQ(mHost.fullGCTime, before + 3) << "much has come";
    run(310, 0.001);
    EXPECT_EQ(mHost.fullGCTime, before + 3) << "it is no garbage";
}

TEST_F(LuaHost, CollectsWhileTheFramesGoOn)
{
    MainLoop::Instance();
    const auto isLeft = [&]
    {
        mHost.LuaEnv()->Run("isLeft = next(dropped) ~= nil", "test");
        return Global<bool>("isLeft");
    };
    const auto begin = [&](const std::string &aMode)
    {
        for (int i = 0; i < 301; ++i) Frame::Run(0.01);
        LuaGlobalState::Globals().Set("mode", aMode);
        mHost.LuaEnv()->Run(R"lua(
            collectgarbage(mode)
            collectgarbage("stop") -- nothing else does it
            dropped = setmetatable({ [{}] = true }, { __mode = "k" })
            for _ = 1, 300000 do kept = { kept } end)lua",
                            "test");
        EXPECT_TRUE(isLeft());
        mHost.ForceGC(false);
    };
    begin("generational");
    EXPECT_FALSE(isLeft()) << "this way knows no steps";
    begin("incremental");
    EXPECT_TRUE(isLeft()) << "it takes many frames";
    for (int i = 0; i < 300; ++i) Frame::Run(0.01);
    EXPECT_FALSE(isLeft());
    const size_t memory = mHost.LuaEnv()->Memory();
    mHost.LuaEnv()->CollectGarbage();
    EXPECT_LE(memory, mHost.LuaEnv()->Memory() + 1000) << "nothing was left";

    begin("incremental");
    mHost.FinishGC();
    EXPECT_FALSE(isLeft());
    begin("incremental");
    mHost.FinishGC();
    for (int i = 0; i < 301; ++i) Frame::Run(0.01);
    LuaGlobalState::Globals().Set("collect", Delegate<void()>([&] { mHost.ForceGC(false); }));
    mHost.LuaEnv()->Run(R"lua(
        setmetatable({}, { __gc = function()
            dropped = setmetatable({ [{}] = true }, { __mode = "k" })
            collect()
        end })
        collectgarbage())lua",
                        "test");
    EXPECT_TRUE(isLeft()) << "not within a collection";
    for (int i = 0; i < 300; ++i) Frame::Run(0.01);
    EXPECT_FALSE(isLeft());
    begin("incremental");
    mHost.Init(START); // the next one has nothing to do with it
    Frame::Run(0.01);
}

TEST_F(LuaHost, EndsAtAnyMoment)
{
    MainLoop::Instance();
    const Delegate<void()> end = [this] { mHost.Destroy(); };
    for (int i = 0; i < 301; ++i) Frame::Run(0.01);
    LuaGlobalState::Globals().Set("finish", end);
    mHost.LuaEnv()->Run("setmetatable({}, { __gc = finish })", "test");
    mHost.ForceGC(false);
    EXPECT_EQ(mHost.LuaEnv(), nullptr);

    const Delegate<void(float)> earlier = [&](float) { end(); }; // than the host's own handler
    MainLoop::OnUpdateEvent += earlier;
    mHost.Init(START);
    Frame::Run(0.1);
    MainLoop::OnUpdateEvent -= earlier;
    EXPECT_EQ(mHost.LuaEnv(), nullptr);
}

TEST_F(LuaHost, CallsTheScriptsFixedFunctions)
{
    std::string text;
    EXPECT_FALSE(HostcodeToLuaFunc::FormatText("hello", {}, text));
    EXPECT_FALSE(text.empty());
    EXPECT_EQ(HostcodeToLuaFunc::GetColor(3, text), WHITE);
    HostcodeToLuaFunc::ShowPopup("none", 1, nullptr, {}, 0, {});
    EXPECT_THROW(LuaUtil::CreateLuaClass("Ship"), LuaError);

    mHost.LuaEnv()->Run(R"lua(
        HostcodeToLuaFunction = {
            UI_FormatText = function(id, args) return { true, id .. table.concat(args, "+") .. #args } end,
            UI_GetColor = function(id) return { 0.5, 0.25, 1, 1, id == 3 } end,
            UI_ShowPopup = function(content, kind, action, buttons, layer, args)
                shown = content .. buttons[2] .. layer .. tostring(args[1])
                action(2)
            end,
            OpenPlotPage = function(id, list) plot = id + list[1] end,
            ExportJson = function(text) error("no room for " .. text) end,
        }
        CSUtil = { CreateLuaClass = function(path) return { path = path } end }
        config = { sea = { salt = { grams = 35 } } })lua",
                        "test");
    EXPECT_TRUE(HostcodeToLuaFunc::FormatText("hello", {"a", "b"}, text));
    EXPECT_EQ(text, "helloa+b2");
    EXPECT_EQ(HostcodeToLuaFunc::GetColor(3, text), (Color{0.5f, 0.25f, 1, 1}));
    EXPECT_EQ(text, "");
    HostcodeToLuaFunc::GetColor(4, text);
    EXPECT_EQ(text, "4配置不存在");
    int32_t pressed = 0;
    HostcodeToLuaFunc::ShowPopup("Sail", 1, [&](int32_t aButton) { pressed = aButton; }, {"no", "yes"}, 5, {true});
    EXPECT_EQ(Global<std::string>("shown"), "Sailyes5true");
    EXPECT_EQ(pressed, 2);
    HostcodeToLuaFunc::OpenPlotPage(21);
    EXPECT_EQ(Global<int>("plot"), 42);
    EXPECT_THROW(HostcodeToLuaFunc::ExportJson("cargo"), LuaError);
    EXPECT_EQ(LuaUtil::CreateLuaClass("Ship").Get<std::string>("path"), "Ship");
    EXPECT_EQ(LuaUtil::GetConfigLuaTable("sea.salt").Get<int>("grams"), 35);

    mHost.Destroy();
    const ExpectedLine line("luatable获取异常hello");
    EXPECT_FALSE(HostcodeToLuaFunc::FormatText("hello", {}, text));
    EXPECT_EQ(HostcodeToLuaFunc::GetColor(3, text), WHITE) << "between two environments too";
}
