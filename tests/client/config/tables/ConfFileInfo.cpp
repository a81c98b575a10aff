/*
 * Fills a table's settings from JSON through the type's description, and checks that an adapter
 * written as the number 1 is the one the enum calls PbAdapter.
 */
#include "client/config/tables/ConfFileInfo.h"

#include "engine/core/Json.h"
#include "engine/core/TypeOf.h"

#include <gtest/gtest.h>
#include <nlohmann/json.hpp>

TEST(ConfFileInfo, CanStandInAFile)
{
    Quillmark::Tools::ConfFileInfo info;
    Engine::JsonReader::Lenient().Read(Engine::ParseJson(R"({ "IndexColumnNameArray": ["Kind"], "AdapterType": 1 })"),
                                       Engine::TypeOf<Quillmark::Tools::ConfFileInfo>(), &info);
    EXPECT_EQ(info.IndexColumnNameArray, std::vector<std::string>{"Kind"});
    EXPECT_EQ(info.AdapterType, int32_t(Quillmark::Tools::AdapterType::PbAdapter));
}
