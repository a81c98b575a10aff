/*
 * Follows objects from New to their end, through the references that point to them. DestroyNow
 * ends an object at once and Destroy leaves that to Objects::Sweep; after either, references count
 * as none, though they still work as keys. Tests end with a Sweep, since the memory of an ended
 * object stays until then.
 */
#include "Thing.h"

#include "engine/core/Delegate.h"

#include "tests/support/Console.h"

#include <gtest/gtest.h>
#include <map>
#include <unordered_map>

using namespace Engine;

TEST(Objects, ReferencesAreNoneAfterTheEndButStayKeys)
{
    const Ref<Thing> first = New<Thing>("first");
    std::map<Ref<Thing>, std::string> sorted{{first, "first"}};
    std::unordered_map<Ref<Thing>, std::string> hashed{{first, "first"}};
    DestroyNow(first);
    EXPECT_FALSE(first);
    EXPECT_TRUE(first == nullptr);
    // Both count as none, yet they differ, or ended objects would all become the same key.
    EXPECT_NE(first, Ref<Thing>());
    EXPECT_THROW(first->Name(), MissingReference);

    const Ref<Thing> second = New<Thing>("second"); // takes the place of the first
    EXPECT_EQ(second->Name(), "second");
    EXPECT_FALSE(first);
    sorted[second] = hashed[second] = "second";
    EXPECT_EQ(sorted.at(first) + hashed.at(first), "firstfirst");
    EXPECT_EQ(sorted.size() + hashed.size(), 4u);
    DestroyNow(second);
    Objects::Sweep();
}

TEST(Objects, EndWithTheFrameOrAtOnceAndOnlyOnce)
{
    // Compared with the count at the end, as objects from elsewhere may exist already.
    const size_t before = Objects::Count();
    const Ref<Thing> late = New<Thing>(), now = New<Thing>(), friendOfLate = New<Thing>();
    int ends = 0;
    // While the last words run, the object still counts as there. Ending it again from inside must
    // do nothing, or this would call itself forever.
    now->LastWords = [&]
    {
        ++ends;
        EXPECT_TRUE(now);
        DestroyNow(now);
        Destroy(now);
    };
    // Asks for another end in the middle of the Sweep, which must deal with that one too.
    late->LastWords = [&] { Destroy(friendOfLate); };

    Destroy(late);
    Destroy(late);
    Thing &memory = *now;
    DestroyNow(now);
    EXPECT_TRUE(late);
    EXPECT_FALSE(now);
    EXPECT_EQ(memory.Name(), "Thing"); // a call could still be inside it
    Objects::Sweep();
    EXPECT_EQ(ends, 1);
    EXPECT_FALSE(late || friendOfLate);
    EXPECT_EQ(Objects::Count(), before);
}

TEST(Objects, FailingLastWordsAreLoggedAndTheObjectEnds)
{
    const Ref<Thing> thing = New<Thing>("Ann");
    thing->LastWords = [] { throw std::runtime_error("not yet"); };
    const ExpectedLine line(", ending: not yet");
    DestroyNow(thing);
    EXPECT_FALSE(thing);
    Objects::Sweep();
}

TEST(Objects, ReferencesHoldFromTheConstructorOn)
{
    // Static, because a local struct can't use the ordinary variables of the function around it.
    static Delegate<int()> asked;
    static Ref<Object> failed;
    struct Early : Thing
    {
        explicit Early(bool aFails)
        {
            asked += Bind(this, &Early::Answer);
            failed = this;
            if (aFails) throw std::runtime_error("no such thing");
        }
        int Answer() { return 42; }
    };

    const Ref<Early> early = New<Early>(false);
    EXPECT_EQ(asked(), 42);
    // The constructor had already handed out a reference and a binding. Both must lapse, or asked
    // would call into an object that never came to be.
    EXPECT_THROW(New<Early>(true), std::runtime_error);
    EXPECT_FALSE(failed);
    EXPECT_EQ(asked(), 42);
    DestroyNow(early);
    EXPECT_EQ(asked(), 0);
    Objects::Sweep();
}

TEST(Objects, ReplaceHandsReferencesOn)
{
    const Ref<Thing> old = New<Thing>("old"), fresh = New<Thing>("new");
    const int32_t number = old->InstanceId();
    Thing &leaving = *old;
    // From here on old leads to the new object under the old number. Ending the one that left must
    // therefore not touch old.
    Objects::Replace(leaving, *fresh);
    EXPECT_EQ(old->Name(), "new");
    EXPECT_EQ(old->InstanceId(), number);
    DestroyNow(&leaving);
    EXPECT_TRUE(old);
    EXPECT_FALSE(fresh);
    DestroyNow(old);
    Objects::Sweep();
}
