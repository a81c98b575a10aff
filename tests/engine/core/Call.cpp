/*
 * Calls described methods by name with loosely typed values and checks which overload is chosen,
 * how arguments and results are converted, and what is thrown when nothing fits. The descriptions
 * are built at namespace scope, so they stand before the tests run. The fixture's Call passes each
 * request to a Porter made for that test alone, so its Depth starts at 7 every time.
 */
#include "Thing.h"

#include "engine/core/Call.h"
#include "engine/core/Describe.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace
{
struct Cargo
{
    int Weight = 0;
};

struct Diver
{
    virtual ~Diver() = default;
    int Depth = 7;
    int Dive(int aMetres) { return Depth += aMetres; }
};

// Diver is the second base, so Dive has to be given the address of that part and not the Porter's
// own.
struct Porter : Thing, Diver
{
    std::string Take(int aNumber) { return "int " + std::to_string(aNumber); }
    std::string Take(double aNumber) { return "double " + std::to_string(int(aNumber)); }
    std::string Take(const std::string &aText) { return "text " + aText; }
    std::string Take(const std::string &aText, int aCount) { return aText + std::to_string(aCount); }
    int Fill(Cargo &aCargo) { return aCargo.Weight += 10; }
    const std::string &Follow(Object &aWhom) { return aWhom.Name(); }
    Cargo Drop() { return {33}; }
    void Fail() { throw std::runtime_error("too heavy"); }
    static Bytes Copy(const Bytes &aBytes) { return aBytes; }
};

// Picks one overload by its parameters, since the bare name Take would be ambiguous as a template
// argument.
template <class... Args>
using Taking = std::string (Porter::*)(Args...);
constexpr auto TAKE_INT = static_cast<Taking<int>>(&Porter::Take);
constexpr auto TAKE_DOUBLE = static_cast<Taking<double>>(&Porter::Take);
constexpr auto TAKE_TEXT = static_cast<Taking<const std::string &>>(&Porter::Take);
constexpr auto TAKE_TWO = static_cast<Taking<const std::string &, int>>(&Porter::Take);

const auto cargo = Describe<Cargo>("Test.Cargo").Members<&Cargo::Weight>();
// With the default, a lone text fits TAKE_TWO as well and would turn "7" into "74"; the tests
// expect "text 7" from the overload that needs no default.
const auto porter = Describe<Porter, Object>("Test.Porter")
                        .Members<TAKE_INT, TAKE_DOUBLE, TAKE_TEXT, TAKE_TWO, &Porter::Fill, &Porter::Follow,
                                 &Porter::Drop, &Porter::Fail, &Porter::Copy, &Porter::Dive>()
                        .Defaults<TAKE_TWO>({4});
}

class Calls : public testing::Test
{
protected:
    void TearDown() override
    {
        DestroyNow(Target);
        Objects::Sweep();
    }
    Value Call(std::string_view aMethod, const std::vector<Value> &aArguments = {})
    {
        return CallByName(*Target, aMethod, aArguments);
    }

    const Ref<Porter> Target = New<Porter>();
};

TEST_F(Calls, ChooseTheOverloadByTheArguments)
{
    // A whole float goes to the int overload while a double keeps its own; in {2, 3} the first
    // number becomes text, hence "2" + "3".
    const std::pair<std::vector<Value>, const char *> cases[] = {
        {{7}, "int 7"},    {{7.0}, "double 7"}, {{"7"}, "text 7"},  {{Value(7.0f)}, "int 7"},
        {{true}, "int 1"}, {{"a", 2}, "a2"},    {{"a", "3"}, "a3"}, {{2, 3}, "23"}};
    for (const auto &[arguments, expected] : cases) EXPECT_EQ(Call("Take", arguments).ToText(), expected);
}

TEST_F(Calls, PassAndGiveWhateverIsDescribed)
{
    // The value shares this Cargo instead of copying it, so Fill's 5 + 10 is seen in load too.
    const auto load = std::make_shared<Cargo>(Cargo{5});
    EXPECT_EQ(Call("Fill", {load}), Value(15));
    EXPECT_EQ(load->Weight, 15);
    EXPECT_EQ(Call("Follow", {Target}), Value("Thing"));
    const Value dropped = Call("Drop", {1}); // it needs none
    EXPECT_EQ(static_cast<Cargo *>(dropped.If<Boxed>()->Data.get())->Weight, 33);
    EXPECT_EQ(Call("Copy", {Bytes{1, 0, 2}}), Value(Bytes{1, 0, 2}));
    EXPECT_EQ(Call("Dive", {3}), Value(10)); // a method of the second base
    EXPECT_EQ(Target->Depth, 10);
}

TEST_F(Calls, SayWhatDoesNotFit)
{
    // What the method itself throws comes through as it is, unlike the std::invalid_argument for
    // calls that don't fit.
    EXPECT_THROW(Call("Fail"), std::runtime_error);
    const std::pair<const char *, std::vector<Value>> cases[] = {
        {"Sing", {}}, {"Fill", {}}, {"Fill", {nullptr}}, {"Fill", {Target}}, {"Dive", {"deep"}}};
    for (const auto &[method, arguments] : cases) try
        {
            Call(method, arguments);
            ADD_FAILURE() << method;
        }
        catch (const std::invalid_argument &error)
        {
            EXPECT_NE(std::string(error.what()).find("Test.Porter has no method \"" + std::string(method)),
                      std::string::npos);
        }
}
