#include "client/sdk/JsonWrapper.h"

#include "engine/core/Describe.h"
#include "engine/scene/Component.h"
#include "tests/support/Console.h"

#include <gtest/gtest.h>
#include <nlohmann/json.hpp>

using namespace Engine;

namespace
{
struct Reef
{
    int32_t Depth = 0;
    std::string Name;
    int32_t Weight = 0;
};
const auto description = Describe<Reef>("Test.Reef").Members<&Reef::Depth, &Reef::Name, &Reef::Weight>();
}

TEST(JsonWrapper, WritesRecordsAndReadsThemBack)
{
    const std::vector<Reef> reefs{{1, "reef", 5}, {2, "", -1}};
    const std::string text = JsonWrapper::SerializeObject(reefs);
    EXPECT_EQ(text, R"([{"Depth":1,"Name":"reef","Weight":5},{"Depth":2,"Name":"","Weight":-1}])");
    const auto read = JsonWrapper::DeserializeObject<std::vector<Reef>>(text);
    ASSERT_EQ(read.size(), 2);
    EXPECT_EQ(read[0].Name, "reef");
    EXPECT_EQ(read[1].Weight, -1);

    const Value value = JsonWrapper::DeserializeObject(R"({"depth": 3, "else": 1})", ClassOf<Reef>());
    EXPECT_EQ(static_cast<const Reef *>(value.If<Boxed>()->Data.get())->Depth, 3);
    EXPECT_EQ(JsonWrapper::DeserializeObject<Json>(R"({"a": {"b": 2}})")["a"]["b"], 2);
    EXPECT_EQ(JsonWrapper::SerializeObject(Json{{"content", "a \"line\""}}), R"({"content":"a \"line\""})");
    EXPECT_THROW(JsonWrapper::DeserializeObject<Reef>("{"), JsonError);
    EXPECT_THROW(JsonWrapper::DeserializeObject("{}", ClassOf<Component>()), JsonError);
}

TEST(JsonWrapper, LogsWhatCantBeWritten)
{
    const ExpectedLine message("Error Message:\n"), trace("Error StackTrace:\n"), value("object value:\nTest.Reef");
    EXPECT_EQ(JsonWrapper::SerializeObject(Reef{1, "\xFF", 0}), "");
}
