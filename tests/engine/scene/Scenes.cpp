/*
 * Loads and ends scenes and runs frames, and checks the order of all that happens in them.
 * Recorders, phase callbacks, routines and posted work write into the same static log, so that
 * their places relative to each other show. Time left over from earlier frames carries on between
 * tests, so a test that counts steps has to clear it first.
 */
#include "Recorder.h"

#include "engine/core/MainThread.h"
#include "engine/core/Time.h"
#include "engine/scene/Routine.h"

#include "tests/support/Console.h"

using namespace Engine;

namespace
{
using Scenes = SceneTest;
using Frames = SceneTest;
}

TEST_F(Scenes, EndBeforeTheNextBeginsAsAWhole)
{
    Make("Ship");
    Make("Player")->Persist();
    Heard();
    // The old scene ends before the function fills the new one. Hooks wait until it is filled, as
    // "filled" before the first OnCreate shows, and then all are created before one is enabled.
    // The whale is disabled by then and gets no OnEnable.
    Scene &sea = Scene::Load("Sea",
                             []
                             {
                                 Make("Island");
                                 Make("Whale")->Get<Recorder>()->SetEnabled(false);
                                 Recorder::Lines.push_back("filled");
                             });
    EXPECT_EQ(Heard(), (Lines{"OnDisable Ship", "OnDestroy Ship", "filled", "OnCreate Island", "OnCreate Whale",
                              "OnEnable Island"}));
    EXPECT_EQ(&Scene::Active(), &sea);
    EXPECT_EQ(SceneObject::Find("Ship"), nullptr);
    EXPECT_EQ(SceneObject::Find("Player")->Scene(), &Scene::Persistent());
    // Island, whale and player: a disabled component is found as well.
    EXPECT_EQ(FindAll(ClassOf<Recorder>()).size(), 3u);
    Frame::Run(0.25);
    EXPECT_NEAR(sea.Age(), 0.25, 1e-9);

    // The error reaches whoever called Load, and the wreck made before it stays.
    EXPECT_THROW(Scene::Load("Storm", [] { Make("Wreck"), throw std::runtime_error("no wind"); }), std::runtime_error);
    EXPECT_TRUE(SceneObject::Find("Wreck")) << "what was there lives";
}

TEST_F(Scenes, AllEndWithTheApplication)
{
    Make("Ship");
    Make("Player")->Persist();
    // Something made while everything ends must neither run nor remain: the ghost leaves no line
    // below.
    Recorder::Acts["OnDestroy Player"] = [](Recorder &) { Make("Ghost"); };
    Heard();
    Application::End();
    // All hear OnQuit before anything ends, and what persists ends last.
    EXPECT_EQ(Heard(), (Lines{"OnQuit Ship", "OnQuit Player", "OnDisable Ship", "OnDestroy Ship", "OnDisable Player",
                              "OnDestroy Player"}));
    EXPECT_TRUE(Scene::Loaded().empty());
}

TEST_F(Frames, GoThroughTheirPhasesInOrder)
{
    Lines heard;
    std::vector<EPhase> phases;
    std::vector<Delegate<void()>> work;
    // The phases are taken from the description of EPhase, so a phase added there shows up in the
    // log and has to be put into the lists below.
    for (const Member &phase : ClassOf<EPhase>().Members)
    {
        phases.push_back(EPhase(phase.Number));
        work.push_back([name = std::string(phase.Name)] { Recorder::Lines.push_back(name); });
        Frame::On(phases.back(), work.back());
    }
    Recorder *sailor = Make("Ship")->Get<Recorder>();
    // Starts the ship beforehand, which keeps OnStart out of the order checked below.
    Frame::Run(0);
    Heard();

    auto sing = []() -> Routine
    {
        co_await NextFrame();
        Recorder::Lines.push_back("routine");
        co_await EndOfFrame();
        Recorder::Lines.push_back("end of the frame");
    };
    sailor->Start(sing());
    MainThread::Post([] { Recorder::Lines.push_back("posted"); });
    // Exactly one fixed step, so that OnStep and PHYSICS come once.
    Frame::Run(Time::FixedStep);
    const Lines drawing{"CAMERAS",   "SOUND",       "MOVIES", "FOLLOWERS", "LAYOUT",
                        "PARTICLES", "BEFORE_DRAW", "PROBES", "DRAW",      "DRAWN"};
    Lines whole{"posted",  "OnStep Ship", "PHYSICS",           "INPUT", "OnUpdate Ship", "routine", "ANIMATION",
                "FIGURES", "SPRITES",     "OnLateUpdate Ship", "LISTS"};
    whole.insert(whole.end(), drawing.begin(), drawing.end());
    whole.push_back("end of the frame");
    EXPECT_EQ(Heard(), whole);

    Destroy(&sailor->Owner());
    Frame::Run(0);
    // No time passes, so OnStep and PHYSICS are missing. The ship ends between LISTS and the first
    // phase of drawing.
    whole = {"INPUT", "OnUpdate Ship",  "ANIMATION",     "FIGURES", "SPRITES", "OnLateUpdate Ship",
             "LISTS", "OnDisable Ship", "OnDestroy Ship"};
    whole.insert(whole.end(), drawing.begin(), drawing.end());
    EXPECT_EQ(Heard(), whole) << "what has ended is not drawn";
    // Callbacks are taken off by phase and delegate, hence the two vectors filled side by side.
    // Left on, they would go on writing in later tests.
    for (size_t i = 0; i < work.size(); ++i) Frame::Off(phases[i], work[i]);
    Frame::Run(0);
    EXPECT_EQ(Heard(), Lines());
}

TEST_F(Frames, StepPhysicsAtAFixedRate)
{
    Make("Ship");
    Frame::Run(60); // what is due from before is let go
    auto steps = [](double aSeconds)
    {
        Heard();
        Frame::Run(aSeconds);
        const Lines heard = Heard();
        return std::count(heard.begin(), heard.end(), "OnStep Ship");
    };
    // The expected numbers fit a fixed step of 0.02 seconds: a frame of 0.01 leaves half a step
    // over, and the next one completes it.
    for (int i = 0; i < 20; ++i) EXPECT_EQ(steps(0.01), i % 2);
    EXPECT_EQ(steps(0.06), 3);
    // A minute would hold 3000 steps of 0.02 seconds, but a frame runs no more than 8.
    EXPECT_EQ(steps(60), 8) << "a long pause is not made up for";
    // The rest of the minute was dropped, or steps would be due here.
    EXPECT_EQ(steps(0.01), 0);
}

TEST_F(Frames, LetNobodyFreeWhatIsInUse)
{
    const ExpectedLine line("OnUpdate on \"Ship\": this can't be done inside a frame");
    const ExpectedLine late("OnLateUpdate on \"Ship\": this can't be done inside a frame");
    // The refusal is thrown inside the hook and logged like any other error there. The frame goes
    // on, so OnLateUpdate still comes and is refused in its turn.
    Recorder::Acts["OnUpdate Ship"] = [](Recorder &) { Frame::Run(0); };
    Recorder::Acts["OnLateUpdate Ship"] = [](Recorder &) { Application::End(); };
    Make("Ship");
    Frame::Run(0);
}
