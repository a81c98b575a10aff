/*
 * Checks in which order a notification centre calls its observers, how registrations are replaced
 * and removed, and what happens when observers come, go, die or throw while a round is running.
 * Hear builds a callback that appends its name and the notification's info to mHeard; Post clears
 * that log, posts and returns what was written, so one string shows both who heard and in what
 * order. The test with scripts keeps its log in a Lua global instead.
 */
#include "client/notifications/NotificationCenter.h"

#include "engine/lua/LuaEnvironment.h"
#include "engine/scene/SceneObject.h"

#include <gtest/gtest.h>

using Engine::Value;

namespace
{
class Notifications : public testing::Test
{
protected:
    Selector Hear(const std::string &aName, std::function<void()> aAction = {})
    {
        return [this, aName, aAction](const std::shared_ptr<Notification> &aNotification)
        {
            // Logged before the action runs, so a callback that throws or removes others has still
            // left its mark.
            mHeard += aName + aNotification->info.ToText() + " ";
            if (aAction) aAction();
        };
    }
    std::string Post(int32_t aId, const Value &aInfo = {})
    {
        mHeard.clear();
        mCenter->PostNotification(aId, aInfo);
        return mHeard;
    }

    const std::shared_ptr<NotificationCenter> mCenter = NotificationCenter::GetNew();
    std::string mHeard;
};
}

TEST_F(Notifications, ReachTheLatestObserverFirst)
{
    mCenter->AddObserver("A", Hear("a"), 7);
    // A second registration for the same observer and id replaces the first, so "old" is not
    // heard. C's two differ in id and live side by side, and D's empty callback adds nothing to
    // the round.
    mCenter->AddObserver("B", Hear("old"), 7);
    mCenter->AddObserver("B", Hear("b"), 7);
    mCenter->AddObserver("C", Hear("c"), 7);
    mCenter->AddObserver("C", Hear("other"), 8);
    mCenter->AddObserver("D", {}, 7);
    EXPECT_EQ(Post(7, 1), "c1 b1 a1 ");
    mCenter->RemoveObserverImmediately("B", 7);
    mCenter->RemoveObserver("C", 7);
    EXPECT_EQ(Post(7), "a ");
    EXPECT_EQ(Post(8), "other ");
    // With -1 the removal is not tied to a single id: C's remaining registration, the one for 8,
    // goes.
    mCenter->RemoveObserver("C", -1);
    EXPECT_EQ(Post(8), "");

    EXPECT_THROW(mCenter->AddObserver(nullptr, Hear("none"), 7), std::invalid_argument);
    EXPECT_THROW(mCenter->RemoveObserver(Value()), std::invalid_argument);
    EXPECT_THROW(mCenter->PostNotification(nullptr), std::invalid_argument);
    EXPECT_EQ(&NotificationCenter::Default(), &NotificationCenter::Default());
}

TEST_F(Notifications, LetObserversComeAndGoMeanwhile)
{
    mCenter->AddObserver("A", Hear("a"), 7);
    mCenter->AddObserver("B", Hear("b"), 7);
    // The round runs e, d, c. By then d has removed A and c has removed B, both still waiting for
    // their turn. F, added by e, has to wait for the next round, where it is the newest and comes
    // first.
    mCenter->AddObserver("C", Hear("c", [&] { mCenter->RemoveObserverImmediately("B", 7); }), 7);
    mCenter->AddObserver("D", Hear("d", [&] { mCenter->RemoveObserver("A"); }), 7);
    mCenter->AddObserver("E",
                         Hear("e",
                              [&]
                              {
                                  mCenter->AddObserver("F", Hear("f"), 7);
                                  // Posts directly, because Post would clear mHeard in the middle
                                  // of the outer round.
                                  mCenter->PostNotification(8);
                              }),
                         7);
    EXPECT_EQ(Post(7), "e d c ");
    EXPECT_EQ(Post(7), "f e d c ");
}

TEST_F(Notifications, OutliveTheirObservers)
{
    Engine::SceneObject *ship = Engine::SceneObject::Make("Ship");
    const Engine::Ref<Engine::SceneObject> reference = ship;
    mCenter->AddObserver(ship, Hear("ship"), 7);
    // A is newer than the ship and so is called first; the ship is destroyed before its own turn.
    mCenter->AddObserver("A", Hear("a", [&] { Engine::DestroyNow(ship); }), 7);
    EXPECT_EQ(Post(7), "a ");
    mCenter->RemoveObserver(reference); // too late, but no fault

    // What a callback holds may say goodbye in its turn as it is let go.
    const auto farewell = [this](void *) { mCenter->RemoveObserver("C"); };
    // The pointer does not own the fixture: its deleter is farewell. When B's callback is let go,
    // the deleter calls back into the centre and takes C out as well, so the post below reaches
    // nobody.
    mCenter->AddObserver("B", Hear("b", [held = std::shared_ptr<void>(this, farewell)] {}), 8);
    mCenter->AddObserver("C", Hear("c"), 8);
    mCenter->RemoveObserverImmediately("B");
    EXPECT_EQ(Post(8), "");
    Engine::Objects::Sweep();
}

TEST_F(Notifications, GoBackToTheirPoolWithoutTheirLoad)
{
    const auto load = std::make_shared<Notification>();
    const auto notification = Notification::GetNotification(7, load);
    mCenter->AddObserver("A", Hear("a", [] { throw std::runtime_error("lost"); }), 7);
    // The exception reaches the poster, yet the notification has dropped its info, which leaves
    // load with one owner, and the next GetNotification hands out the same object.
    EXPECT_THROW(mCenter->PostNotification(notification), std::runtime_error);
    EXPECT_EQ(load.use_count(), 1);
    EXPECT_EQ(Notification::GetNotification(8), notification);
    mCenter->PostNotification(notification); // nobody hears it
    EXPECT_EQ(Notification::GetNotification(9), notification);
}

TEST_F(Notifications, ReachScripts)
{
    Engine::LuaEnvironment lua;
    lua.Run("page, heard = {}, ''  function hear(n) heard = heard .. n.id .. n.info end", "observer");
    // Fetches the table from Lua at each call, so adding and removing pass two Values that stand
    // for one table.
    const auto page = [&] { return lua.Globals().Get<Value>("page"); };
    mCenter->AddObserver(page(), lua.Globals().Get<Selector>("hear"), 7);
    Post(7, "!");
    mCenter->RemoveObserver(page()); // the same table, though it has crossed anew
    Post(7, "?");
    EXPECT_EQ(lua.Globals().Get<std::string>("heard"), "7!");
}
