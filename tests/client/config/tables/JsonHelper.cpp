/*
 * Reads JSON files into records, from C++ and from Lua. A missing file gives no record, an empty
 * one a record with defaults, and a value of the wrong kind an error that names file and member.
 */
#include "client/config/tables/JsonHelper.h"

#include "client/config/tables/ConfFileInfo.h"
#include "engine/core/Files.h"
#include "engine/lua/LuaEnvironment.h"
#include "tests/support/Folder.h"

#include <gtest/gtest.h>

using namespace Engine;
using Quillmark::Framework::Config::JsonHelper;
using Quillmark::Tools::ConfFileInfo;

TEST(JsonHelper, ReadsRecordsFromFiles)
{
    const Folder folder;
    const std::string file = (folder / "a.json").string();
    EXPECT_FALSE(JsonHelper::GetJsonData<ConfFileInfo>(file));
    Files::Write(file, "");
    EXPECT_EQ(JsonHelper::GetJsonData<ConfFileInfo>(file)->ConfName, "");
    // Has a byte order mark, a line break inside a text and a member that the record lacks. The
    // break is dropped, so the name reads as "Ship".
    Files::Write(file, "\xEF\xBB\xBF{ \"ConfName\": \"Sh\r\nip\",\r\n \"AdapterType\": 1, \"note\": [] }\n");
    const auto info = JsonHelper::GetJsonData<ConfFileInfo>(file);
    EXPECT_EQ(info->ConfName, "Ship");
    EXPECT_EQ(info->AdapterType, 1);

    LuaEnvironment lua;
    lua.Run("file = '" + file + "'", "test");
    // LoadJsonFile gives a text that begins with the brace, so the mark is gone by then. A missing
    // file gives nil, but a missing or unknown type is an error.
    lua.Run(R"lua(
        local json = Quillmark.Framework.Config.JsonHelper.Instance
        assert(json:GetJsonData(file, Quillmark.Tools.ConfFileInfo).ConfName == "Ship")
        assert(json:LoadJsonFile(file):sub(1, 12) == '{ "ConfName"' and json:LoadJsonFile() == nil)
        assert(json:GetJsonData("none", "Quillmark.Tools.ConfFileInfo") == nil)
        assert(not pcall(json.GetJsonData, json, file) and not pcall(json.GetJsonData, json, file, "Ship")))lua",
            "test");

    Files::Write(file, R"({ "AdapterType": "x" })");
    try
    {
        JsonHelper::GetJsonData<ConfFileInfo>(file);
        ADD_FAILURE();
    }
    catch (const std::runtime_error &error)
    {
        EXPECT_EQ(error.what(), file + ": AdapterType: must be a whole number");
    }
}
