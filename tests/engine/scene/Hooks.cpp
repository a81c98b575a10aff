/*
 * Sends small trees of recorders through frames and compares the lines that their hooks leave. The
 * first tests spell out the exact order, while the broad one runs many acts in many hooks and
 * checks with ExpectLives only that the lives were possible ones. Acts and Lines are static and
 * shared by all recorders: an act is set under "hook name" before the hook is due, and Heard
 * empties the log, so a check sees just what came since the last one.
 */
#include "Recorder.h"

#include "tests/support/Console.h"

using namespace Engine;

namespace
{
using Hooks = SceneTest;

// Left without a description on purpose, so that adding it is refused.
class Unknown : public Component
{
};

/// "Ship" with "Deck" and "Hold" below, as a template.
SceneObject *ShipTemplate()
{
    SceneObject *ship = SceneObject::MakeTemplate("Ship");
    ship->Add<Recorder>();
    // Children made below a template belong to it, so these recorders stay silent as well. Deck
    // comes before Hold, and the expected orders rest on that.
    for (const char *name : {"Deck", "Hold"}) SceneObject::Make(name, &ship->Transform())->Add<Recorder>();
    return ship;
}

/// Whatever happened, each recorder must have lived a possible life, to its end.
void ExpectLives(const Lines &aLines)
{
    struct Life
    {
        bool Created = false, Enabled = false, Started = false, Destroyed = false;
    };
    // Lives are told apart by name alone, so no name may be used for two objects in one run: the
    // second OnCreate would count as a repeat.
    std::map<std::string, Life> lives;
    for (const std::string &line : aLines)
    {
        const std::string hook = line.substr(0, line.find(' '));
        // "OnUpdate Deck" is split at its first space into the hook "OnUpdate" and the name
        // "Deck".
        Life &life = lives[line.substr(line.find(' ') + 1)];
        EXPECT_FALSE(life.Destroyed) << line << " came after its end";
        // std::exchange gives the old state and sets the new one in a single step, so the flag is
        // tested and updated together. Here the old value must be false, as nothing is created
        // twice.
        if (hook == "OnCreate") EXPECT_FALSE(std::exchange(life.Created, true)) << line << " came twice";
        else if (hook == "OnEnable") EXPECT_TRUE(life.Created && !std::exchange(life.Enabled, true)) << line;
        else if (hook == "OnDisable") EXPECT_TRUE(std::exchange(life.Enabled, false)) << line;
        else if (hook == "OnStart") EXPECT_TRUE(life.Enabled && !std::exchange(life.Started, true)) << line;
        else if (hook == "OnDestroy")
            EXPECT_TRUE(life.Created && !life.Enabled && !std::exchange(life.Destroyed, true)) << line;
        else EXPECT_TRUE(life.Enabled && (life.Started || hook.find("Changed") != hook.npos)) << line;
    }
    // A life still open is a failure, so everything has to be ended before the lines are handed
    // over.
    for (const auto &[name, life] : lives) EXPECT_TRUE(life.Destroyed) << name << " has not ended";
}
}

TEST_F(Hooks, ATreeIsCreatedThenEnabledThenStarted)
{
    const Ref<SceneObject> pattern = ShipTemplate();
    EXPECT_EQ(Heard(), Lines()) << "templates never run";

    SceneObject *ship = SceneObject::Copy(*pattern);
    EXPECT_EQ(Heard(), (Lines{"OnCreate Ship", "OnCreate Deck", "OnCreate Hold", "OnEnable Ship", "OnEnable Deck",
                              "OnEnable Hold"}));
    // The frame lasts a whole fixed step, yet no OnStep is expected: a component has to start
    // before it gets steps.
    Frame::Run(Time::FixedStep);
    EXPECT_EQ(Heard(), (Lines{"OnStart Ship", "OnStart Deck", "OnStart Hold", "OnUpdate Ship", "OnUpdate Deck",
                              "OnUpdate Hold", "OnLateUpdate Ship", "OnLateUpdate Deck", "OnLateUpdate Hold"}));
    ship->SetActive(false);
    EXPECT_EQ(Heard(), (Lines{"OnDisable Ship", "OnDisable Deck", "OnDisable Hold"}));
    Frame::Run(Time::FixedStep);
    EXPECT_EQ(Heard(), Lines());

    // Disabled while the ship is off, the deck hears nothing now and is passed over when the ship
    // comes back. It was created, though, so it still gets its OnDestroy at the end, without an
    // OnDisable.
    ship->Transform().Find("Deck")->Owner().Get<Recorder>()->SetEnabled(false);
    ship->SetActive(true);
    EXPECT_EQ(Heard(), (Lines{"OnEnable Ship", "OnEnable Hold"}));
    Destroy(ship);
    EXPECT_EQ(Heard(), Lines()) << "it ends with the frame";
    Frame::Run(Time::FixedStep);
    // Destroy only marks the ship, which lives through this frame up to OnLateUpdate. Then the
    // whole tree is disabled before the first OnDestroy comes.
    EXPECT_EQ(Heard(), (Lines{"OnStep Ship", "OnStep Hold", "OnUpdate Ship", "OnUpdate Hold", "OnLateUpdate Ship",
                              "OnLateUpdate Hold", "OnDisable Ship", "OnDisable Hold", "OnDestroy Ship",
                              "OnDestroy Hold", "OnDestroy Deck"}));
    DestroyNow(pattern);
    EXPECT_EQ(Heard(), Lines());
}

TEST_F(Hooks, NewcomersWaitForTheNextFrame)
{
    Recorder::Acts["OnUpdate Ship"] = [](Recorder &) { Make("Boat"); };
    Make("Ship");
    Heard();
    Frame::Run(0);
    // The boat is created and enabled at once, in the middle of the ship's update, but gets
    // neither OnUpdate nor OnLateUpdate in this frame.
    EXPECT_EQ(Heard(), (Lines{"OnStart Ship", "OnUpdate Ship", "OnCreate Boat", "OnEnable Boat", "OnLateUpdate Ship"}));
    Frame::Run(0);
    EXPECT_EQ(Heard(),
              (Lines{"OnStart Boat", "OnUpdate Ship", "OnUpdate Boat", "OnLateUpdate Ship", "OnLateUpdate Boat"}));
}

TEST_F(Hooks, WhatOneThrowsEndsThatCallAlone)
{
    auto fail = [](Recorder &) { throw std::runtime_error("a leak"); };
    for (const std::string hook : {"OnCreate", "OnEnable", "OnStart", "OnStep", "OnUpdate", "OnLateUpdate", "OnPause",
                                   "OnParentChanged", "OnDisable", "OnDestroy"})
    {
        const ExpectedLine line("Test.Recorder." + hook + " on \"Ship\": a leak");
        Recorder::Acts[hook + " Ship"] = fail;
        // The buoy is the witness: made after the ship, it must still get its hooks when the
        // ship's has thrown.
        SceneObject *ship = Make("Ship"), *buoy = Make("Buoy");
        Frame::Run(0);
        // The first frame starts both objects, and this one is long enough to bring OnStep.
        Frame::Run(Time::FixedStep);
        Application::Pause(true);
        // With the ship below the buoy, ending the buoy ends both, the ship last. The buoy's own
        // parent does not change, which is why OnParentChanged is the exception below.
        ship->Transform().SetParent(&buoy->Transform());
        DestroyNow(buoy);
        const Lines heard = Heard();
        EXPECT_EQ(std::count(heard.begin(), heard.end(), hook + " Buoy") > 0, hook != "OnParentChanged") << hook;
        EXPECT_EQ(heard.back(), "OnDestroy Ship") << hook;
    }
}

TEST_F(Hooks, MayDoAnythingToAnyObject)
{
    using Act = std::function<void(Recorder &)>;
    // Gives null when no such object is found, as when an earlier act has ended it.
    auto of = [](const char *aName) -> SceneObject *
    {
        SceneObject *object = SceneObject::Find(aName);
        return object;
    };
    const std::pair<const char *, Act> acts[] = {
        {"end itself", [](Recorder &aSelf) { DestroyNow(&aSelf.Owner()); }},
        {"end its component", [](Recorder &aSelf) { DestroyNow(&aSelf); }},
        {"end its transform", [](Recorder &aSelf) { DestroyNow(&aSelf.Transform()); }},
        {"end the one above", [&](Recorder &) { DestroyNow(of("Ship")); }},
        {"end the next one", [&](Recorder &) { DestroyNow(of("Hold")); }},
        {"end all", [](Recorder &) { Scene::Load("Sea", [] { Make("Island"); }); }},
        {"switch itself off", [](Recorder &aSelf) { aSelf.Owner().SetActive(false); }},
        {"switch all off and on",
         [&](Recorder &aSelf)
         {
             // The deck may be at the top already, as when OnParentChanged comes from leaving the
             // ship. Then it switches itself.
             SceneObject &ship = aSelf.Transform().Parent() ? aSelf.Transform().Parent()->Owner() : aSelf.Owner();
             ship.SetActive(false);
             ship.SetActive(true);
         }},
        {"disable itself", [](Recorder &aSelf) { aSelf.SetEnabled(false); }},
        {"go to the top", [](Recorder &aSelf) { aSelf.Transform().SetParent(nullptr); }},
        {"stay for ever", [](Recorder &aSelf) { aSelf.Owner().Persist(); }},
        {"become a rect",
         [](Recorder &aSelf)
         {
             if (aSelf.IsActive()) aSelf.Owner().MakeRect();
         }},
        {"go below the next one",
         [&](Recorder &aSelf)
         {
             // The hold may have ended before the deck's hook comes.
             if (SceneObject *hold = of("Hold")) aSelf.Transform().SetParent(&hold->Transform());
         }},
        {"make others", [](Recorder &) { Make("Boat"); }},
    };
    const Ref<SceneObject> pattern = ShipTemplate();
    // Nine hooks with fourteen acts make 126 runs, each on a fresh copy of the ship.
    for (const char *hook : {"OnCreate", "OnEnable", "OnStart", "OnStep", "OnUpdate", "OnLateUpdate", "OnDisable",
                             "OnDestroy", "OnParentChanged"})
        for (const auto &[name, act] : acts)
        {
            SCOPED_TRACE(std::string("on the deck's ") + hook + ": " + name);
            Recorder::Acts = {{std::string(hook) + " Deck", act}};
            // A Ref turns false when its object ends, so the ship can be tested below. A plain
            // pointer would not tell.
            const Ref<SceneObject> ship = SceneObject::Copy(*pattern);
            // The first frame brings OnStart, the later ones OnStep too.
            for (int i = 0; i < 3; ++i) Frame::Run(Time::FixedStep);
            // Switching off and on brings OnDisable if it has not come yet, and moving the deck to
            // the top brings OnParentChanged, so that the act gets its turn whichever hook it
            // waits for.
            if (ship) ship->SetActive(false);
            if (ship) ship->SetActive(true);
            if (SceneObject *deck = of("Deck")) deck->Transform().SetParent(nullptr);
            Destroy(ship);
            Frame::Run(0);
            // The deck is no longer below the ship, and acts may have made or kept other objects,
            // so ending the ship is not enough. The template outlives this and is ended after the
            // loop.
            Application::End();
            // Note takes an act out of the map when it runs it, so an empty map proves that the
            // hook came.
            EXPECT_TRUE(Recorder::Acts.empty()) << "it never came";
            ExpectLives(Heard());
        }
    DestroyNow(pattern);
}

TEST_F(Hooks, ThatBringAboutEachOtherEnd)
{
    // The pointer is static so that the lambda can name itself without a capture.
    static void (*rock)(Recorder &) = [](Recorder &aSelf)
    {
        // An act is used up by running, so it sets itself again for both hooks before it switches.
        // Switching off then brings OnDisable, which switches on again, and so on until the engine
        // stops it.
        Recorder::Acts["OnEnable Ship"] = Recorder::Acts["OnDisable Ship"] = rock;
        aSelf.Owner().SetActive(!aSelf.Owner().Active());
    };
    Recorder::Acts["OnEnable Ship"] = rock;
    const ExpectedLine line("without end");
    Make("Ship");
    Recorder::Acts.clear();
}

TEST_F(Hooks, ComeToDescribedComponentsOfLivingObjectsOnly)
{
    SceneObject *ship = Make("Ship");
    // Gives the message of what was thrown, or "none" if the call went through.
    auto refusal = [&](auto aAdd) -> std::string
    {
        try
        {
            aAdd();
        }
        catch (const std::exception &error)
        {
            return error.what();
        }
        return "none";
    };
    EXPECT_NE(refusal([&] { ship->Add<Unknown>(); }).find("Unknown has no description"), std::string::npos);
    EXPECT_EQ(refusal([&] { ship->Add<Transform>(); }), "Engine.Transform can't be added to \"Ship\"");
    DestroyNow(ship);
    EXPECT_EQ(refusal([&] { ship->Add<Recorder>(); }),
              "Ship (Engine.SceneObject) has ended: nothing can be added to it");
    EXPECT_EQ(refusal([&] { SceneObject::Make("Deck", &ship->Transform()); }),
              "Ship (Engine.SceneObject) has ended: nothing can be added to it");
}
