/*
 * Adds listeners to events, fires them and reads from mHeard who was called and in what order. The
 * event map and the numbers of the names are static, so the fixture clears the map at the start
 * and drops it at the end, as the listeners in it point to the fixture.
 */
#include "client/core/TypedPool.h"
#include "client/fight/QMEventCore.h"
#include "tests/support/Console.h"

#include <gtest/gtest.h>

using namespace FightDemo;
using Engine::Value;
using Events = QMEventCore;

namespace
{
class FightEvents : public testing::Test
{
protected:
    FightEvents()
    {
        Events::Init();
        Events::Clear();
    }
    ~FightEvents() override { Events::eventMap = nullptr; }

    /// A listener that notes its letter.
    EventListener Note(char aLetter)
    {
        return [this, aLetter](const auto &) { mHeard += aLetter; };
    }
    /// What is heard of it.
    std::string Fire(const std::string &aName)
    {
        mHeard.clear();
        Events::Fire(aName, nullptr);
        return mHeard;
    }

    std::string mHeard;
};
}

TEST_F(FightEvents, GoByNamesThatKeepTheirNumbers)
{
    const int32_t first = Events::currentEventId;
    const EventListener a = Note('a');
    for (const char *name : {"hit", "miss", "hit"}) Events::AddListener(name, a);
    EXPECT_EQ(Events::eventNameToIdDict["hit"], first);
    EXPECT_EQ(Events::eventNameToIdDict["miss"], first + 1);
    EXPECT_EQ(Events::currentEventId, first + 2);
    EXPECT_EQ(Fire("hit"), "a") << "it was added twice";
    // Takes away the listeners but not the names: "hit" still has the number first, under which
    // the listener is added next.
    Events::Clear();
    EXPECT_EQ(Fire("hit"), "");
    Events::AddListener(first, a);
    EXPECT_EQ(Fire("hit"), "a");

    Events::eventMap = nullptr; // as before the first scene
    Events::AddListener("hit", a);
    Events::RemoveListener("hit", a);
    EXPECT_EQ(Fire("hit"), "");
}

TEST_F(FightEvents, LetListenersComeAndGoAmidACall)
{
    const EventListener b = Note('b'), c = Note('c');
    EventListener a;
    // Changes the list in the middle of its own call. The thirteen new listeners are enough to
    // make a growing list move its storage, which a loop over the live list would not survive.
    a = [&](const auto &)
    {
        mHeard += 'a';
        Events::RemoveListener("hit", a);
        Events::RemoveListener("hit", b);
        for (char letter = 'm'; letter < 'z'; ++letter) Events::AddListener("hit", Note(letter));
        Events::Fire("other", nullptr); // which lets them go
    };
    for (const EventListener &listener : {a, b, c}) Events::AddListener("hit", listener);
    Events::AddListener("other", Note('o'));
    // The call goes by the listeners there were when it began: b is still heard though removed,
    // and the new ones wait for the next call.
    EXPECT_EQ(Fire("hit"), "aobc");
    EXPECT_EQ(Fire("hit"), "cmnopqrstuvwxy");
    Events::RemoveListener("hit", c);
    Events::AddListener("hit", c);
    // Whoever is removed and added again goes to the end.
    EXPECT_EQ(Fire("hit"), "mnopqrstuvwxyc");
}

TEST_F(FightEvents, BringDataThatGoesBackToItsPool)
{
    const ExpectedLine failure("it fails");
    using Pool = Quillmark::Pool::TypedPool<EventBeanBase>;
    const auto bean = Pool::Create(Value(7));
    Events::Fire("nobody hears that", bean);
    // With no listener, the bean is not given back to the pool.
    EXPECT_EQ(bean->data.ToInt32(), 7) << "the caller keeps it";
    int32_t heard = 0;
    Events::AddListener("pain", Note('p'));
    // Passes the same bean on in a nested call. That call must not give it back, or the last
    // listener would find no 7 in it.
    Events::AddListener("hit", [](const auto &aBean) { Events::Fire("pain", aBean); });
    Events::AddListener("hit", [](const auto &) { throw std::runtime_error("it fails"); });
    Events::AddListener("hit", [&](const auto &aBean) { heard = aBean->data.ToInt32(); });
    Events::Fire("hit", bean);
    EXPECT_EQ(heard, 7);
    EXPECT_TRUE(bean->data.IsNone());
    // The pool hands out the very object that the finished call returned, emptied of its data.
    EXPECT_EQ(Pool::Create(), bean);
}
