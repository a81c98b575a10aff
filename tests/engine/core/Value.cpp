/*
 * Puts C++ values into the engine's variant type and takes them out again, as the same type, as
 * another type and as text. The helpers find a type's description through TypeOf, hand Value a
 * pointer to the source and let it write into a target that already holds something. The enum and
 * the record are described by constants at namespace scope, which are set up before a test runs.
 * The last test changes the locale of the whole process and has to put it back.
 */
#include "Thing.h"

#include "engine/core/Describe.h"
#include "engine/core/Maths.h"

#include <cmath>
#include <gtest/gtest.h>
#include <limits>
#include <locale>
#include <set>

using namespace Engine;

namespace
{
// LARGE needs all 16 bits without a sign: read as int16_t, 60000 would turn negative.
enum class ESize : uint16_t
{
    SMALL = 1,
    LARGE = 60000,
};
const auto sizes = Describe<ESize>("Test.ESize").Members<ESize::SMALL, ESize::LARGE>();

struct Crate
{
    std::string Goods;
    std::vector<int> Counts;
    bool operator==(const Crate &) const = default;
};
const auto crates = Describe<Crate>("Test.Crate").Members<&Crate::Goods, &Crate::Counts>();

// Equal only to itself, so a carried function compares equal only if the very same object comes
// out again.
class Nothing : public Callable
{
public:
    void Call(const Signature &, void *const *, void *) const override {}
    bool Equals(const Callable &aOther) const override { return this == &aOther; }
};

constexpr float INFINITE = std::numeric_limits<float>::infinity();

/// Into a value and out of it again, over what is already there.
template <class T>
EKind Carry(const T &aValue, T aOther = {})
{
    const Type &type = TypeOf<T>();
    const Value value = Value::From(type, &aValue);
    // aOther may start with old content, such as a list holding "old", so a conversion that
    // appended to it would fail the comparison.
    EXPECT_TRUE(value.To(type, &aOther));
    EXPECT_TRUE(aOther == aValue) << "kind " << int(type.Kind) << ": " << value.ToText();
    return type.Kind;
}

// Returns one kind for each type, in the order of T. For float and double, min() is the smallest
// positive normal number, not the most negative one.
template <class... T>
std::vector<EKind> CarryExtremes()
{
    (Carry(std::numeric_limits<T>::min()), ...);
    return {Carry(std::numeric_limits<T>::max())...};
}

/// Without an expected result, the value must not fit, and change nothing.
template <class T>
void ExpectConverted(const Value &aValue, const std::optional<T> &aExpected)
{
    // A refused conversion has to leave this default untouched. An expected 0 looks the same in
    // the target, so only the returned flag tells the two apart.
    T target{};
    EXPECT_EQ(aValue.To(TypeOf<T>(), &target), aExpected.has_value()) << aValue.ToText();
    EXPECT_EQ(target, aExpected.value_or(T{})) << aValue.ToText();
}
}

TEST(Values, HoldEveryKindUnchanged)
{
    const Ref<Thing> thing = New<Thing>();
    const auto numbers =
        CarryExtremes<int8_t, uint8_t, int16_t, uint16_t, int32_t, uint32_t, int64_t, uint64_t, float, double>();
    std::set<EKind> kinds(numbers.begin(), numbers.end());
    // The text is given its length because it has a zero byte inside: a, zero, b, newline and 0xFF
    // make 5. The empty delegate is carried over one that is set, so emptiness must overwrite too.
    kinds.insert({Carry(true), Carry(ESize::LARGE), Carry(std::string("a\0b\n\xFF", 5)),
                  Carry(std::string_view("text")), Carry(Bytes{0, 255}), Carry(Value(2.5f)),
                  Carry<const Class *>(&ClassOf<Vector3>()), Carry(Crate{"tea", {1, 2}}), Carry(thing.Get()),
                  Carry(thing), Carry(std::make_shared<Crate>()), Carry(std::vector<std::string>{"a", "b"}, {"old"}),
                  Carry(std::map<int, float>{{1, 0.5f}}), Carry(Delegate<void()>(std::make_shared<Nothing>())),
                  Carry(Delegate<void()>(), Delegate<void()>([] {})),
                  Carry<std::shared_ptr<const Callable>>(std::make_shared<Nothing>())});
    // Goes by number, so a kind added before FUNCTION fails here until it gets a case above.
    for (int kind = 1; kind <= int(EKind::FUNCTION); ++kind) EXPECT_TRUE(kinds.contains(EKind(kind))) << kind;
    DestroyNow(thing);
    Objects::Sweep();
}

// Small integers are held as int32_t, while an unsigned 32-bit one goes to int64_t, where its
// whole range fits. Whole and fractional numbers stay different even when equal in size, as 1 and
// 1.0 show.
TEST(Values, KeepTheExactKindTheyWereMadeWith)
{
    EXPECT_TRUE(Value(1).If<int32_t>());
    EXPECT_TRUE(Value(uint8_t(1)).If<int32_t>());
    EXPECT_TRUE(Value(1u).If<int64_t>());
    EXPECT_TRUE(Value(1.0f).If<float>());
    EXPECT_TRUE(Value(1.0).If<double>());
    EXPECT_TRUE(Value(true).If<bool>());
    EXPECT_TRUE(Value("1").If<std::string>());
    EXPECT_NE(Value(1), Value(1.0));
    // Two separate allocations with the same numbers: shared plain values are compared by content.
    EXPECT_EQ(Value(std::make_shared<Vector3>(1, 2, 3)), Value(std::make_shared<Vector3>(1, 2, 3)));
    EXPECT_NE(Value(std::make_shared<Crate>()), Value(std::make_shared<Crate>())); // things, not plain values
    const Ref<Thing> thing = New<Thing>();
    // The value does not keep the object alive: once that is destroyed, the same value reads as
    // none and its text is empty.
    const Value value = thing;
    EXPECT_FALSE(value.IsNone());
    DestroyNow(thing);
    EXPECT_TRUE(value.IsNone());
    EXPECT_EQ(value.ToText(), "");
    Objects::Sweep();
}

// Fractions go to the nearest whole number and halves to the even one, so 1.5 and 2.5 both give 2.
// The range counts after rounding: 2147483647.4 still fits, 2147483647.5 becomes 2147483648 and
// does not, while -2147483648.5 goes to the even -2147483648 and fits. Text may have blanks around
// it and one sign, but nothing left over.
TEST(Values, ConvertWhatFitsAndRefuseTheRest)
{
    const std::optional<int32_t> none;
    const std::tuple<Value, std::optional<int32_t>> wholes[] = {{0.5, 0},
                                                                {1.5, 2},
                                                                {2.5f, 2},
                                                                {-0.5, 0},
                                                                {-1.5, -2},
                                                                {2147483647.4, 2147483647},
                                                                {2147483647.5, none},
                                                                {-2147483648.5, -2147483648},
                                                                {3'000'000'000, none},
                                                                {NAN, none},
                                                                {INFINITE, none},
                                                                {true, 1},
                                                                {nullptr, none},
                                                                {"12", 12},
                                                                {" +12\n", 12},
                                                                {"2.5", 2},
                                                                {"12x", none},
                                                                {"", none},
                                                                {"+-1", none},
                                                                {"1e3", 1000},
                                                                {Bytes{49}, none},
                                                                {"99999999999999999999", none}};
    for (const auto &[value, expected] : wholes) ExpectConverted(value, expected);

    ExpectConverted<int64_t>("9007199254740993", 9007199254740993); // more than a double can hold
    ExpectConverted<int64_t>(9.3e18, {});
    // Rounds to 256, one more than the type can hold.
    ExpectConverted<uint8_t>(255.5, {});
    ExpectConverted<uint8_t>(-1, {});
    ExpectConverted<bool>("True", true);
    ExpectConverted<bool>("False", false);
    ExpectConverted<bool>("maybe", {});
    ExpectConverted<float>("0.1", 0.1f);
    ExpectConverted<double>("1e999", {});
    ExpectConverted<std::string>(nullptr, "");
    ExpectConverted<std::string>(2.5f, "2.5");
    ExpectConverted<std::string>(std::make_shared<Crate>(), {});

    ESize large{};
    EXPECT_TRUE(Value("LARGE").To(TypeOf<ESize>(), &large));
    EXPECT_EQ(large, ESize::LARGE);
    EXPECT_FALSE(Value("HUGE").To(TypeOf<ESize>(), &large));
    // More than the 65535 that the enum's underlying type can hold.
    EXPECT_FALSE(Value(70000).To(TypeOf<ESize>(), &large));
    Crate crate;
    EXPECT_FALSE(Value(std::make_shared<Vector3>()).To(TypeOf<Crate>(), &crate));

    // A number that does not fit is out of range; text that is no number, or no value at all, is
    // an invalid argument.
    EXPECT_THROW(Value(3e9).ToInt32(), std::out_of_range);
    EXPECT_THROW(Value("ten").ToInt64(), std::invalid_argument);
    EXPECT_THROW(Value().ToDouble(), std::invalid_argument);
}

TEST(Values, ReadAndWriteNumbersAsOneWouldWhateverTheLocale)
{
    // Swaps the comma and the point and groups digits by three, so text written through the locale
    // would have 1234567.5 as 1.234.567,5.
    struct Comma : std::numpunct<char>
    {
        char do_decimal_point() const override { return ','; }
        char do_thousands_sep() const override { return '.'; }
        std::string do_grouping() const override { return "\3"; }
    };
    // The new locale owns the facet and deletes it. The call returns the locale that was in force,
    // which is needed at the end.
    const std::locale before = std::locale::global(std::locale(std::locale(), new Comma));
    std::setlocale(LC_ALL, "de_DE.UTF-8"); // where it is installed
    // 0.1f has to be written with the precision of a float: widened to double it would show digits
    // beyond 0.1.
    const std::pair<Value, const char *> cases[] = {{0.1f, "0.1"},
                                                    {0.1, "0.1"},
                                                    {1.0f, "1"},
                                                    {100000.0, "100000"},
                                                    {1234567.5, "1234567.5"},
                                                    {1e-5, "0.00001"},
                                                    {1e20, "1e+20"},
                                                    {-2.5e-9, "-2.5e-09"},
                                                    {-7, "-7"},
                                                    {int64_t(1) << 40, "1099511627776"},
                                                    {true, "True"},
                                                    {false, "False"},
                                                    {nullptr, ""},
                                                    {"text", "text"},
                                                    {Bytes{'o', 'k'}, "ok"}};
    for (const auto &[value, text] : cases) EXPECT_EQ(value.ToText(), text);
    EXPECT_EQ(Value("1234.5").ToDouble(), 1234.5);
    // Both settings belong to the process, so tests that run later would inherit them.
    std::setlocale(LC_ALL, "C");
    std::locale::global(before);
}
