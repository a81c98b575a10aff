/*
 * Builds ArrayData from cells of a table, from JSON and from Lua values, then checks how it reads,
 * compares and prints them. Getters never fail here for a wrong place or type but return the
 * caller's fallback.
 */
#include "client/config/records/ArrayData.h"

#include "engine/lua/LuaEnvironment.h"

#include <gtest/gtest.h>
#include <nlohmann/json.hpp>

using namespace Engine;
using Quillmark::Meta::ArrayData;

TEST(ArrayData, ReadsTablesAndJson)
{
    // The empty place between the commas is dropped, so "a" moves to place 2. As it is no number,
    // GetInt(2, -1) gives -1.
    const ArrayData cell(R"([1,2.5,,"a"])");
    EXPECT_EQ(cell.ToString(), R"([1,2.5,"a"])");
    EXPECT_EQ(cell.GetInt(1, 0), 2) << "half to even";
    EXPECT_EQ(cell.GetInt(2, -1), -1);
    EXPECT_EQ(cell.GetInt(9, -1), -1);
    EXPECT_EQ(cell.GetDouble(-1, 0.5), 0.5);
    EXPECT_EQ(cell.GetString(0, ""), "1");
    // Text without both brackets counts as empty, whereas bad content between brackets throws, as
    // the next loop shows.
    for (const char *empty : {"", "[", "[]", "1,2", "[1,2"}) EXPECT_EQ(ArrayData(empty).Count(), 0) << empty;
    for (const char *wrong : {R"([ "a"])", "[a]", R"([1,"])", "[99999999999999999999]"})
        EXPECT_THROW(ArrayData{wrong}, std::exception) << wrong;

    const Json json = ParseJson(R"(["a", 1, 2.5, true, null, [1, "b"]])");
    const ArrayData array(json);
    // Unlike the empty place in a cell, a JSON null keeps its place and prints as nothing between
    // two commas.
    EXPECT_EQ(array.ToString(), R"(["a",1,2.5,True,,[1,"b"]])");
    EXPECT_TRUE(array.Equals(ArrayData(json)));
    EXPECT_EQ(array.GetHashCode(), ArrayData(json).GetHashCode());
    EXPECT_EQ(ArrayData(Json::object()).Count(), 0);
}

TEST(ArrayData, ServesScripts)
{
    LuaEnvironment lua;
    // Places differ by method: GetInt and GetString count from 0, Collect from 1. With three
    // values, Collect therefore refuses 0, 4 and -1. Contain finds the number 2 also by the text
    // "2".
    lua.Run(R"lua(
        local ArrayData = Quillmark.Meta.ArrayData
        local data = ArrayData("[1,2]")
        assert(data:Contain(2) and data:Contain("2") and not data:Contain(3) and data.Count == 2)
        local numbers = data:GetIntArray()
        data:Collect(2, 3)
        assert(data:Contain(3) and not data:Contain(2) and data:GetIntArray()[2] == 3 and numbers[1] == 1)
        data.Values = {3, "x", 0.5}
        assert(data:Contain("x") and not data:Contain(1) and tostring(data) == '[3,"x",0.5]')
        assert(data:GetInt(0) == 3 and data:GetInt(1) == 0 and data:GetString(9) == "" and data:GetInt(1, 7) == 7)
        assert(data == ArrayData({3, "x", 0.5}) and data ~= ArrayData() and data ~= "[3]")
        assert(data:GetHashCode() == ArrayData('[3,"x",0.5]'):GetHashCode())
        for _, place in ipairs({0, 4, -1}) do assert(not pcall(data.Collect, data, place, 1)) end
        assert(not pcall(ArrayData, "[x]")))lua",
            "test");
}
