#pragma once

#include "engine/core/Library.h"
#include "engine/lua/LuaEnvironment.h"

#include <gtest/gtest.h>

/// A Lua environment in which scripts can require one of the native library's modules.
class ModuleTest : public testing::Test
{
protected:
    ModuleTest(const char *aModule, const char *aOpener)
    {
        mLua.AddModule(aModule, Engine::Entry<int(lua_State *)>{"native", aOpener}.Get());
        Run(std::string(aModule) + " = require('" + aModule + "')");
    }

    /// The script's assertions fail the test.
    void Run(const std::string &aScript) { EXPECT_EQ(ErrorOf(aScript), ""); }

    /// What a script fails with; empty if it doesn't.
    std::string ErrorOf(const std::string &aScript)
    {
        try
        {
            mLua.Run(aScript, "test");
        }
        catch (const Engine::LuaError &error)
        {
            return error.what();
        }
        return {};
    }

    struct Misuse
    {
        const char *Script, *Reason;
    };
    void ExpectErrors(std::initializer_list<Misuse> aMisuses)
    {
        for (const auto &[script, reason] : aMisuses)
            EXPECT_NE(ErrorOf(script).find(reason), std::string::npos) << script << "\n" << ErrorOf(script);
    }

    Engine::LuaEnvironment mLua;
};
