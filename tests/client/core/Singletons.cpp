/*
 * Checks when shared instances are made, found again and destroyed, and how MainLoop passes a
 * frame on to its handlers. Harbour, Count and Keeper stand for the three kinds of singleton: one
 * with an Init, one handed out by shared_ptr and one that is a component in the scene.
 */
#include "client/core/MainLoop.h"
#include "client/core/Singleton.h"
#include "client/core/SingletonMono.h"
#include "engine/core/Describe.h"
#include "engine/core/Time.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scene.h"
#include "tests/support/Console.h"

#include <gtest/gtest.h>
#include <thread>

using namespace Engine;
using namespace Quillmark::Framework;

namespace
{
class Harbour : public Singleton<Harbour>
{
public:
    void Init(bool aForced) override
    {
        ++Inits;
        EXPECT_FALSE(aForced);
        // The instance has to be stored before Init is called, or this would make another one and
        // never come to an end.
        EXPECT_EQ(&Instance(), this) << "it may ask for itself";
    }
    int Inits = 0;
};

struct Count : TSingleton<Count>
{
    int Number = 0;
};

class Keeper : public SingletonMono<Keeper>
{
};
const auto description = Describe<Keeper, Component>("Test.Keeper");
}

TEST(Singletons, AreMadeOnce)
{
    EXPECT_EQ(Harbour::Instance().Inits, 1);
    EXPECT_EQ(Harbour::Instance().Inits, 1);

    Keeper *keeper = Keeper::Instance();
    EXPECT_EQ(keeper->Name(), "Keeper");
    EXPECT_EQ(Keeper::Instance(), keeper);
    Scene::Load("Sea", [] {});
    EXPECT_EQ(Keeper::Instance(), keeper) << "it stays through all scenes";

    DestroyNow(&keeper->Owner());
    // Existing only looks, whereas Instance would make a new Keeper here.
    EXPECT_EQ(Keeper::Existing(), nullptr);
    for (int i = 0; i < 2; ++i) SceneObject::Make()->Add<Keeper>();
    const ExpectedLine line("there should never be more than 1 singleton!");
    EXPECT_NE(Keeper::Instance(), nullptr);
    EXPECT_EQ(Keeper::Instance()->Name(), "Object") << "one that was there";
    Scene::EndAll();
}

TEST(Singletons, LastUntilTheyAreDestroyed)
{
    const std::shared_ptr<Count> old = Count::GetInstance();
    Count::GetInstance()->Number = 3;
    EXPECT_EQ(old->Number, 3);
    Count::DestroyInstance();
    EXPECT_EQ(Count::GetInstance()->Number, 0);
    // DestroyInstance gives up only the singleton's own share, so whoever still holds the old
    // object keeps it with its number.
    EXPECT_EQ(old->Number, 3);
}

TEST(MainLoops, CallTheirHandlers)
{
    ASSERT_NE(MainLoop::Instance(), nullptr);
    std::string calls;
    Delegate<void(float)> once, twice = [&](float aSeconds) { calls += aSeconds == 0.5f ? "t" : "?"; };
    // Assigned after its declaration, so that the handler can name itself. It leaves the list
    // while that list is being called, and the handlers behind it must still get their turn.
    once = [&](float)
    {
        calls += "o";
        MainLoop::OnUpdateEvent -= once;
    };
    const Delegate<void(float)> failing = [](float) { throw std::runtime_error("a leak"); };
    const ExpectedLine line("a leak");
    MainLoop::OnUpdateEvent += failing;
    MainLoop::OnUpdateEvent += once;
    MainLoop::OnUpdateEvent += twice;
    MainLoop::OnUpdateEvent += twice;
    Frame::Run(0.5);
    EXPECT_EQ(calls, "ott");
    // Takes away one of the two equal entries, so the second frame adds a single "t" to "ott".
    MainLoop::OnUpdateEvent -= twice;
    MainLoop::OnUpdateEvent -= failing;
    Frame::Run(0.5);
    EXPECT_EQ(calls, "ottt");
    MainLoop::OnUpdateEvent -= twice;

    std::vector<std::thread> threads;
    for (int i = 0; i < 4; ++i)
        threads.emplace_back(
            []
            {
                const Delegate<void(float)> own = [](float) {};
                // Adds and removes from four threads while the main thread runs a frame; a lost
                // change would leave a handler in the list.
                for (int j = 0; j < 100; ++j) MainLoop::OnUpdateEvent += own, MainLoop::OnUpdateEvent -= own;
            });
    Frame::Run(0.5);
    for (std::thread &thread : threads) thread.join();
    EXPECT_FALSE(MainLoop::OnUpdateEvent.List());
}
