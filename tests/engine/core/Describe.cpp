/*
 * Checks descriptions of classes and enums: names drawn from the member pointers, bases, field
 * offsets, overloads, write access and what is refused. The constants at namespace scope build the
 * descriptions before the tests run, and the tests then find them by name or by type. Captain is
 * described ahead of its base Sailor, so links between classes can't depend on the base being
 * there first.
 */
#include "Thing.h"

#include "engine/core/Describe.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace Outer::Inner
{
// Used with a std::pair full of commas, colons and brackets, so that a name cut at the wrong one
// of them would show.
template <class T>
struct Pair
{
    T First{};
    void Swap(std::pair<T, int> &&) {}
};

struct Variant
{
    union
    {
        int Whole = 0;
        float Part;
    };
    // Since C++17 noexcept is part of the function's type, so such a method needs to be accepted
    // as well.
    static void Reset() noexcept {}
};

template <class T, int N>
int Count(T (&&)[N])
{
    return N;
}
}

namespace
{
// The small signed type and the negative value show whether the sign survives: CALM must be read
// as -3.
enum class EMood : int8_t
{
    CALM = -3,
    WILD,
};

struct Swimmer
{
    virtual ~Swimmer() = default;
    int Depth = 7;
};

// Swimmer is the second base, so the offset of Depth has to count from the start of the Sailor and
// not from that of the Swimmer.
struct Sailor : Thing, Swimmer
{
    float Speed = 1;
    const int Born = 1492;
    static constexpr int MOST = 12;
    static inline int Count = 3;

    const std::string &Mate() const { return mMate; }
    void SetMate(const std::string &aMate) { mMate = aMate; }
    int Load(int aWeight) { return aWeight; }
    std::string Load(const std::string &aGoods, int aCrates) { return aGoods + std::to_string(aCrates); }

private:
    std::string mMate = "Bo";
};

struct Captain : Sailor
{
};

constexpr auto LOAD_WEIGHT = static_cast<int (Sailor::*)(int)>(&Sailor::Load);
constexpr auto LOAD_GOODS = static_cast<std::string (Sailor::*)(const std::string &, int)>(&Sailor::Load);

// The derived class comes first: descriptions don't depend on their order.
const auto captain = Describe<Captain, Sailor>("Test.Captain");
const auto sailor = Describe<Sailor, Thing>("Test.Sailor")
                        .Members<&Sailor::Speed, &Sailor::Born, &Sailor::MOST, &Sailor::Count, &Sailor::Depth,
                                 LOAD_WEIGHT, LOAD_GOODS>()
                        .Defaults<LOAD_GOODS>({5})
                        .Property<&Sailor::Mate, &Sailor::SetMate>();
const auto thing = Describe<Thing, Object>("Test.Thing");
const auto mood = Describe<EMood>("Test.EMood").Members<EMood::CALM, EMood::WILD>();

// Adds the field's offset to the start of the object. The name must exist, T must be the field's
// exact type and aThing must point to the whole object, since nothing is checked.
template <class T>
T ReadField(const Class &aClass, std::string_view aName, void *aThing)
{
    return *reinterpret_cast<T *>(static_cast<std::byte *>(aThing) + aClass.Find(aName)->Offset);
}
}

TEST(Descriptions, TakeNamesFromTheMembersThemselves)
{
    using namespace Outer::Inner;
    using Texts = Pair<std::pair<std::string, const char *>>;
    const std::pair<std::string_view, std::string_view> cases[] = {
        {NameOf<&Texts::First>(), "First"},      {NameOf<&Texts::Swap>(), "Swap"},
        {NameOf<&Variant::Part>(), "Part"},      {NameOf<&Variant::Reset>(), "Reset"},
        {NameOf<&Count<int, 3>>(), "Count"},     {NameOf<&Sailor::Count>(), "Count"},
        {NameOf<&Sailor::SetMate>(), "SetMate"}, {NameOf<LOAD_GOODS>(), "Load"},
        {NameOf<EMood::WILD>(), "WILD"},         {SourceNameOf<Variant>(), "Outer::Inner::Variant"},
    };
    for (const auto &[name, expected] : cases) EXPECT_EQ(name, expected);
}

TEST(Descriptions, KnowBasesFieldsAndConstants)
{
    const Class &type = *Class::Named("Test.Captain");
    EXPECT_EQ(&type, &ClassOf<Captain>());
    EXPECT_EQ(type.ShortName(), "Captain");
    EXPECT_TRUE(type.Is(ClassOf<Object>()));
    EXPECT_FALSE(ClassOf<Sailor>().Is(type));

    const Ref<Captain> ann = New<Captain>();
    ann->Speed = 2.5f;
    EXPECT_EQ(&ann->Type(), &type);
    EXPECT_EQ(ReadField<float>(type, "Speed", ann.Get()), 2.5f);
    EXPECT_EQ(ReadField<int>(type, "Depth", ann.Get()), 7);
    std::string mate = "Cy";
    // A property has no offset to write to; the value goes by its address through SetMate.
    type.Find("Mate")->Write(ann.Get(), &mate);
    EXPECT_EQ(ann->Mate(), "Cy");
    int count = 9;
    // A static field belongs to no object, so null will do. The 9 stays for the rest of the
    // process.
    type.Find("Count")->Write(nullptr, &count);
    EXPECT_EQ(Sailor::Count, 9);

    // InstanceId isn't among the members listed here; it is found through the bases.
    const std::pair<const char *, bool> writable[] = {{"Speed", true}, {"Count", true}, {"Mate", true},
                                                      {"Born", false}, {"MOST", false}, {"InstanceId", false}};
    for (const auto &[name, expected] : writable) EXPECT_EQ(type.Find(name)->CanWrite(), expected) << name;
    EXPECT_EQ(type.Find("Load")->Functions.size(), 2u);
    EXPECT_EQ(ClassOf<EMood>().Find("CALM")->Number, -3);
    DestroyNow(ann);
    Objects::Sweep();
}

TEST(Descriptions, RefuseWhatCantWork)
{
    // The described base Thing comes second here, so it doesn't share the object's address, and
    // the description is refused.
    struct Second : Swimmer, Thing
    {
    };
    EXPECT_THROW((Describe<Second, Thing>("Test.Second")), std::logic_error);
    // captain was described without members of its own, so it has no Load to give defaults to.
    EXPECT_THROW(captain.Defaults<LOAD_WEIGHT>({1}), std::logic_error);
    EXPECT_EQ(Class::Named("Test.Second"), nullptr);
}
