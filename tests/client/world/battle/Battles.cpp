// Staged battles: rounds that go on by themselves, whatever happens to the scene.

#include "client/lua/LuaGlobalState.h"
#include "client/world/battle/BattleManager.h"
#include "client/world/battle/CameraMovePreview.h"
#include "client/world/battle/EventManager.h"
#include "client/world/battle/MoveEnemyFleet.h"
#include "engine/core/Time.h"
#include "tests/client/world/effects/Field.h"
#include "tests/support/Console.h"

#include <array>
#include <cmath>
#include <map>
#include <random>

using namespace Engine;
using Event = EventManager::EventType;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;

namespace
{
// Puts one battle into the scene, lets frames pass and notes the events it sends in mHeard. Most
// tests pass through PassRound(), which compares one round with ROUND. The scene is built from
// text, where "@Name" points to the object of that name.
class Battles : public Field
{
protected:
    Battles()
    {
        // The lengths matter to the tests: an attack takes 0.5 s, and the camera goes up to 5 and
        // comes back to 0, each in 1 s.
        AddClip("Sailing", {{0, {}}, {3, {0, 1, 0}}})->Wrap = EAnimationWrap::LOOP;
        AddClip("Attack", {{0, {}}, {0.5, {0, 2, 0}}})->Wrap = EAnimationWrap::LOOP; // only the ship itself ends it
        AddClip("Fly", {{0, {}}, {1, {0, 0, 9}}});
        AddClip("CameraUp", {{0, {}}, {1, {0, 5, 0}}});
        AddClip("CameraDown", {{0, {0, 5, 0}}, {1, {}}});
        Console::Shown = ELine::WARNING; // each round says that it begins
    }
    ~Battles() override
    {
        // A test may stop while the time stands still, which would hold up the tests after it.
        Time::Scale = 1;
        Console::Shown = ELine::PLAIN;
    }

    // aHero is set in right after "type":, so it is a quoted type that may bring further fields,
    // such as "BattleEnemyHero", "isBoss": true.
    static std::string Ship(const std::string &aName, const std::string &aHero)
    {
        return R"({ "name": ")" + aName + R"(", "components": [{ "type": )" + aHero + R"( },
            { "type": "Engine.Animation", "Clips": ["Attack", "Sailing"] }] })";
    }
    void Begin(const std::string &aParts)
    {
        mScene = Put("battle",
                     R"({ "name": "Battle", "components": [{ "type": "EventManager" },
                                    { "type": "BattleManager", "startDelayTime": 1.5 }], "children": [)" +
                         aParts + "]}",
                     "BattleManager");
        mBattle = mScene->Get<BattleManager>();
        // Listens after Put(), when this battle's event manager exists. A battle made later by
        // copying has its own manager and needs its own listeners.
        for (Event type : ROUND)
            EventManager::Instance()->RegisterEvent(type, [this](const EventManager::EventArg &aArg)
                                                    { mHeard.push_back(aArg.EType()); });
    }
    /// Two against three.
    void Begin()
    {
        // Plays when told to and gives off a single particle, so Count() goes from 0 to 1 when the
        // effect has been played.
        const std::string effect =
            R"({ "type": "Engine.ParticleSystem", "PlaysAtStart": false, "Rate": 0, "Loops": false,
                                        "Duration": 0.1, "Bursts": [{ "Count": 1 }] })";
        // The fleet has 80 units to go at a speed of 40, which takes about 2 s after the delay of
        // 1.5 s. Escort has no missile, Right has no dieEffect, and Left takes two attacks, so one
        // round passes through the variants.
        Begin(R"(
            { "name": "Start", "position": [0, 0, 90] }, { "name": "End", "position": [0, 0, 10] },
            { "name": "Camera", "components": [{ "type": "CameraMove" },
                { "type": "Engine.Animation", "PlaysAtStart": false, "Clips": ["CameraUp", "CameraDown"] }] },
            { "name": "Shot", "components": [{ "type": "Missile" }, { "type": "Engine.MeshRenderer" },
                { "type": "Engine.Animation", "PlaysAtStart": false, "Clips": ["Fly"] }, )" +
              effect + R"(] },
            { "name": "Smoke", "active": false, "components": [)" +
              effect + R"(] },
            { "name": "Fire", "components": [)" +
              effect + "] }," +
              Ship("Flagship", R"("BattlePlayerHero", "missile": "@Shot", "attackEffect": "@Smoke")") + "," +
              Ship("Escort", R"("BattlePlayerHero")") + R"(,
            { "name": "Fleet", "components": [{ "type": "MoveEnemyFleet", "startTrans": "@Start", "endTrans": "@End",
                "speed": 40 }], "children": [)" +
              Ship("Boss", R"("BattleEnemyHero", "isBoss": true, "dieEffect": "@Fire")") + "," +
              Ship("Left", R"("BattleEnemyHero", "attackCountToDie": 2, "dieEffect": "@Fire")") + "," +
              Ship("Right", R"("BattleEnemyHero")") + "]}");
    }
    template <class T>
    T *Find(const char *aPath) const
    {
        // Gives null for a path that leads nowhere, which the tests use to see that an object is
        // gone.
        Transform *found = mScene->Transform().Find(aPath);
        return found ? found->Owner().Get<T>() : nullptr;
    }

    // Both the events that are listened to and the order in which a round must send them.
    const std::vector<Event> ROUND{Event::EnemyFleetStartMove, Event::MoveCameraUp,     Event::BattleStart,
                                   Event::ReadyToBossDie,      Event::ReadyToEndBattle, Event::BattleEnd};
    /// All of it, in its order.
    template <class F>
    void PassRound(F &&aFrame)
    {
        // Drops what was heard before, so a round must start after this call. The limit of 10,000
        // frames ends a battle that is stuck, and the comparison then shows how far it came.
        mHeard.clear();
        for (int frames = 0; frames < 10'000 && (mHeard.empty() || mHeard.back() != Event::BattleEnd); ++frames)
            aFrame();
        // Wants each event once and nothing else. A failed ASSERT leaves just this function, which
        // is why callers wrap it in ASSERT_NO_FATAL_FAILURE. An event sent after BattleEnd in the
        // same frame would fail here too, as the loop looks at the last one heard.
        ASSERT_EQ(mHeard, ROUND);
    }

    SceneObject *mScene = nullptr;
    Ref<BattleManager> mBattle;
    std::vector<Event> mHeard;
};
}

TEST_F(Battles, GoOnForAThousandRounds)
{
    Begin();
    std::map<Event, float> heights;
    // A second listener on the same events, which notes how high the camera is at the moment of
    // each.
    for (Event type : ROUND)
        EventManager::Instance()->RegisterEvent(type, [&](const EventManager::EventArg &aArg)
                                                { heights[aArg.EType()] = Find<Transform>("Camera")->Position().y; });
    std::minstd_rand chance(1);
    for (int round = 0; round < 1000; ++round)
    {
        int most = 0;
        const auto frame = [&]
        {
            // Frames of 0.02 to 0.119 s. The generator has a fixed seed, so a failure comes back
            // in the same round.
            Frame::Run(0.02 + 0.001 * double(chance() % 100));
            // The peak is kept, as the count may be set back before the round is over.
            most = std::max(most, mBattle->dieEnemyCount);
        };
        ASSERT_NO_FATAL_FAILURE(PassRound(frame)) << round;
        ASSERT_EQ(most, 3) << round;
        for (const auto &enemy : mBattle->enemyHeroList)
        {
            // Attacks must stop with the one that sinks the ship: Left ends at exactly 2, even
            // when a long frame covers much of the fight.
            ASSERT_EQ(enemy->attackCount, enemy->attackCountToDie) << round << enemy->Name();
            ASSERT_FALSE(enemy->Owner().Active()) << round << enemy->Name();
        }
        // The camera is fully up when the boss is about to die. Being at 0 when the fleet sets out
        // means, from the second round on, that it came down completely in the round before.
        ASSERT_EQ(heights[Event::ReadyToBossDie], 5) << round;
        ASSERT_EQ(heights[Event::EnemyFleetStartMove], 0) << round;
    }
}

TEST_F(Battles, BeginAnewWhereTheyAreCopied)
{
    Begin();
    while (!mBattle->readyToBattle) Frame::Run(0.1);
    // The copy is taken in the middle of a fight and must still go through a whole round from its
    // first event.
    mScene = SceneObject::Copy(*mScene);
    mBattle = mScene->Get<BattleManager>();
    for (Event type : ROUND)
        mScene->Get<EventManager>()->RegisterEvent(type, [this](const EventManager::EventArg &aArg)
                                                   { mHeard.push_back(aArg.EType()); });
    DestroyNow(SceneObject::Find("Battle"));
    ASSERT_NO_FATAL_FAILURE(PassRound([] { Frame::Run(0.1); }));
    EXPECT_EQ(mBattle->playerHeroList.size(), 2u) << "none acts twice in a frame";
    EXPECT_EQ(mBattle->enemyHeroList.size(), 3u);
}

TEST_F(Battles, BeginAtOnceWhereTheirTemplateOrScriptSaysSo)
{
    Begin(R"(
        { "name": "Start", "position": [0, 0, 90] }, { "name": "End", "position": [0, 0, 10] },
        { "name": "Fleet", "components": [{ "type": "MoveEnemyFleet", "startTrans": "@Start", "endTrans": "@End",
            "reach": false, "speed": 40 }] },)" +
          Ship("Flagship", R"("BattlePlayerHero")") + "," + Ship("Boss", R"("BattleEnemyHero")"));
    // Called before the first frame, so the fight is on before the objects have had a frame of
    // their own.
    mBattle->OnBattleStart();
    // Puts in the enemy by hand. The list must hold it once after the next frame, and not a second
    // time.
    mBattle->enemyHeroList.emplace_back(mScene->GetBelow<BattleEnemyHero>());
    Frame::Run(0.1);
    EXPECT_TRUE(mBattle->readyToBattle);
    EXPECT_EQ(mBattle->enemyHeroList.size(), 1u) << "none acts twice in a frame";
    for (int frame = 0; frame < 5; ++frame) Frame::Run(0.1);
    EXPECT_LT(Find<Transform>("Fleet")->Position().z, 89);

    // The copied battle was ready, yet its copy has to start with readyToBattle false and with a
    // fleet whose reach is true, although the template says false.
    const SceneObject *copy = SceneObject::Copy(*mScene);
    Frame::Run(0.1);
    EXPECT_FALSE(copy->Get<BattleManager>()->readyToBattle) << "that of a battle under way begins anew";
    EXPECT_TRUE(copy->GetBelow<MoveEnemyFleet>()->reach);
}

TEST_F(Battles, GoOnWhateverHappensToTheScene)
{
    Begin();
    std::minstd_rand chance(2);
    // Stops the time in about one frame of 20, and switches the scene off in one of 50 for up to
    // 299 frames. One frame of 100 lasts 10 s, longer than any clip or delay here. PassRound()
    // counts one call of this as one frame, however many run inside.
    const auto meddle = [&]
    {
        Time::Scale = chance() % 20 ? 1 : 0; // somebody looks at a menu
        if (chance() % 50 == 0)              // or at another scene
        {
            mScene->SetActive(false);
            for (uint32_t frames = chance() % 300; frames > 0; --frames) Frame::Run(0.05);
            mScene->SetActive(true);
        }
        Frame::Run(chance() % 100 ? 0.05 : 10);
    };
    for (int round = 0; round < 200; ++round) ASSERT_NO_FATAL_FAILURE(PassRound(meddle)) << round;
    // The losses add up, since the scene stays the same: after the last name no enemy is left and
    // Escort sails alone. A full round is expected even then, with ReadyToBossDie although the
    // boss is gone.
    for (const char *lost : {"Flagship", "Shot", "Fleet/Boss", "Fleet/Left", "Fleet/Right"})
    {
        double left = 2; // seconds of the fight
        const auto lose = [&]
        {
            // Counts down just while the fight is on, so the object goes about 2 s into it. Later
            // frames find nothing and do nothing.
            if (mBattle->readyToBattle && (left -= 0.1) < 0)
                if (auto *found = Find<Transform>(lost)) Destroy(&found->Owner());
            Frame::Run(0.1);
        };
        for (int round = 0; round < 3; ++round) ASSERT_NO_FATAL_FAILURE(PassRound(lose)) << lost << round;
        ASSERT_FALSE(Find<Transform>(lost));
    }
}

TEST_F(Battles, EndOnceWithTwoBosses)
{
    Begin();
    // PassRound() can't be used with a second boss, because ReadyToEndBattle then comes twice in a
    // round.
    Find<BattleEnemyHero>("Fleet/Left")->isBoss = true;
    for (int frame = 0; frame < 1000; ++frame) Frame::Run(0.1);
    const auto count = [&](Event aType) { return std::ranges::count(mHeard, aType); };
    EXPECT_GT(count(Event::BattleEnd), 5);
    // The last round may still be under way when the frames run out, so there may be one start
    // more than there are ends.
    EXPECT_LE(count(Event::EnemyFleetStartMove) - count(Event::BattleEnd), 1);
    EXPECT_EQ(count(Event::ReadyToBossDie), count(Event::BattleEnd));
    // Once for each boss, while the battle itself must end a single time.
    EXPECT_EQ(count(Event::ReadyToEndBattle), 2 * count(Event::BattleEnd));
}

TEST_F(Battles, KeepToThemselves)
{
    Begin();
    std::vector<Event> others;
    // A second battle with its own event manager, which would wait 1000 s before it starts.
    // Whatever arrives in others has therefore strayed from the first one.
    const auto prepareNext = [&]
    {
        SceneObject *next = Put("next",
                                R"({ "components": [{ "type": "EventManager" },
                                    { "type": "BattleManager", "startDelayTime": 1000 }], "children": [)" +
                                    Ship("Ship", R"("BattleEnemyHero")") + "] }",
                                "BattleManager");
        for (Event type : ROUND)
            next->Get<EventManager>()->RegisterEvent(type, [&](const EventManager::EventArg &aArg)
                                                     { others.push_back(aArg.EType()); });
        return next;
    };
    const auto frame = [] { Frame::Run(0.1); };
    SceneObject *next = prepareNext();
    PassRound(frame);
    EXPECT_EQ(next->Get<BattleManager>()->dieEnemyCount, 0);
    // The first battle must find its own events again once the newer manager is gone.
    DestroyNow(next);
    PassRound(frame);

    // A Ref turns false when its object is destroyed, which the loop below waits for; mScene is a
    // plain pointer and can't tell.
    const Ref scene = mScene;
    scene->Get<EventManager>()->RegisterEvent(Event::ReadyToEndBattle,
                                              [&](const EventManager::EventArg &)
                                              {
                                                  // Destroys the battle while it is sending an event,
                                                  // and puts another in its place. What remains of the
                                                  // old round must not reach the new battle.
                                                  DestroyNow(scene);
                                                  prepareNext();
                                              });
    for (int frames = 0; frames < 1000 && scene; ++frames) frame();
    EXPECT_FALSE(scene);
    EXPECT_TRUE(others.empty());
}

TEST_F(Battles, BeginWhenTheFleetArrives)
{
    // Units to go, one in each frame; and the frames in which the camera rises and the battle begins.
    for (const auto &[distance, rises, begins] :
         std::initializer_list<std::array<int, 3>>{{72, 3, 71}, {70, 1, 69}, {20, 1, 19}, {1, 1, 1}, {-5, 1, 1}})
    {
        Begin(R"({ "name": "Start", "position": [0, 0, )" + std::to_string(distance) + R"(] }, { "name": "End" },
                 { "name": "Fleet", "components": [{ "type": "MoveEnemyFleet", "startTrans": "@Start", "endTrans": "@End",
                     "speed": 10 }], "children": [{ "components": [{ "type": "BattleEnemyHero" }, { "type": "Engine.Animation",
                     "Clips": ["Attack", "Sailing"] }] }] })");
        // Lets the objects start without any time passing, so the fleet's way is still whole.
        Frame::Run(0);
        mBattle->startDelayTime = 100; // not by itself
        mBattle->StartPlay();
        EventManager::Instance()->NotifyEvent(Event::EnemyFleetStartMove);
        mHeard.clear();
        for (int frame = 1; frame <= 80; ++frame)
        {
            Frame::Run(0.1);
            // Takes the events of this frame and leaves the list empty for the next.
            const std::vector<Event> heard = std::exchange(mHeard, {});
            // A count is compared with a bool, so it must be 1 in the given frame and 0 in the
            // others.
            EXPECT_EQ(std::ranges::count(heard, Event::MoveCameraUp), frame == rises) << distance << ": " << frame;
            EXPECT_EQ(std::ranges::count(heard, Event::BattleStart), frame == begins) << distance << ": " << frame;
            if (frame == begins) break;
        }
        DestroyNow(mScene);
    }
}

TEST_F(Battles, ShowACamerasWay)
{
    Begin(
        R"({ "name": "A", "position": [0, 0, 4] }, { "name": "B", "position": [10, -2, 8] }, { "name": "Camera", "components": [
        { "type": "Engine.Camera" }, { "type": "CameraMovePreview", "RenderCamera": "@Camera", "StartTrans": "@A", "EndTrans": "@B" }] },
        { "components": [{ "type": "BattleEnemyHero" }, { "type": "Engine.Animation", "Clips": ["Attack", "Sailing"] }] })");
    auto *preview = Find<CameraMovePreview>("Camera");
    // Progress is held between 0 and 1: 7 gives the end and -7 the start, and so does NaN. Half
    // way lies between the two points on each axis, such as (4 + 8) / 2 = 6.
    for (const auto &[progress, place] : std::initializer_list<std::pair<float, Vector3>>{
             {0, {0, 0, 4}}, {0.5f, {5, -1, 6}}, {7, {10, -2, 8}}, {-7, {0, 0, 4}}, {NAN, {0, 0, 4}}})
    {
        preview->MoveProgress = progress;
        Frame::Run(0.1);
        EXPECT_EQ(preview->Transform().Position(), place) << progress;
    }
}

TEST_F(Battles, ShowEachAttack)
{
    Begin();
    auto *ship = Find<BattlePlayerHero>("Flagship");
    auto *smoke = Find<ParticleSystem>("Smoke"), *burst = Find<ParticleSystem>("Shot");
    const auto *shot = Find<LitRenderer>("Shot");
    Frame::Run(0);
    EXPECT_FALSE(shot->Enabled() || ship->IsAttacking());
    // The battle doesn't disturb this attack: its fleet alone needs about 2 s, and the loop covers
    // 1.9 s.
    ship->PlayAttack();
    // The ship stops attacking at 0.5 s, though its clip would loop. The shot is hidden at 0.9 s
    // in the same frame in which it bursts, and the smoke follows at 1.5 s.
    for (int tenths = 1; tenths < 20; ++tenths)
    {
        Frame::Run(0.1);
        EXPECT_EQ(ship->IsAttacking(), tenths < 5) << tenths;
        EXPECT_EQ(shot->Enabled(), tenths < 9) << tenths;
        EXPECT_EQ(burst->Count(), tenths < 9 ? 0 : 1) << tenths;
        EXPECT_EQ(smoke->Count(), tenths < 15 ? 0 : 1) << tenths;
    }
}

TEST_F(Battles, MakeDoWithWhatIsThere)
{
    std::map<std::string, int> warnings;
    const auto before = Console::OnLine;
    Console::OnLine = [&](const std::string &aText, const std::string &, ELine aKind)
    {
        // Counts by text, so a warning repeated in each round would show up as more than 1.
        if (aKind != ELine::PLAIN) ++warnings[aText];
    };
    Begin(R"({ "components": [{ "type": "CameraMove" }] }, { "components": [{ "type": "CameraMovePreview" }] },
             { "name": "Ours", "components": [{ "type": "BattlePlayerHero" }] },
             { "name": "Theirs", "components": [{ "type": "MoveEnemyFleet" }, { "type": "BattleEnemyHero" }] })");
    for (int round = 0; round < 3; ++round) ASSERT_NO_FATAL_FAILURE(PassRound([] { Frame::Run(0.1); })) << round;
    // The function refers to the local map and must not stay behind it.
    Console::OnLine = before;
    // The map is compared as a whole: three rounds may bring these four warnings once each and no
    // others. The bare CameraMovePreview stays silent.
    const std::map<std::string, int> once{{"Object (CameraMove) has no clip \"CameraUp\"", 1},
                                          {"Ours (BattlePlayerHero) has no clip \"Sailing\"", 1},
                                          {"Theirs (BattleEnemyHero) has no clip \"Sailing\"", 1},
                                          {"Theirs (MoveEnemyFleet) needs a startTrans and an endTrans", 1}};
    EXPECT_EQ(warnings, once);
}

TEST_F(Battles, TellScripts)
{
    Begin();
    Run(R"(
        heard = ""
        local events, Type = EventManager.Instance, EventManager.EventType
        local function first(arg) heard = heard .. "1" .. (arg.EType == Type.BattleStart and "" or "?") end
        local function second() heard = heard .. "2"; events:NotifyEvent(Type.MoveCameraUp) end
        local function broken() error("no wind") end
        for _, handler in ipairs({ first, second, first, broken }) do events:RegisterEvent(Type.BattleStart, handler) end
        events:RegisterEvent(Type.MoveCameraUp, function() heard = heard .. "up" end)
        function leave(handler) events:UnRegisterEvent(Type.BattleStart, handler or first) end)");
    const auto hear = [&]
    {
        const ExpectedLine broken("no wind");
        Run("heard = ''; EventManager.Instance:NotifyEvent(EventManager.EventType.BattleStart)");
        return Lua().Globals().Get<std::string>("heard");
    };
    // The event sent from within the second handler is handled at once, so "up" comes before the
    // last "1". No "?" appears, so the outer argument is still that of BattleStart.
    EXPECT_EQ(hear(), "12up1");
    Run("leave()");
    // One call takes away one registration, the earlier one: the "1" that is left comes after
    // "2up".
    EXPECT_EQ(hear(), "2up1");
    // The first call removes the last registration; the others ask for handlers that aren't there,
    // which does nothing.
    Run("leave() leave() EventManager.Instance:UnRegisterEvent(EventManager.EventType.BattleEnd, print)");
    EXPECT_EQ(hear(), "2up");

    Frame::Run(0);
    // Switching the battle off drops both waiting callbacks. That "n" is missing also shows that
    // an action without a clip isn't done within PlayAction() itself, but later. An empty name,
    // nil and an attack while switched off are put up with.
    Run(R"(
        local ship = battle.playerHeroList[1]
        done = ""
        ship:PlayAction("Attack", function() done = done .. "a" end)
        ship:PlayAction("Nothing", function() done = done .. "n" end)
        ship:PlayAction("")
        ship:PlayAction(nil)
        battle.Owner.Active = false
        ship:PlayAttack()
        battle.Owner.Active = true
        ship:PlayAction("Nothing", function() done = done .. "N" end)
        ship:PlayAction("Attack", function() done = done .. "A" end))");
    // One second is enough for the 0.5 s of the attack, whose "A" comes after "N".
    Pass(1);
    EXPECT_EQ(Lua().Globals().Get<std::string>("done"), "NA") << "what was switched off is over";

    // A battle that scripts have made goes on when they end, and says nothing of them.
    Run("battle.playerHeroList[1]:PlayAction('Nothing', function() end)");
    LuaGlobalState::Instance().Destroy();
    EventManager::Instance()->NotifyEvent(Event::BattleStart);
    Frame::Run(0.1);
}
