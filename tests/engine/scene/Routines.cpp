/*
 * Runs coroutines and delayed calls on a recorder and checks in which frame they go on. They
 * report through Say into a shared list, and Listen runs the frames and puts the number of the
 * frame before each word. Sing, Fail and Perform are the routines under test: one waits, one
 * throws, and one awaits the other two. A word said before Listen is called counts for its first
 * frame.
 */
#include "Recorder.h"

#include "engine/scene/Routine.h"

#include "tests/support/Console.h"

using namespace Engine;

namespace
{
Lines said;
void Say(const std::string &aWord) { said.push_back(aWord); }

class Routines : public SceneTest
{
protected:
    Routines() { said.clear(); }
    // The scale is global and would slow down the tests that follow.
    ~Routines() override { Time::Scale = 1; }

    /// Runs frames of 0.1 seconds, and gives what was said with the number of the frame.
    static std::string Listen(int aFrames)
    {
        std::string heard;
        for (int i = 1; i <= aFrames; ++i)
        {
            Frame::Run(0.1);
            // The list is emptied after each frame, so a word counts once: "re" said in the second
            // frame gives "2re ".
            for (const std::string &word : std::exchange(said, {})) heard += std::to_string(i) + word + " ";
        }
        return heard;
    }

    Recorder &mSailor = *Make("Sailor")->Get<Recorder>();
};

using DelayedCalls = Routines;

Routine Sing(Wait aFirst)
{
    Say("do");
    co_await aFirst;
    Say("re");
    co_await NextFrame();
    Say("mi");
}

Routine Fail(double aAfter)
{
    // With 0 it throws in its very first step, before any wait.
    if (aAfter > 0) co_await Seconds(aAfter);
    throw std::runtime_error("hoarse");
}

struct Load : Operation
{
    bool IsDone() const override { return Done; }
    bool Done = false;
};

Routine Perform(std::shared_ptr<Load> aLoad)
{
    co_await aLoad;
    co_await Sing(Seconds(0.2));
    Say("again");
    // The first failure comes at once, the second after a wait. Both must reach the catch here
    // through co_await.
    for (double after : {0.0, 0.1}) try
        {
            co_await Fail(after);
        }
        catch (const std::runtime_error &error)
        {
            Say(error.what());
        }
}
}

TEST_F(Routines, GoOnWhenTheirWaitEnds)
{
    // Game time runs at half speed: a frame of 0.1 seconds adds only 0.05. So 0.15 seconds of game
    // time take three frames, while 0.4 real seconds take four.
    Time::Scale = 0.5f;
    bool isFair = false;
    const std::tuple<const char *, Wait, const char *> cases[] = {
        {"a frame", NextFrame(), "1re 2mi "},
        {"no time", Seconds(0), "1re 2mi "},
        {"game time", Seconds(0.15), "3re 4mi "},
        {"real time", RealSeconds(0.4), "4re 5mi "},
        {"the end of the frame", EndOfFrame(), "1re 2mi "},
        {"a condition", Until([&] { return isFair; }), "2re 3mi "},
    };
    for (const auto &[name, wait, heard] : cases)
    {
        isFair = false;
        // The delay is game time as well, so the condition turns true in the second frame, and the
        // routine sees it in that same frame.
        mSailor.CallLater([&] { isFair = true; }, 0.1);
        mSailor.Start(Sing(wait));
        EXPECT_EQ(std::exchange(said, {}), Lines{"do"}) << "the first step runs at once";
        EXPECT_EQ(Listen(5), heard) << name;
    }
}

TEST_F(Routines, WaitForOthersAndForOperations)
{
    auto load = std::make_shared<Load>();
    mSailor.Start(Perform(load));
    EXPECT_EQ(Listen(2), "");
    load->Done = true;
    // The load is done, so "do" comes in frame 1. The 0.2 seconds end in frame 3 and the next
    // frame brings "mi". Sing is over then, so "again" and the failure without a wait follow in
    // frame 4, and the one after 0.1 seconds in frame 5.
    EXPECT_EQ(Listen(6), "1do 3re 4mi 4again 4hoarse 5hoarse ");

    Routine byHand = Perform(load); // without any component
    // Step goes on without asking whether the wait is over: that is up to the caller. The first
    // step halts at the load, the second at the wait inside Sing, which Current shows from
    // outside.
    EXPECT_TRUE(byHand.Step() && byHand.Step());
    EXPECT_EQ(byHand.Current().For, Wait::EFor::SECONDS);
    EXPECT_EQ(byHand.Current().Seconds, 0.2);
    while (byHand.Step())
    {
    }
    EXPECT_TRUE(byHand.IsDone());
    EXPECT_EQ(std::exchange(said, {}), (Lines{"do", "re", "mi", "again", "hoarse", "hoarse"}));
    Routine failing = Fail(0);
    EXPECT_THROW(failing.Step(), std::runtime_error);
}

TEST_F(Routines, EndWithWhatTheyRunOn)
{
    SceneObject &owner = mSailor.Owner();
    int64_t number = 0;
    // The order matters: the last case ends the sailor, on which the others still start their
    // routines.
    const std::pair<const char *, std::function<void()>> cases[] = {
        {"stopped", [&] { Component::Stop(number); }},
        {"all stopped", [&] { mSailor.StopRoutines(); }},
        {"switched off", [&] { owner.SetActive(false), owner.SetActive(true); }},
        {"ended", [&] { DestroyNow(&mSailor); }},
    };
    for (const auto &[name, end] : cases)
    {
        auto held = std::make_shared<int>();
        // What the routine needs is passed as arguments, which live in the coroutine itself.
        // Captures would be gone with the lambda at the end of this statement.
        number = mSailor.Start([](auto, Wait aWait) -> Routine { co_await aWait, Say("on"); }(held, NextFrame()));
        end();
        // The routine held the second reference, so a count of 1 shows that it was freed at once,
        // without waiting for a frame.
        EXPECT_EQ(held.use_count(), 1) << name << ": what it held is let go";
        EXPECT_EQ(Listen(2), "") << name;
    }

    Recorder &other = *Make("Other")->Get<Recorder>();
    other.SetEnabled(false);
    other.Start(
        [](Recorder &aSelf) -> Routine
        {
            co_await NextFrame(); // a disabled component's goes on
            Say("still");
            // The routine ends its own object while it runs. It still gets to its next wait, but
            // is not resumed from there.
            DestroyNow(&aSelf.Owner());
            co_await NextFrame();
            Say("never");
        }(other));
    EXPECT_EQ(Listen(3), "1still ");

    const ExpectedLine line("Idle (Test.Recorder) is not active: its routine does not start");
    SceneObject *idle = Make("Idle");
    idle->SetActive(false);
    EXPECT_EQ(idle->Get<Recorder>()->Start(Sing(NextFrame())), 0);
    EXPECT_TRUE(said.empty());
}

TEST_F(Routines, ThatFailAreLogged)
{
    const ExpectedLine line("a routine of Sailor (Test.Recorder): hoarse");
    mSailor.Start(Fail(0));
    // This one fails inside a frame, the one before it inside Start. Neither keeps Sing from going
    // on.
    mSailor.Start(Fail(0.1));
    mSailor.Start(Sing(NextFrame()));
    EXPECT_EQ(Listen(3), "1do 1re 2mi ");
}

TEST_F(DelayedCalls, ComeInTheOrderOfTheirTime)
{
    auto call = [&](const char *aWord, double aDelay, double aEvery = 0)
    { return mSailor.CallLater([aWord] { Say(aWord); }, aDelay, aEvery); };
    call("late", 0.38);
    call("early", 0.32);
    call("middle", 0.35);
    const int64_t bell = call("bell", 0.15, 0.15);
    // The bell is due at 0.15, 0.3, 0.45 and 0.6, hence frames 2, 3, 5 and 6. The three words all
    // fall due in frame 4 and come by their time, not in the order they were asked for.
    EXPECT_EQ(Listen(6), "2bell 3bell 4early 4middle 4late 5bell 6bell ");

    Frame::Run(1); // of the beats that a long frame misses, one is made up for
    EXPECT_EQ(std::exchange(said, {}), Lines{"bell"});
    Frame::Run(0.01);
    EXPECT_EQ(said, Lines());
    Component::Stop(bell);

    // Unlike a routine, a delayed call goes on while its object is inactive.
    call("asleep", 0.1);
    mSailor.Owner().SetActive(false);
    EXPECT_EQ(Listen(2), "1asleep ");
    mSailor.Owner().SetActive(true);

    const ExpectedLine line("a delayed call of Sailor (Test.Recorder): lost");
    mSailor.CallLater([] { Say("so"), throw std::runtime_error("lost"); }, 0.1, 0.1);
    // Throwing does not end the repetition: the call comes again in the next frame.
    EXPECT_EQ(Listen(2), "1so 2so ");
    mSailor.CallLater([&] { DestroyNow(&mSailor); }, 0.1);
    // The repeating call comes once more and then ends with its component.
    EXPECT_EQ(Listen(3), "1so ");
}

TEST_F(DelayedCalls, MayNameAMethod)
{
    Heard();
    // A wrong name is refused at once, not when the call falls due.
    EXPECT_THROW(mSailor.CallLater("Noet", 0.1), std::invalid_argument);
    mSailor.CallLater("Stay", 0.1);
    Listen(1);
    const Lines heard = Heard();
    EXPECT_EQ(std::count(heard.begin(), heard.end(), "Stay Sailor"), 1);
}
