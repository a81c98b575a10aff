/*
 * Sails, fights and looks around on the chart of the sample game, and checks what is seen, what is
 * kept over a restart and how much memory an hour takes. A Player is made with its steps before
 * Play runs the game, and repeats a step until it returns true; steps that count frames do so in
 * mutable lambdas. Steps share the test's locals by reference, so these must live until Play is
 * over. Taps turn a place in the world into a point of the screen through the chart's camera.
 * Scripts leave their answers in Lua globals, which are read right after.
 */
#include "client/app/VesperApp.h"
#include "client/lua/LuaGlobalState.h"
#include "client/sky/uNimbTimeline.h"
#include "client/world/fog/MistyCore.h"
#include "engine/core/Time.h"
#include "engine/render/PixelTexture.h"
#include "engine/render/Screen.h"
#include "engine/render/SpriteRenderer.h"
#include "tests/client/app/Player.h"
#include "tests/client/app/SampleGame.h"

#include <malloc.h>
#include <random>

using namespace Engine;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;
using Quillmark::Game::Adventure::MistyCore;
using Quillmark::Vesper::VesperApp;

namespace
{
const std::string LAIR = "Chart/Land/Skull & Saucepan", GOAL = "Chart/Course/Goal";

/// On the sea of the chart, or as near to it as pages leave it free.
void TapChart(const Vector3 &aPlace)
{
    const Vector2 size(Screen::Width(), Screen::Height());
    const Vector2 point(Player::Find("Chart/Camera")->Get<Camera>()->WorldToScreen(aPlace));
    // On a screen of 640 by 360 the tap stays between 192 and 448 across and between 72 and 252 in
    // height. A place further off gives the nearest point of that field, so the fleet sails
    // towards it and a later tap can take it on.
    Player::Tap(glm::clamp(point, size * Vector2(0.3f, 0.2f), size * 0.7f));
}

// The thing has to exist; where it may be missing, IsSeen is the one to ask first.
Vector3 PlaceOf(const std::string &aThing) { return Player::Find(aThing)->Transform().Position(); }
bool IsSeen(const std::string &aThing)
{
    const SceneObject *object = Player::Find(aThing);
    return object && object->IsActiveInScene();
}
std::string PictureOf(const std::string &aThing) { return Player::Find(aThing)->Get<SpriteRenderer>()->Sprite->Name(); }
}

TEST_F(SampleGame, WinsALairOnTheChartForGood)
{
    const std::string coins = "Main/MainPage/Top/Coins/Number";
    std::string lair, late;
    Vector3 goal;
    // Kept to be put back after Play, since the listener added below refers to late, which ends
    // with this test.
    const auto before = Console::OnLine;
    Console::OnLine += [&](const std::string &aText, const std::string &, ELine)
    {
        // A step clears what has come during the first frames, so the rest names shaders that were
        // first handed over during play.
        if (aText.starts_with("The graphics card gets {\"Shader\":\"Assets/")) late += aText + '\n';
    };
    Player player({
        Player::KnowTheGame(),
        Player::Wait(60),
        [&] { return late.clear(), true; },
        Player::SetSailAs("Ada"),
        Player::OpenChart(),
        Player::Wait(30),
        [&] { return lair = PictureOf(LAIR), Time::Scale = 5, true; },
        [frame = 0]() mutable
        {
            // It taps in calls 1, 31, 61 and so on, because a clamped tap may bring the fleet just
            // part of the way.
            if (frame++ % 30 == 0) TapChart(PlaceOf(LAIR)); // far away, and still in the fog
            return Player::Find("Attention/PopupPage") != nullptr;
        },
        [] { return Time::Scale = 1, true; },
        Player::Wait(30),
        Player::Click("Attention/PopupPage/Panel/Buttons/1"),
        [frame = 0]() mutable
        {
            // Once the curtain has opened.
            if (++frame % 30 == 0 && Player::Find("Battle")) Player::Click("Plot/BattlePage/All/Leave")();
            return Player::Find("Plot/ChestPage") != nullptr;
        },
        Player::Wait(30),
        Player::Click("Plot/ChestPage/Panel/Take"),
        Player::Read("Plot/RankPage/Panel/Name", "Terror of Rowing Boats"),
        Player::Wait(30),
        Player::Click("Plot/RankPage/Panel/Leave"),
        Player::Read(coins, "316"),
        Player::Wait(30),
        [] { return TapChart(PlaceOf("Chart/Land/Fleet") + Vector3(20, -20, 0)), true; },
        [&] { return IsSeen(GOAL) && (goal = PlaceOf(GOAL), true); },

        // The next start, from the midst of the chart.
        [] { return VesperApp::Instance()->RestartGame(), true; },
        [] { return !Player::Find("Main/MainPage"); },
        Player::SetSailAs("Ada"),
        Player::Read(coins, "316"),
        Player::OpenChart(),
        [&] { return IsSeen(GOAL) && PlaceOf(GOAL) == goal; },
        [&] { return IsSeen(LAIR + "/Name") && PictureOf(LAIR) != lair; },
        Player::Wait(30), // until the fog is there
        [] { return MistyCore::Instance()->IsExplored(PlaceOf("Chart/Land/Port Hesper")); },
        [] { return !MistyCore::Instance()->IsExplored(PlaceOf("Chart/Land/The Last Biscuit")); },
        Player::Click("Main/MainPage/Top/Portrait"),
        Player::Read("Plot/CaptainPage/Panel/Medal/Rank", "Terror of Rowing Boats"),
        [] { return Application::Quit(), true; },
    });
    Play(8000);
    Console::OnLine = before;
    EXPECT_TRUE(player.IsDone()) << player.Next();
    EXPECT_EQ(late, "") << "isn't in Programs/list.asset";
}

TEST_F(SampleGame, FightsWhereTheChartIsSeenAndKeepsWhatIsWonAtOnce)
{
    const std::string popup = "Attention/PopupPage", settings = "Plot/SettingsPage";
    const auto isAtLair = []
    {
        LuaGlobalState::Instance().LuaEnv()->Run("isThere = require('Game.Chart').isAtLair()", "test");
        return LuaGlobalState::Globals().Get<bool>("isThere");
    };
    const auto goOnAt = [](float aScale) -> Player::Step { return [=] { return Time::Scale = aScale, true; }; };
    // True at first, so that the last check also fails if the step that sets it is never reached.
    bool isAsked = true;
    const Player player({
        []
        {
            // Takes the place of KnowTheGame, as story and guide are marked as known here, and
            // also says where the fleet starts.
            Preferences::SetText("progress 10001",
                                 "{account={known={story=true,guide=true}},chart={x=104,y=72}}"); // not far from it
            return true;
        },
        Player::SetSailAs("Ada"),
        Player::OpenChart(),
        Player::Wait(30),
        []
        {
            // The settings are opened right after this, while the fleet is still on its way, so
            // that it arrives behind them. The popup must wait until they are closed.
            return LuaGlobalState::Instance().LuaEnv()->Run(
                       "local lair = require('Game.Sea').find(2) require('Game.Chart').sail(lair.x, lair.y)", "test"),
                   true;
        },
        Player::Click("Main/MainPage/Top/Settings"),
        [=] { return Player::Find(settings) != nullptr; },
        goOnAt(5),
        isAtLair,
        goOnAt(1),
        Player::Wait(60),
        [&] { return isAsked = Player::Find(popup), true; },
        Player::Click(settings + "/Panel/Buttons/Back"),
        [=] { return Player::Find(popup) != nullptr; },
        Player::Wait(30),
        Player::Click(popup + "/Panel/Buttons/1"),
        [] { return Player::Find("Battle") && (Time::Scale = 15, true); },
        Player::Read("Plot/BattlePage/All/Word/Text", "Victory!"),
        [] { return VesperApp::Instance()->RestartGame(), true; },
        [] { return !Player::Find("Main/MainPage"); },
        goOnAt(1),
        Player::SetSailAs("Ada"),
        Player::Read("Plot/RankPage/Panel/Name", "Terror of Rowing Boats"),
        Player::Wait(30),
        Player::Click("Plot/RankPage/Panel/Leave"),
        Player::Read("Main/MainPage/Top/Coins/Number", "316"),
        Player::OpenChart(),
        [] { return IsSeen(LAIR + "/Name") && !IsSeen(LAIR + "/Raider"); },
        [] { return Application::Quit(), true; },
    });
    Play(8000);
    // The restart comes with the word "Victory!", before any chest is taken; rank and coins must
    // be there after the next login all the same.
    EXPECT_TRUE(player.IsDone()) << player.Next();
    EXPECT_FALSE(isAsked) << "behind the settings";
}

TEST_F(SampleGame, ShowsWhatToDoOnTheChartUntilTheFirstAttack)
{
    const std::string hint = "Main/MainPage/obj_SectionRoot/ChartSection/Hint";
    const auto tap = [](const Vector3 &aFromPort) -> Player::Step
    {
        return Player::InTurn({
            [=]
            {
                // Not by TapChart, whose clamping could move the tap away from the very spot that
                // is meant.
                const Vector3 place = PlaceOf("Chart/Land/Port Hesper") + aFromPort;
                Player::Tap(Vector2(Player::Find("Chart/Camera")->Get<Camera>()->WorldToScreen(place)));
                return true;
            },
            Player::Wait(3),
        });
    };
    // Noted after the taps on the port and on its mountain, neither of which may set a goal. The
    // tap 7.5 to the left of the port must set one, with the hint still shown.
    bool staysAtHome = false;
    const Player player({
        Player::KnowTheGame(),
        Player::SetSailAs("Ada"),
        Player::OpenChart(),
        Player::Wait(30),
        tap({}),               // the port before which it lies
        tap({-1.6f, 3.2f, 0}), // its mountain
        [&] { return staysAtHome = IsSeen(hint) && !IsSeen(GOAL), true; },
        tap({-7.5f, 0, 0}), // the water beside it
        [&] { return IsSeen(hint) && IsSeen(GOAL); },
        []
        {
            // A win by script has to be enough to end the hint, which must then stay away when the
            // chart is opened again.
            LuaGlobalState::Instance().LuaEnv()->Run("require('Game.Chart').win(require('Game.Sea').find(2))", "test");
            return true;
        },
        [&] { return !IsSeen(hint); },
        Player::Click("Main/MainPage/Bottom/Town"),
        Player::Wait(30),
        Player::OpenChart(),
        Player::Wait(30),
        [&] { return !IsSeen(hint); },
        [] { return Application::Quit(), true; },
    });
    Play(600, 640, 360);
    EXPECT_TRUE(player.IsDone()) << player.Next();
    EXPECT_TRUE(staysAtHome);
}

TEST_F(SampleGame, SailsToALairByItsNameAndByItsRaider)
{
    const auto goal = []
    {
        // 2 is the number by which Sea.find knows the lair; 0 is what a tap on the open sea
        // leaves.
        LuaGlobalState::Instance().LuaEnv()->Run("goal = require('Game.Chart').goal", "test");
        return LuaGlobalState::Globals().Get<int32_t>("goal");
    };
    const auto tap = [&](const std::string &aThing, Vector2 aPart, int32_t aGoal) -> Player::Step
    {
        return Player::InTurn({
            [=]
            {
                const SceneObject *thing = Player::Find(LAIR + aThing);
                Vector3 place = thing->Transform().Position();
                // A label is tapped at a part of its width: if that is 200, 0.45 lies 90 units
                // from its origin, and a height of -3 lies 132 units below. A thing without a
                // label is tapped at its own position.
                if (const auto *name = thing->Get<Label>())
                    place = name->Rect().PointToWorld(Vector3(aPart * Vector2(name->PreferredWidth(), 44), 0));
                Player::Tap(Vector2(Player::Find("Chart/Camera")->Get<Camera>()->WorldToScreen(place)));
                return true;
            },
            Player::Wait(3),
            [=]
            {
                EXPECT_EQ(goal(), aGoal) << aThing << ' ' << aPart.x;
                return true;
            },
        });
    };
    const std::string name = "/Name/Text";
    // Before each tap on the name one on the sea sets the goal back to 0; otherwise the 2 of an
    // earlier tap would pass for the result of the next.
    const Player player({
        []
        {
            Preferences::SetText("progress 10001",
                                 "{account={known={story=true,guide=true}},chart={x=104,y=79}}"); // before its shore
            return true;
        },
        Player::SetSailAs("Ada"),
        Player::OpenChart(),
        Player::Wait(30),
        [] {
            return Input::TurnWheel({0, -30}), true;
        }, // names are largest from far away
        Player::Wait(30),
        tap("/Raider", {}, 2),
        tap(name, {0, -3}, 0), // the open sea
        tap(name, {-0.45f, 0}, 2),
        tap(name, {0, -3}, 0),
        tap(name, {0.45f, 0}, 2),
        [] { return Application::Quit(), true; },
    });
    Play(2000, 640, 360);
    EXPECT_TRUE(player.IsDone()) << player.Next();
}

TEST_F(SampleGame, HasAChartToDragAndPinch)
{
    using enum PointerChange::EKind;
    // Null until the chart is open, so placeAt and middle must not be called before the step that
    // sets it.
    Camera *camera = nullptr;
    Vector3 held, let, rest;
    // farLeft starts so high that the first measurement replaces it, and a run without any would
    // fail the last check.
    float farLeft = 1000, height = 0;
    const Vector2 from(90, 40), to(50, 44), mouse(40, 30);
    const auto placeAt = [&](Vector2 aPoint) { return camera->ScreenToWorld({aPoint, 0}); };
    const auto middle = [&] { return camera->Transform().Position(); };
    const auto check = [&](const char *aWhat, std::function<bool()> aIsRight) -> Player::Step
    {
        return [=]
        {
            EXPECT_TRUE(aIsRight()) << aWhat;
            return true;
        };
    };
    const auto drag = [](Vector2 aFrom, Vector2 aTo) -> Player::Step
    {
        return [=, frame = 0]() mutable
        {
            // Eleven calls make a drag: PRESSED at aFrom, then MOVED by tenths, until frame 10 is
            // exactly at aTo. The finger stays down until lift.
            Input::Tell({frame == 0 ? PRESSED : MOVED, 0, glm::mix(aFrom, aTo, float(frame) / 10)});
            return ++frame > 10;
        };
    };
    const auto lift = [](Vector2 aPoint) -> Player::Step {
        return [=] { return Input::Tell({RELEASED, 0, aPoint}), true; };
    };
    // The first drag goes to the left, so the camera must glide to the right after the release: by
    // more than 0.3 but less than 15 in 150 frames, and then by less than 0.05 in 30 more.
    std::vector<Player::Step> steps{
        Player::KnowTheGame(),
        Player::SetSailAs("Ada"),
        Player::OpenChart(),
        Player::Wait(30),
        [&] { return camera = Player::Find("Chart/Camera")->Get<Camera>(), held = placeAt(from), true; },
        drag(from, to),
        Player::Wait(1),
        check("what is held stays below the finger", [&] { return glm::distance(placeAt(to), held) < 0.3f; }),
        [&] { return let = middle(), true; },
        lift(to),
        Player::Wait(150),
        check("it glides on", [&] { return middle().x > let.x + 0.3f && middle().x < let.x + 15; }),
        [&] { return rest = middle(), true; },
        Player::Wait(30),
        check("and stands still", [&] { return glm::distance(middle(), rest) < 0.05f; }),
        [&] {
            // Pointer -1 moves without having been pressed, as a mouse does. The place below it is
            // noted before the wheel turns, because the zoom has to keep it there.
            return Input::Tell({MOVED, -1, mouse}), held = placeAt(mouse), height = camera->Height, true;
        },
        [] {
            return Input::TurnWheel({0, 2}), true;
        },
        Player::Wait(60),
        check("the wheel takes it nearer", [&] { return camera->Height < height * 0.95f; }),
        check("to where the mouse is", [&] { return glm::distance(placeAt(mouse), held) < 0.3f; }),
    };
    for (int32_t i = 0; i < 40; ++i)
        for (const Player::Step &step : {drag({25, 40}, {100, 40}), lift({100, 40}), Player::Wait(5)})
            steps.push_back(
                [&, step]() mutable
                {
                    // Measured before each call, so that the furthest point is caught even where
                    // the view springs back between drags. The step is captured by copy: the
                    // loop's own is gone when the game runs, and each drag needs a frame count of
                    // its own.
                    farLeft = std::min(farLeft, placeAt({0, 0}).x);
                    return step();
                });
    steps.push_back(Player::Wait(60));
    steps.push_back(check("it comes back from the edge", [&] { return placeAt({0, 0}).x > farLeft + 0.5f; }));
    steps.push_back([] { return Application::Quit(), true; });
    Player player(steps);
    Play(4000);
    EXPECT_TRUE(player.IsDone()) << player.Next();
    // The view may be pulled below 9, which shows that the edge gives way, but must stop before
    // 1.4.
    EXPECT_GT(farLeft, 1.4f) << "the fog ends there";
    EXPECT_LT(farLeft, 9) << "it gives way";
}

TEST_F(SampleGame, LightsItsChartByTheSunAndByLamps)
{
    struct Look
    {
        int32_t Sea = 0, Lighthouse = 0;
    };
    std::vector<Look> looks;
    const auto brightest = [](const Vector3 &aPlace)
    {
        const Vector2 middle(Player::Find("Chart/Camera")->Get<Camera>()->WorldToScreen(aPlace));
        PixelTexture *photo = PixelTexture::Capture({middle - 2.0f, Vector2(4)}, nullptr);
        const Bytes pixels = photo->Pixels();
        DestroyNow(photo);
        int32_t most = 0;
        // A pixel has four bytes, of which the fourth is left out, so the sum lies between 0 and
        // 765. The brightest of the square's pixels counts, so a small lamp isn't lost in an
        // average.
        for (size_t i = 0; i < pixels.size(); i += 4) most = std::max(most, pixels[i] + pixels[i + 1] + pixels[i + 2]);
        return most;
    };
    std::vector<Player::Step> steps{
        Player::KnowTheGame(),
        Player::SetSailAs("Ada"),
        Player::OpenChart(),
        Player::Wait(30),
        []
        {
            // Time stands still from here on, or the hours set below would run on while the steps
            // wait.
            uNimbTimeline::instance->SetPlaySpeed(0);
            return true;
        },
    };
    // Noon comes first, so looks[0] is the day and looks[1] the night. The hour is captured by
    // copy, as this loop is over before the steps run.
    for (const float hour : {12.0f, 0.0f})
        steps.insert(
            steps.end(),
            {
                [=] { return uNimbTimeline::instance->SetTimeline(hour), true; },
                Player::Wait(5),
                [&]
                {
                    const Vector3 port = PlaceOf("Chart/Land/Port Hesper");
                    looks.push_back({brightest(port - Vector3(0, 7, 0)), brightest(port + Vector3(4.1f, 1.3f, 0))});
                    return true;
                },
            });
    steps.push_back([] { return Application::Quit(), true; });
    const Player player(steps);
    Play(600);
    ASSERT_TRUE(player.IsDone());
    // If the sea has 60 at night, it needs more than 120 at noon, and the lighthouse more than 180
    // at night.
    EXPECT_GT(looks[0].Sea, 2 * looks[1].Sea);
    EXPECT_GT(looks[1].Lighthouse, 3 * looks[1].Sea);
}

TEST_F(SampleGame, LeavesNothingOfItsChartToTheNextGame)
{
    std::vector<size_t> counts; // of objects, at each start
    std::vector<Player::Step> steps{Player::KnowTheGame()};
    // Each round ends at the same point, 120 frames after the main page has gone, so that the
    // counts can be compared. The game has to be made known just once, before the first.
    for (int32_t start = 0; start < 4; ++start)
        for (const Player::Step &step :
             std::vector<Player::Step>{
                 Player::SetSailAs("Ada"),
                 Player::OpenChart(),
                 Player::Wait(30),
                 [] { return VesperApp::Instance()->RestartGame(), true; },
                 [] { return !Player::Find("Main/MainPage"); },
                 Player::Wait(120),
                 [&] { return counts.push_back(Objects::Count()), true; },
             })
            steps.push_back(step);
    steps.push_back([] { return Application::Quit(), true; });
    Player player(steps);
    Play(4000);
    ASSERT_TRUE(player.IsDone());
    EXPECT_EQ(counts[3], counts[1]); // the first start also makes what stays for good
}

TEST_F(SampleGame, SailsForAnHourWithoutGrowing)
{
    // At this pace the hour takes 30 seconds of the player's time.
    constexpr int32_t SECONDS = 120; // of the game in each of the player's
    std::mt19937 random(3);
    double start = 0;
    struct Use // the least of an hour's part, for popups and sounds come and go
    {
        int64_t Objects = INT64_MAX, Scripts = INT64_MAX, All = INT64_MAX;
    } early, late;
    const auto hours = [&] { return (Time::Now() - start) / 3600; };
    const auto measure = [](Use &aLeast)
    {
        // Garbage goes first, so that what scripts have already let go isn't taken for growth.
        LuaGlobalState::Instance().ForceGC(false);
        aLeast.Objects = std::min(aLeast.Objects, int64_t(Objects::Count()));
        aLeast.Scripts = std::min(aLeast.Scripts, int64_t(LuaGlobalState::Instance().LuaEnv()->Memory()));
        const auto all = mallinfo2(); // the engine's own figure is up to a second old, which is a good part of the hour
        // uordblks leaves out the blocks that malloc maps one by one; hblkhd has those, so it
        // takes both.
        aLeast.All = std::min(aLeast.All, int64_t(all.uordblks + all.hblkhd));
    };
    Player player({
        Player::KnowTheGame(),
        Player::SetSailAs("Ada"),
        Player::OpenChart(),
        Player::Wait(30),
        [&] { return start = Time::Now(), Time::Scale = SECONDS, true; },
        [&, frame = 0]() mutable
        {
            // From -100 to 99 across and from -50 to 49 in height, counted from where the fleet is
            // now. With the fixed seed the draws are the same in each run.
            const Vector3 way(float(random() % 200) - 100, float(random() % 100) - 50, 0);
            if (++frame % 20 == 0) TapChart(PlaceOf("Chart/Land/Fleet") + way);
            for (const char *button : {"Attention/PopupPage/Panel/Buttons/2", "Plot/ChestPage/Panel/Take"})
                if (frame % 30 == 0 && Player::Find(button)) Player::Click(button)();
            // What is made once in the first tenth of the hour is in both measurements and so
            // doesn't count as growth. Each takes the least of many samples, so one crowded moment
            // changes nothing.
            if (frame % 20 == 0 && hours() > 0.1 && hours() < 0.3) measure(early);
            if (frame % 20 == 0 && hours() > 0.8) measure(late);
            return hours() > 1;
        },
        [] { return Application::Quit(), true; },
    });
    Play(8000);
    EXPECT_TRUE(player.IsDone()) << player.Next();
    EXPECT_LT(late.Objects - early.Objects, 50);
    EXPECT_LT(late.Scripts - early.Scripts, 400'000) << "they note what the fleet has seen";
    EXPECT_LT(late.All - early.All, 10'000'000) << "drawing in software takes some megabytes now and then";
}
