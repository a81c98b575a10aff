#include "client/containers/OCDictionary.h"

#include "engine/lua/LuaEnvironment.h"

#include <gtest/gtest.h>

using Engine::Value;

TEST(Bags, ConvertNumbersAndGiveDefaultsForTheRest)
{
    const OCDictionary bag(
        {"half", 2.5f, "more", 3.5, "yes", true, "far", int64_t(1) << 40, "text", "12", "none", nullptr});
    const std::tuple<const char *, int32_t, double, const char *> cases[] = {
        {"half", 2, 2.5, "2.5"}, {"more", 4, 3.5, "3.5"}, {"yes", 7, 7, "True"},
        {"text", 7, 7, "12"},    {"none", 7, 7, ""},      {"missing", 7, 7, "default"},
    };
    for (const auto &[key, whole, number, text] : cases)
    {
        EXPECT_EQ(bag.GetInt(key, 7), whole) << key;
        EXPECT_EQ(bag.GetLong(key, 7), whole) << key;
        EXPECT_EQ(bag.GetFloat(key, 7), float(number)) << key;
        EXPECT_EQ(bag.GetDouble(key, 7), number) << key;
        EXPECT_EQ(bag.GetString(key, "default"), text) << key;
    }
    EXPECT_THROW(bag.GetInt("far", 7), std::out_of_range);
    EXPECT_EQ(bag.GetLong("far", 7), int64_t(1) << 40);
    EXPECT_TRUE(bag.GetBool("yes", false));
    EXPECT_FALSE(bag.GetBool("half", false));
    EXPECT_EQ(bag.GetObject("none", 7), Value());
    EXPECT_EQ(bag.GetObject("missing", 7), Value(7));
    EXPECT_EQ(OCDictionaryData().GetInt(7), 0);
}

TEST(Bags, KeepEntriesAndTheirOrder)
{
    OCDictionary bag({"b", 1, "a", 2, "b", 3});
    const auto entry = bag.GetDataItem("b");
    bag.Change("b", "text");
    EXPECT_EQ(entry->Kind(), OCDictionaryData::DataType::Refrence);
    EXPECT_EQ(bag.GetData<std::string>("b", "default"), "text");
    EXPECT_EQ(bag.GetData("b", std::make_shared<OCDictionary>()), nullptr); // it is something else
    EXPECT_EQ(bag.GetData<std::string>("a", "default"), "default");
    bag.Insert("b", 4);
    EXPECT_EQ(entry->GetString(), "text");
    EXPECT_EQ(bag.GetParamNameList(), (std::vector<std::string>{"b", "a"}));

    const auto recycled = bag.GetDataItem("b");
    bag.OnDeathToPool();
    EXPECT_TRUE(bag.GetParamNameList().empty() && recycled->GetObject().IsNone());
    bag.InsertObject("c", 5);
    EXPECT_EQ(bag.GetDataItem("c"), recycled); // it has waited longest
    EXPECT_EQ(bag.GetInt("c", 0), 5);
    OCDictionaryData::pool.RecoveryAll();
}

TEST(Bags, ServeScripts)
{
    Engine::LuaEnvironment lua;
    lua.Run(R"lua(
        local port = { name = "Goa" }
        local keys = {}
        for i = 1, 40 do keys[#keys + 1], keys[#keys + 2] = "key" .. i, i end
        assert(#OCDictionary(table.unpack(keys)):GetParamNameList() == 40)

        bag = OCDictionary("port", port, "id", 7, "far", 1 << 40, "speed", 2.5, 3, nil)
        assert(bag:GetObject("port") == port and bag:GetInt("id", 0) == 7 and bag:GetInt("speed", 0) == 2)
        assert(bag:Contains("3") and bag:GetObject("3", 5) == nil and bag:GetObject("4", 5) == 5)
        bag:Insert("done", function() return "done" end)
        bag:InsertObject("open", true)
        bag:Change("open", false)
        assert(bag:GetObject("done")() == "done" and bag:GetBool("open", true) == false)
        assert(bag:GetInt("id") == 7 and bag:GetInt("none") == 0 and bag:GetBool("none") == false)
        assert(bag:GetString("id", nil) == "7" and bag:GetString("none", nil) == nil)
        assert(bag:GetFloat("speed", 0) == 2.5 and bag:GetDouble("far", 0) == 2^40 and bag:GetLong("far", 0) == 1 << 40)
        assert(table.concat(bag:GetParamNameList(), " ") == "port id far speed 3 done open")

        for message, arguments in pairs({ ["parameters is not even"] = { "a", 1, "b" }, ["a key must not be null"] = { nil, 1 } }) do
            local made, why = pcall(OCDictionary, table.unpack(arguments, 1, arguments[3] and 3 or 2))
            assert(not made and why:find(message), why)
        end
        assert(OCDictionary():GetString("a", "none") == "none" and not pcall(bag.GetInt, bag, "far", 0))
    )lua",
            "bag");
    const auto bag = lua.Globals().Get<std::shared_ptr<OCDictionary>>("bag");
    using DataType = OCDictionaryData::DataType;
    const std::pair<const char *, DataType> kinds[] = {{"id", DataType::Int},
                                                       {"far", DataType::Long},
                                                       {"speed", DataType::Double},
                                                       {"open", DataType::Bool},
                                                       {"port", DataType::Refrence}};
    for (const auto &[key, kind] : kinds) EXPECT_EQ(bag->GetDataItem(key)->Kind(), kind) << key;
    EXPECT_EQ(bag->GetData("port", Engine::LuaTable()).Get<std::string>("name"), "Goa");
}
