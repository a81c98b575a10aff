#include "client/containers/C2KeyDictionary.h"
#include "client/containers/CDictionary.h"
#include "client/containers/CHashSet.h"

#include "engine/core/Maths.h"

#include <gtest/gtest.h>
#include <map>
#include <random>
#include <set>

using namespace Quillmark::Generic;
using Engine::Value;

namespace
{
template <class C>
std::vector<typename C::Element> ElementsOf(const C &aContainer)
{
    std::vector<typename C::Element> elements;
    Cursor cursor;
    for (typename C::Element element; aContainer.Next(cursor, element);) elements.push_back(element);
    return elements;
}

/// Few enough to meet often, and spread over all bits.
template <class T>
T AnyKey(std::mt19937 &aRandom)
{
    const auto number = int64_t(aRandom() % 3000) - 1000;
    if constexpr (std::is_same_v<T, std::string>) return std::to_string(number);
    else if constexpr (std::is_same_v<T, Value>)
        return number % 3 ? Value(number / 2.0) : Value(std::to_string(number));
    else return T(uint64_t(number) << (number % 2 ? 0 : sizeof(T) * 4));
}

template <class T>
struct Less
{
    bool operator()(const T &aLeft, const T &aRight) const
    {
        if constexpr (!std::is_same_v<T, Value>) return aLeft < aRight;
        else
            return std::pair(aLeft.Inside().index(), aLeft.ToText()) <
                   std::pair(aRight.Inside().index(), aRight.ToText());
    }
};

template <class T>
class HashSets : public testing::Test
{
};
using ElementTypes = testing::Types<int32_t, int64_t, std::string, Value>;
TYPED_TEST_SUITE(HashSets, ElementTypes);
}

TYPED_TEST(HashSets, DoAsTheStandardOnesDo)
{
    std::mt19937 random(7);
    CHashSet<TypeParam> set;
    std::set<TypeParam, Less<TypeParam>> model;
    for (int step = 0; step < 30000; ++step)
    {
        const auto item = AnyKey<TypeParam>(random);
        const bool grows = step / 5000 % 2 == 0;
        if (random() % 4 < (grows ? 3u : 1u)) ASSERT_EQ(set.Add(item), model.insert(item).second);
        else ASSERT_EQ(set.Remove(item), model.erase(item) == 1);
        ASSERT_EQ(set.Count(), int32_t(model.size()));
        const auto other = AnyKey<TypeParam>(random);
        ASSERT_EQ(set.Contains(other), model.contains(other));
        if (step % 5000 != 0) continue;
        const auto elements = ElementsOf(set);
        ASSERT_EQ(elements.size(), model.size());
        ASSERT_EQ((std::set<TypeParam, Less<TypeParam>>(elements.begin(), elements.end())), model);
        if (step == 20000)
        {
            set.Clear();
            model.clear();
        }
    }
}

TEST(HashContainers, DictionariesDoAsTheStandardOnesDo)
{
    std::mt19937 random(8);
    CDictionary<int32_t, int32_t> dictionary;
    C2KeyDictionary<int32_t, int32_t, int32_t> pairs;
    std::map<int32_t, int32_t> model;
    for (int32_t step = 0; step < 50000; ++step)
    {
        const auto key = int32_t(random() % 2000), row = key / 50, column = key % 50;
        if (random() % 3)
        {
            dictionary.Item(key, step);
            pairs.Add(row, column, step);
            model[key] = step;
        }
        else
        {
            const bool removed = model.erase(key);
            ASSERT_EQ(dictionary.Remove(key), removed);
            ASSERT_EQ(pairs.Remove(row, column), removed);
        }
        const auto other = int32_t(random() % 2000);
        const auto found = model.find(other);
        int32_t value = -1, pairValue = -1;
        ASSERT_EQ(dictionary.TryGetValue(other, value), found != model.end());
        ASSERT_EQ(pairs.TryGetValue(other / 50, other % 50, pairValue), found != model.end());
        ASSERT_EQ(value, found == model.end() ? 0 : found->second);
        ASSERT_EQ(pairValue, value);
    }
    EXPECT_EQ(pairs.Count(), int32_t(model.size()));
    std::map<int32_t, int32_t> entries;
    for (const auto &[key, value] : ElementsOf(dictionary)) entries[key] = value;
    EXPECT_EQ(entries, model);
    EXPECT_TRUE(dictionary.ContainsValue(model.begin()->second));
    EXPECT_FALSE(pairs.ContainsValue(-1));
}

TEST(HashContainers, EnumerateBySlotsAndNoticeChanges)
{
    CHashSet_Int32 set;
    for (const int32_t item : {5, 0, INT32_MIN, 7}) set.Add(item);
    set.Remove(0);
    set.Remove(5);
    set.Add(9);
    EXPECT_EQ(ElementsOf(set), (std::vector{9, INT32_MIN, 7})); // in the slot that came free last

    Cursor cursor;
    int32_t item = 0;
    set.Add(1);
    EXPECT_TRUE(set.Next(cursor, item));
    set.Add(1);
    set.Remove(100);
    EXPECT_TRUE(set.Next(cursor, item)); // nothing has changed
    set.Remove(1);
    EXPECT_THROW(set.Next(cursor, item), std::logic_error);
    set.Clear();
    EXPECT_FALSE(set.Next(cursor, item));
    set.Add(1);
    EXPECT_FALSE(set.Next(cursor, item));

    CDictionary<int32_t, int32_t> dictionary;
    for (int32_t i = 0; i < 40; ++i) dictionary.Add(i * 11, i);
    Cursor place;
    decltype(dictionary)::Element entry;
    EXPECT_TRUE(dictionary.Next(place, entry));
    dictionary.Item(0, 100); // a new value counts as a change, but moves nothing
    EXPECT_THROW(dictionary.Next(place, entry), std::logic_error);
    EXPECT_EQ(ElementsOf(dictionary).front().value, 100);
    EXPECT_EQ(ElementsOf(dictionary).back().key, 39 * 11);
}

TEST(HashContainers, RefuseWhatTheyCantDo)
{
    CDictionary<Value, Value> dictionary;
    dictionary.Add("a", 1);
    EXPECT_THROW(dictionary.Add("a", 2), std::invalid_argument);
    EXPECT_EQ(dictionary.Item("a"), Value(1));
    EXPECT_THROW(dictionary.Item("b"), std::out_of_range);
    EXPECT_THROW(dictionary.Item(nullptr, 1), std::invalid_argument);
    EXPECT_EQ(ElementsOf(dictionary)[0].ToString(), "[a, 1]");

    C2KeyDictionary<Value, Value, Value> pairs;
    pairs.Add("a", "b", nullptr);
    EXPECT_FALSE(pairs.ContainsKey("b", "a"));
    EXPECT_TRUE(pairs.ContainsValue(nullptr));
    EXPECT_EQ(ElementsOf(pairs)[0].ToString(), "[a, b, ]");
    EXPECT_THROW(pairs.Add("a", nullptr, 1), std::invalid_argument);
    EXPECT_THROW(pairs.Remove(nullptr, "b"), std::invalid_argument);

    CHashSet<int32_t> *changing = nullptr;
    CHashSet<int32_t> set([&](int32_t, int32_t) { return changing->Clear(), false; });
    changing = &set;
    set.Add(1);
    EXPECT_THROW(set.Contains(1), std::logic_error);
}

TEST(HashContainers, TakeValuesForWhatTheyAre)
{
    CHashSet<Value> set;
    for (const Value &value :
         {Value(2), Value(), Value("2"), Value(0.5f), Value(std::make_shared<Engine::Vector3>(1, 0, 2))})
        EXPECT_TRUE(set.Add(value)) << value.ToText();
    for (const Value &value : {Value(2.0), Value(int64_t(2)), Value(), Value("2"), Value(0.5),
                               Value(std::make_shared<Engine::Vector3>(1, -0.0f, 2))})
        EXPECT_FALSE(set.Add(value)) << value.ToText();
    EXPECT_EQ(set.ToString(), "[CHashSet: Count=5]");

    // Elements that only the comparer calls equal have different hashes, and stay two.
    CHashSet<std::string> names([](const std::string &aLeft, const std::string &aRight)
                                { return aLeft.size() == aRight.size(); });
    EXPECT_TRUE(names.Add("a") && names.Add("A"));
}

TEST(HashContainers, GrowThroughPrimesWithoutEnd)
{
    int32_t size = PrimeHelper::ToPrime(1);
    for (const int32_t next : {19, 37, 73, 109, 163}) EXPECT_EQ(size = PrimeHelper::Next(size), next);
    EXPECT_EQ(PrimeHelper::ToPrime(13845163), 13845163);
    EXPECT_EQ(PrimeHelper::ToPrime(13845164), 13845193);
    EXPECT_GT(PrimeHelper::Next(13845163), 20000000);
    EXPECT_EQ(PrimeHelper::Next(INT32_MAX - 1), INT32_MAX);
}
