#include "client/modulegen/LuaModuleGenConfig.h"
#include "client/modulegen/LuaModuleGenMain.h"
#include "engine/core/Files.h"
#include "engine/core/Folders.h"
#include "engine/lua/LuaEnvironment.h"
#include "tests/support/Folder.h"

#include <gtest/gtest.h>
#include <set>

using namespace Engine;
using namespace Quillmark::Lua;
using Config = LuaModuleGenConfig;

class ModuleGen : public testing::Test
{
protected:
    void SetUp() override { Folders::App = mFolder / "app"; }
    void TearDown() override { Folders::App.clear(); }

    static std::set<std::string> Written()
    {
        std::set<std::string> names;
        if (!std::filesystem::exists(Config::OUTPUTPATH())) return names;
        for (const auto &file : std::filesystem::recursive_directory_iterator(Config::OUTPUTPATH()))
            if (file.is_regular_file()) names.insert(file.path().lexically_relative(Config::OUTPUTPATH()));
        return names;
    }

    const Folder mFolder;
};

TEST_F(ModuleGen, FillsTheNameIntoTheChosenTemplates)
{
    Files::Write(Config::LOGICTEMPLATENAME(), "-- [MODULE], 船: [MODULE]\r\n");
    Files::Write(Config::SECTIONTEMPATELNAME(), std::string("plain\0text", 10));
    LuaModuleGenMain::GenMain({.ModuleName = "Bag", .GenLogic = true, .GenSection = true});
    EXPECT_EQ(Written(), (std::set<std::string>{"Bag/BagSection.lua", "Bag/baglogic.lua"}));
    EXPECT_EQ(Files::ReadText(Config::OUTPUTPATH() / "Bag/baglogic.lua"), "-- Bag, 船: Bag\r\n");
    EXPECT_EQ(Files::ReadText(Config::OUTPUTPATH() / "Bag/BagSection.lua"), std::string("plain\0text", 10));

    Files::Write(Config::LOGICTEMPLATENAME(), "new");
    EXPECT_THROW(LuaModuleGenMain::GenMain({"Bag", true, true}), std::filesystem::filesystem_error);
    EXPECT_EQ(Files::ReadText(Config::OUTPUTPATH() / "Bag/baglogic.lua"), "-- Bag, 船: Bag\r\n");
    LuaModuleGenMain::GenMain({"Bag", false, true});
    EXPECT_EQ(Files::ReadText(Config::OUTPUTPATH() / "Bag/baglogic.lua"), "new");
}

TEST_F(ModuleGen, WritesNowhereElse)
{
    Files::Write(Config::PAGETEMPLATENAME(), "page");
    for (const char *name : {"", ".", "..", "../Bag", "/tmp/Bag", "Bag/Page", "..\\Bag", "Bag\n"})
        EXPECT_THROW(LuaModuleGenMain::GenMain({name, true}), std::invalid_argument) << name;
    EXPECT_TRUE(Written().empty());
    LuaModuleGenMain::GenMain({"Bag..2", true});
    EXPECT_EQ(Written(), std::set<std::string>{"Bag..2/Bag..2Page.lua"});
}

TEST_F(ModuleGen, ShipsTemplatesWhoseModulesRun)
{
    Folders::App = Source("tools");
    const std::filesystem::path templates = Config::TEMPLATEPATH();
    Folders::App = mFolder / "app";
    std::filesystem::create_directories(Config::MODULEGENROOTPATH());
    std::filesystem::copy(templates, Config::TEMPLATEPATH());
    LuaModuleGenMain::GenMain({"Bag", true, true, true, true, true});

    LuaEnvironment lua;
    lua.AddLoader([](std::string &aName) { return Files::Read(Config::OUTPUTPATH() / "Bag" / (aName + ".lua")); });
    lua.Run(R"lua(
        local data, heard = require("bagdata").New(), {}
        local function hear(key, value) heard[#heard + 1] = key .. value end
        data:Listen(hear)
        local service = require("bagservice").New(function(request, onReply)
            assert(request.action == "FetchState")
            onReply({ gold = 5 })
        end)
        local logic = require("baglogic").New(data, service)
        logic:Refresh()
        logic:Refresh()
        data:Ignore(hear)
        data:Set("gold", 6)
        assert(data:Get("gold") == 6 and #heard == 1 and heard[1] == "gold5")

        local order = ""
        for i = 1, 9 do data:Listen(function() order = order .. i end) end
        data:Set("gold", 7)
        assert(order == "123456789", order)
    )lua",
            "test");
}
