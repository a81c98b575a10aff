/*
 * Writes described C++ values as JSON, reads them back and compares, then feeds the reader texts
 * that are foreign, wrong or huge. The descriptions made at start-up tell JsonWriter and
 * JsonReader which fields a type has, and both get from their caller a function that turns objects
 * into names or names into objects. Faults arrive as JsonError, whose text begins with the path to
 * the bad value, so most tests compare whole messages. The last tests look at the Json type
 * itself, at the limit on nesting and at finding the line of a path.
 */
#include "engine/core/Json.h"

#include "Thing.h"

#include "engine/core/Describe.h"
#include "engine/core/JsonWriter.h"
#include "engine/core/Maths.h"

#include <gtest/gtest.h>
#include <nlohmann/json.hpp>

using namespace Engine;

namespace
{
// The gap between 0 and 5 matters: ESail(3) is a value without a name, which the writer must
// refuse.
enum class ESail : uint8_t
{
    JIB,
    MAIN = 5,
};

struct Hull
{
    int64_t Planks = 0;
    std::shared_ptr<Hull> Spare;

    bool operator==(const Hull &) const = default;
};

// Holds one field for each kind of value the reader and writer must handle. The fields of Hull
// come first in written text, but last in the list of names that a fault gives.
struct Ship : Hull
{
    std::string Name;
    float Draught = 0;
    uint64_t Number = 0;
    ESail Sail = ESail::JIB;
    std::vector<Vector2> Course;
    std::map<ESail, int32_t> Reefs;
    std::unordered_map<int32_t, std::string> Crew;
    Color Flag;
    Quaternion Heading{1, 0, 0, 0};
    Value Cargo;
    const Class *Kind = nullptr;
    Ref<Thing> Captain;
    Delegate<void()> Sunk;
    // Described like the other members, yet it belongs to no single Ship: the reader passes over
    // it, and the list of known fields leaves it out.
    static int32_t Fleet;

    bool Afloat() const { return mAfloat; }
    void SetAfloat(bool aAfloat) { mAfloat = aAfloat; }

private:
    bool mAfloat = true;
};

int32_t Ship::Fleet = 1;

const auto sailType = Describe<ESail>("JsonTest.Sail").Members<ESail::JIB, ESail::MAIN>();
const auto hullType = Describe<Hull>("JsonTest.Hull").Members<&Hull::Planks, &Hull::Spare>();
const auto shipType =
    Describe<Ship, Hull>("JsonTest.Ship")
        .Members<&Ship::Name, &Ship::Draught, &Ship::Number, &Ship::Sail, &Ship::Course, &Ship::Reefs, &Ship::Crew,
                 &Ship::Flag, &Ship::Heading, &Ship::Cargo, &Ship::Kind, &Ship::Captain, &Ship::Sunk, &Ship::Fleet>()
        .Property<&Ship::Afloat, &Ship::SetAfloat>();

// Can be read from a number, from a list or from an object, as its constructors and fields allow.
// A list of two numbers fits the first constructor, a list of points the last.
struct Breeze
{
    float Least = 0, Most = 0;
    std::vector<Vector2> Gusts;

    Breeze() = default;
    Breeze(float aLeast, float aMost) : Least(aLeast), Most(aMost) {}
    Breeze(float aForce) : Breeze(aForce, aForce) {}
    Breeze(std::vector<Vector2> aGusts) : Gusts(std::move(aGusts)) {}
};
const auto breezeType = Describe<Breeze>("JsonTest.Breeze")
                            .Constructor<float, float>()
                            .Constructor<float>()
                            .Constructor<std::vector<Vector2>>()
                            .Members<&Breeze::Least, &Breeze::Most, &Breeze::Gusts>();

// Gives the message of a JsonError, or an empty text if the step went well. Exceptions of other
// types pass through and fail the test.
std::string FaultIn(const std::function<void()> &aStep)
{
    try
    {
        aStep();
    }
    catch (const JsonError &error)
    {
        return error.what();
    }
    return {};
}
}

TEST(Json, ReadsWhatItWrote)
{
    Ref<Thing> captain = New<Thing>("Ann");
    Ship written;
    written.Planks = int64_t(1) << 60;
    written.Spare = std::make_shared<Hull>(Hull{3, nullptr});
    written.Name = "Zoë \"II\"";
    written.Draught = 0.1f;
    // Too large for int64_t and not exact as a double, so it survives only if unsigned numbers
    // keep a path of their own.
    written.Number = UINT64_MAX;
    written.Sail = ESail::MAIN;
    written.Course = {{1, 2.5f}, {-3, 1e-20f}};
    written.Reefs = {{ESail::JIB, 1}, {ESail::MAIN, 2}};
    written.Crew = {{7, "Bo"}};
    written.Flag = {0.2f, 0.3f, 0.4f, 0.5f};
    written.Heading = FromEuler({10, 20, 30});
    written.Cargo = 12;
    written.Kind = &ClassOf<Ship>();
    written.Captain = captain;
    written.SetAfloat(false);
    // Objects are written as a name only. The reader below must understand the same form, here
    // "@Ann", to find the captain again.
    const JsonWriter writer([](const Object &aObject) { return "@" + aObject.Name(); });
    const std::string text = writer.Write(TypeOf<Ship>(), &written).dump();
    EXPECT_TRUE(
        text.starts_with(R"({"Planks":1152921504606846976,"Spare":{"Planks":3,"Spare":null},"Name":"Zoë \"II\"",)"
                         R"("Draught":0.1,"Number":18446744073709551615,"Sail":"MAIN","Course":[{"x":1.0,)"))
        << text;

    Ship read;
    // Starts with a class other than the written one, so that the comparison below shows that Kind
    // was really read.
    read.Kind = &ClassOf<Hull>();
    JsonReader([&](const std::string &aText, const Class &) { return aText == "@Ann" ? captain.Get() : nullptr; })
        .Read(ParseJson(text), TypeOf<Ship>(), &read);
    EXPECT_EQ(read.Planks, written.Planks);
    EXPECT_EQ(*read.Spare, *written.Spare);
    EXPECT_EQ(read.Name, written.Name);
    EXPECT_EQ(read.Draught, written.Draught);
    EXPECT_EQ(read.Number, written.Number);
    EXPECT_EQ(read.Sail, written.Sail);
    EXPECT_EQ(read.Course, written.Course);
    EXPECT_EQ(read.Reefs, written.Reefs);
    EXPECT_EQ(read.Crew, written.Crew);
    EXPECT_EQ(read.Flag, written.Flag);
    EXPECT_EQ(read.Heading, written.Heading);
    EXPECT_EQ(read.Cargo, written.Cargo);
    EXPECT_EQ(read.Kind, written.Kind);
    EXPECT_EQ(read.Captain, captain);
    EXPECT_FALSE(read.Afloat());
    DestroyNow(captain);
}

TEST(Json, NamesWhatItCantWrite)
{
    const auto faultIn = [](const auto &aThing)
    { return FaultIn([&] { JsonWriter().Write(TypeOf<decltype(aThing)>(), &aThing); }); };

    Ship ship;
    ship.Course = {{0, 0}, {0, INFINITY}};
    EXPECT_EQ(faultIn(ship), "Course[1].y: JSON has no number inf");
    ship.Course.clear();
    ship.Sail = ESail(3);
    EXPECT_EQ(faultIn(ship), "Sail: 3 is no JsonTest.Sail");
    ship.Sail = ESail::JIB;
    // The second reference is needed to end the object later. Once it has ended, ship.Captain
    // counts as none and can be written without a fault.
    const Ref<Thing> captain = ship.Captain = New<Thing>("Ann");
    EXPECT_EQ(faultIn(ship), "Captain: Ann (Test.Thing) is no data");
    DestroyNow(captain);
    EXPECT_EQ(faultIn(ship), "");

    Hull endless;
    endless.Spare = std::make_shared<Hull>();
    // The spare is now its own spare. A writer that merely followed the pointers would never come
    // to an end.
    endless.Spare->Spare = endless.Spare;
    EXPECT_TRUE(faultIn(endless).ends_with("holds itself"));
    // Breaks the circle, as shared pointers that hold each other would never free the Hull.
    endless.Spare->Spare = nullptr;
}

TEST(Json, ReadsWhatOthersWroteLeniently)
{
    // Names match whatever their case, the unknown "masts" is skipped, null leaves the crew as it
    // was, and the shared Fleet stays 1. "@hold" remains a text, since Cargo takes any value and a
    // lenient reader looks up no objects.
    constexpr const char *TEXT =
        R"({"name": "Gull", "DRAUGHT": 2, "crew": null, "masts": [1, {}], "Fleet": 7, "Cargo": "@hold"})";
    Ship ship;
    ship.Crew = {{1, "Ann"}};
    JsonReader::Lenient().Read(ParseJson(TEXT), TypeOf<Ship>(), &ship);
    EXPECT_EQ(ship.Name, "Gull");
    EXPECT_EQ(ship.Draught, 2);
    EXPECT_EQ(Ship::Fleet, 1);
    EXPECT_EQ(ship.Crew.size(), 1);
    EXPECT_EQ(ship.Cargo, Value("@hold"));

    const auto faultOf = [&](const JsonReader &aReader, const char *aText)
    { return FaultIn([&] { aReader.Read(ParseJson(aText), TypeOf<Ship>(), &ship); }); };
    // The path repeats the spelling of the text, "name", and not that of the field.
    EXPECT_EQ(faultOf(JsonReader::Lenient(), R"({"name": {}})"), "name: must be a text");
    EXPECT_EQ(faultOf(JsonReader::Lenient(), R"({"Captain": "Ann"})"), "Captain: no object can be named here");
    // A reader made with a function for objects is strict: here a name that differs only in case
    // is already a fault.
    const JsonReader exact([](const std::string &, const Class &) { return nullptr; });
    EXPECT_EQ(faultOf(exact, R"({"name": "Gull"})"),
              "name: JsonTest.Ship has no such field, only Name, Draught, Number, Sail, Course, Reefs, Crew, Flag, "
              "Heading, Cargo, Kind, Captain, Sunk, Afloat, Planks, Spare");
}

TEST(Json, TakesOneKindForAnotherLeniently)
{
    const auto read = [](const std::string &aText)
    {
        Ship ship;
        // A crew to begin with, so that the empty list further down has something to clear.
        ship.Crew = {{1, "Ann"}};
        JsonReader::Lenient().Read(ParseJson(aText), TypeOf<Ship>(), &ship);
        return ship;
    };
    const std::pair<const char *, const char *> names[] = {{"3", "3"},
                                                           {"-2.5", "-2.5"},
                                                           {"true", "true"},
                                                           {"\"3\"", "3"},
                                                           {"18446744073709551615", "18446744073709551615"}};
    for (const auto &[json, name] : names) EXPECT_EQ(read(std::string(R"({"Name": )") + json + "}").Name, name);
    // Only conversions that lose nothing are allowed: 12.0 becomes 12, while 1.5 throws below. An
    // empty text counts as 0.
    const std::pair<const char *, int64_t> planks[] = {{"\"12\"", 12}, {"12.0", 12}, {"true", 1}, {"\"\"", 0}};
    for (const auto &[json, count] : planks)
        EXPECT_EQ(read(std::string(R"({"Planks": )") + json + "}").Planks, count) << json;
    // Afloat is true in a new Ship, so false can only come from the text.
    for (const char *json : {"0", "\"0\"", "\"false\"", "false"})
        EXPECT_FALSE(read(std::string(R"({"Afloat": )") + json + "}").Afloat()) << json;

    // Where one value is expected, a list stands for its first element, and an empty list for
    // none.
    EXPECT_EQ(read(R"({"Spare": [{"Planks": 7}, {"Planks": 8}]})").Spare->Planks, 7);
    EXPECT_FALSE(read(R"({"Spare": []})").Spare);
    EXPECT_EQ(read(R"([{"Name": "Gull"}])").Name, "Gull");
    EXPECT_TRUE(read(R"({"Crew": []})").Crew.empty()) << "some can't tell an empty object from an empty list";
    EXPECT_THROW(read(R"({"Planks": 1.5})"), JsonError);
    EXPECT_THROW(read(R"({"Planks": "many"})"), JsonError);
}

TEST(Json, TakesForARecordWhatItsConstructorsTake)
{
    // Text, then the expected Least, Most, number of gusts and fault. After a fault the Breeze
    // must still have its first values, hence the zeros. The path counts from 0 through nested
    // lists: "[1][1]" is the "x" in [3, "x"].
    const std::tuple<const char *, float, float, size_t, const char *> cases[] = {
        {"5", 5, 5, 0, ""},
        {"[1, 3]", 1, 3, 0, ""},
        {"[[1, 2], [3, 4], [5, 6]]", 0, 0, 3, ""},
        {R"({ "Most": 3 })", 0, 3, 0, ""},
        {R"("strong")", 0, 0, 0, "must be an object with fields of JsonTest.Breeze"},
        {R"([1, "x"])", 0, 0, 0, "[1]: must be a number"},
        {R"([[1, 2], [3, "x"], [5, 6]])", 0, 0, 0, "[1][1]: must be a number"},
    };
    const JsonReader reader([](const std::string &, const Class &) { return nullptr; });
    for (const auto &[text, least, most, gusts, fault] : cases)
    {
        Breeze breeze;
        EXPECT_EQ(FaultIn([&, &json = text] { reader.Read(ParseJson(json), TypeOf<Breeze>(), &breeze); }), fault)
            << text;
        EXPECT_EQ(std::tuple(breeze.Least, breeze.Most, breeze.Gusts.size()), std::tuple(least, most, gusts)) << text;
    }
}

TEST(Json, RefusesTextsThatWouldOverflowTheStack)
{
    const std::string deep(1'000'000, '[');
    // Only brackets that open a list count. A quote inside a comment starts no text, so the
    // brackets after it still count. In the fourth case the escaped quote keeps the text open and
    // "//" within quotes starts no comment, which leaves a depth of 1. Depth 900 must still be
    // read.
    const std::pair<std::string, bool> cases[] = {
        {deep + std::string(deep.size(), ']'), false},
        {"/* \" */ " + deep, false},
        {"// \"\n" + deep, false},
        {"[\"\\\"" + deep + "\", /*[*/ \"//\"] // " + deep, true},
        {std::string(900, '[') + std::string(900, ']'), true},
    };
    for (const auto &[text, isRead] : cases)
    {
        const std::string fault = FaultIn([&json = text] { ParseJson(json); });
        EXPECT_EQ(fault, isRead ? "" : "it is nested too deeply") << text.substr(0, 20);
    }
}

TEST(Json, FindsEachOfManyMembersInTheirOrder)
{
    constexpr int MANY = 200'000;
    std::string text = "{";
    // Counts down from 199999 to 0, so that a parser that sorted the names would give another text
    // than the one it got.
    for (int i = MANY; i--;) text += '"' + std::to_string(i) + "\":" + std::to_string(i) + (i ? "," : "}");
    Json json = ParseJson(text);
    EXPECT_EQ(json.dump(), text);
    // For 3, the members go in as 2, 1, 0. Erasing "1" leaves 2, 0; assigning to "2" and "0" keeps
    // their places, and "new" goes to the end. One is gone and one came, so the size is 3 again.
    for (const int few : {3, 40})
    {
        Json copy = Json::object();
        for (int i = few; i--;) copy[std::to_string(i)] = i;
        copy.erase("1");
        copy["2"] = "two";
        copy.update({{"new", 5}, {"0", "zero"}});
        // The copy must have members of its own, or clearing the first object would empty this one
        // too.
        const Json other = copy;
        copy.clear();
        EXPECT_EQ(other.size(), size_t(few));
        EXPECT_FALSE(other.contains("1") || copy.contains("2"));
        EXPECT_EQ(other["2"], "two");
        EXPECT_TRUE(other.dump().ends_with(R"("2":"two","0":"zero","new":5})")) << other.dump();
    }
    // Searching from the front each time would take about 200'000 * 100'000 = 2 * 10^10
    // comparisons, so this also needs a quick way to find a name.
    for (int i = 0; i < MANY; ++i) ASSERT_EQ(json[std::to_string(i)], i);
}

TEST(JsonText, FindsTheLineOfAPlace)
{
    constexpr std::string_view TEXT = "// a ship\n{\n  \"name\": \"Ann\", \"list\": [\n    1, { \"b\": 2,\n      "
                                      "\"c\": [] },\n    [ {} ]\n  ],\n  \"listing\": 3\n}";
    // A place that doesn't exist gets the line of the nearest part that does: "list[1].none" gives
    // 4, where list[1] begins, and "nowhere" gives 1. "listing" must not be taken for "list", with
    // which it begins.
    const std::pair<const char *, int32_t> cases[] = {
        {"", 1},          {"name", 3},       {"list", 3},    {"list[0]", 4},      {"list[1]", 4}, {"list[1].b", 4},
        {"list[1].c", 5}, {"list[2][0]", 6}, {"listing", 8}, {"list[1].none", 4}, {"nowhere", 1}};
    for (const auto &[place, line] : cases) EXPECT_EQ(FindLine(TEXT, place), line) << place;
}
