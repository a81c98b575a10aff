/*
 * Plays the sample game through logins, restarts and kills, and checks what its saved progress
 * brings back. The tests that play in this process write the progress as text into the preferences
 * before the login, where it is read, and then follow the labels with the steps of a Player. One
 * test runs the packed game as a program of its own and kills it amid its saving; another takes
 * rows out of the tables before packing. Steps depend on their order, since coins and progress
 * carry on from one to the next.
 */
#include "client/app/VesperApp.h"
#include "client/lua/LuaGlobalState.h"
#include "engine/core/Files.h"
#include "engine/core/Time.h"
#include "tests/client/app/Player.h"
#include "tests/client/app/SampleGame.h"
#include "tests/support/Console.h"

#include <regex>

using namespace Engine;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;
using Quillmark::Vesper::VesperApp;

namespace
{
// Built from left to right: DESK and SECTIONS have to come before the paths that begin with them.
const std::string DESK = "Main/MainPage/", COINS = DESK + "Top/Coins/Number", SECTIONS = DESK + "obj_SectionRoot/",
                  SHIPS = SECTIONS + "FleetSection/Panel/List", WORKS = SECTIONS + "YardSection/Panel/List",
                  GOODS = SECTIONS + "StoresSection/Panel/List", PROGRESS = "progress 10001";

void Add(std::vector<Player::Step> &aSteps, const std::vector<Player::Step> &aMore)
{
    aSteps.insert(aSteps.end(), aMore.begin(), aMore.end());
}

// Waiting for "At sea" makes sure that the ship has left before the next step. Wait(30) comes true
// at its 31st try, which gives the page time to come to rest between clicks.
std::vector<Player::Step> SendOut(const std::string &aShip)
{
    return {Player::Click(DESK + "Bottom/Fleet"), Player::Wait(30), Player::ClickEntry(SHIPS, aShip),
            Player::ReadEntry(SHIPS, "At sea"), Player::Wait(30)};
}
}

// The coins follow from the steps: 60 less 40 for the Teacup is 20, less 4 for a fish is 16,
// Patience brings 18 for 34, the Teacup 24 for 58, and the last 7 make 65. A wrong number leaves
// its step waiting, and the test then fails with that step's index.
TEST_F(SampleGame, KeepsWhatACaptainHas)
{
    const auto comesHomeAt = [](const std::string &aTime) -> Player::Step
    {
        return [=]
        {
            // Matches the ship's time of return in the saved text; without a match the text stays
            // as it is. The step has to come before the login, which is when the progress is read.
            const std::regex home(R"(\["teacup"\]=\d+)");
            const std::string text = Preferences::GetText(PROGRESS);
            return Preferences::SetText(PROGRESS, std::regex_replace(text, home, "[\"teacup\"]=" + aTime)), true;
        };
    };
    std::vector<Player::Step> steps{
        Player::KnowTheGame(),
        Player::SetSailAs("Ada"),
        Player::Click(DESK + "Bottom/Yard"),
        Player::Wait(30),
        Player::ClickEntry(WORKS, "Teacup"),
        Player::Read(COINS, "20"),
        Player::Click(DESK + "Bottom/Town"),
        Player::Wait(30),
        Player::ClickEntry(GOODS, "Fish"),
        Player::Wait(30),
        Player::Click("Plot/TradePage/Panel/Buy"),
        Player::ReadEntry(GOODS, "1"),
        Player::Read(COINS, "16"),
        Player::Wait(30),
    };
    // She comes home while the game is paused.
    Add(steps, SendOut("Patience"));
    Add(steps,
        {
            []
            {
                // A return at 1 is long past, so she is due at once. Pausing and resuming within
                // the same step is what has to bring her pay in.
                LuaGlobalState::Instance().LuaEnv()->Run("require('Game.Company').home.patience = 1", "test");
                Application::Pause(true);
                Application::Pause(false);
                return true;
            },
            Player::Wait(2),
            Player::Read(COINS, "34"),
        });
    // She is at sea when the captain goes ashore, and still when he is back.
    Add(steps, SendOut("Teacup"));
    Add(steps,
        {
            Player::Click(DESK + "Top/Settings"),
            Player::Wait(30),
            Player::Click("Plot/SettingsPage/Panel/Buttons/Leave"),
            Player::Wait(30),
            Player::Click("Attention/PopupPage/Panel/Buttons/1"),
            [] { return !Player::Find(DESK); },
            Player::SetSailAs("Ada"),
            Player::Read(COINS, "34"),
            Player::ReadEntry(SHIPS, "At sea"),
            [] { return VesperApp::Instance()->RestartGame(), true; },
            [] { return !Player::Find(DESK); },
            // The clock was years ahead, and is set right: from now on, her trip takes no longer than any.
            comesHomeAt("4000000000"),
            Player::SetSailAs("Ada"),
            Player::ReadEntry(SHIPS, "At sea"),
            [] { return VesperApp::Instance()->RestartGame(), true; },
            [] { return !Player::Find(DESK); },
            [] { return Preferences::GetText(PROGRESS).find("4000000000") == std::string::npos; },
            // The next day, she has been home for long.
            comesHomeAt("1"),
            Player::SetSailAs("Ada"),
            Player::Read(COINS, "58"),
            Player::ReadEntry(SHIPS, "Teacup"),
            Player::Click(DESK + "Bottom/Town"),
            Player::Wait(30),
            Player::ReadEntry(GOODS, "1"),
            Player::Click(SECTIONS + "TownSection/Panel/Tabs/Log"),
            Player::ReadEntry(SECTIONS + "LogSection/Panel/List", "2. Teacup"),
            Player::Click(DESK + "Bottom/Yard"),
            Player::ReadEntry(WORKS, "Built"),
            // What comes last isn't lost, though no frame follows.
            []
            {
                // No frame comes between earning and quitting, so quitting itself has to save the
                // 7 coins.
                LuaGlobalState::Instance().LuaEnv()->Run("require('Game.Company').earn(7)", "test");
                return Application::Quit(), true;
            },
        });
    const Player player(steps);
    Play(6000);
    EXPECT_TRUE(player.IsDone()) << player.Next();
    EXPECT_NE(Preferences::GetText(PROGRESS).find("[\"coins\"]=65"), std::string::npos);
}

TEST_F(SampleGame, LeadsFromGoalToGoal)
{
    const std::string notice = DESK + "Top/Notice/Text", stores = "Buy something at the town's stores: +50";
    const auto restart = [] { return VesperApp::Instance()->RestartGame(), true; };
    const auto isAshore = [] { return !Player::Find(DESK); };
    // The third goal, the sails, is met from the start and pays 50 on top of 60. A restart while
    // it is praised must not pay it again, so 110 stays. The fish then costs 4 and its goal pays
    // 50, which makes 156. KnowTheGame marks 50 goals as reached, so none is left and the gossip
    // begins; the scale of 10 makes the next piece come sooner.
    const Player player({
        // The sails were there before they became the goal.
        []
        {
            Preferences::SetText(PROGRESS, "{account={known={story=true,guide=true}},goals={reached={true,true}},"
                                           "company={coins=60,built={'sails'}}}");
            return true;
        },
        Player::SetSailAs("Ada"),
        Player::Read(notice, "Well done, captain! +50"),
        Player::Read(COINS, "110"),
        restart, // amid the praise
        isAshore,
        Player::SetSailAs("Ada"),
        Player::Read(notice, stores),
        Player::Read(COINS, "110"),
        Player::Wait(30),
        [] { return LuaGlobalState::Instance().LuaEnv()->Run("require('Game.Language').choose('zh')", "test"), true; },
        Player::Read(notice, "在小镇商店买点东西：+50"),
        [] { return LuaGlobalState::Instance().LuaEnv()->Run("require('Game.Language').choose('en')", "test"), true; },
        Player::Read(notice, stores),
        Player::Click(DESK + "Bottom/Town"),
        Player::Wait(30),
        Player::ClickEntry(GOODS, "Fish"),
        Player::Wait(30),
        Player::Click("Plot/TradePage/Panel/Buy"),
        Player::Read(notice, "Well done, captain! +50"),
        Player::Read(notice, "Have the yard deepen the holds: +80"),
        Player::Read(COINS, "156"),
        // Beyond the last goal there is gossip, and more of it as time goes by.
        restart,
        isAshore,
        Player::KnowTheGame(),
        Player::SetSailAs("Ada"),
        Player::Read(notice, "High water at dusk. Mind your boots."),
        [] { return Time::Scale = 10, true; },
        Player::Read(notice, "Berth nine is closed. A seal is asleep in it."),
        [] { return Time::Scale = 1, Application::Quit(), true; },
    });
    Play(6000);
    EXPECT_TRUE(player.IsDone()) << player.Next();
}

TEST_F(SampleGame, BeginsAnewWhatCannotBeRead)
{
    const std::string account = "{account={known={story=true,guide=true}},";
    std::vector<Player::Step> steps;
    // Adds one whole game to the steps. The restart, and the wait until the desk is gone, end that
    // game before the next text is written, so it can't mix with the old progress. aProgress is
    // copied into its step, which runs long after this call.
    const auto play = [&](const std::string &aProgress, const std::vector<Player::Step> &aGame)
    {
        steps.push_back([=] { return Preferences::SetText(PROGRESS, aProgress), true; });
        steps.push_back(Player::SetSailAs("Ada"));
        Add(steps, aGame);
        steps.push_back([] { return VesperApp::Instance()->RestartGame(), true; });
        steps.push_back([] { return !Player::Find(DESK); });
    };
    // None of these gives an account that knows the story, so the story page has to show up and
    // the coins begin at 60. The last two can be read as Lua values but have the wrong shape.
    for (const char *text : {"", "{", "{{{1", "\xff\x01}", "42", "{account={known=5}}"})
        play(text, {Player::Click("Main/StoryPage/Skip"), Player::Read(COINS, "60")});

    std::optional<Vector3> home;
    const auto isAtHome = [&]
    {
        const Vector3 place = Player::Find("Chart/Land/Fleet")->Transform().Position();
        // The first game sets home, as value_or makes it compare the place with itself. Each later
        // one must find the fleet at exactly that place, or the step never comes true.
        return place == home.value_or(place) && (home = place, true);
    };
    // The account is sound here, so no story comes first, and a damaged field must not spoil the
    // rest. 1e999 is too large for a number and reads as infinity. The log and the chart are
    // opened because they have to work with what is left of those fields.
    for (const std::string part : {
             R"(chart=7,company={},stores="all",bottles={own={url=5}})",
             R"(chart={x="7",way={1},goal=99,seen=5,won={}})",
             R"(chart={x=1e999,y=-4,way={0,"a"},goal={},seen={-1,99999999},won={0,77}})",
             R"(chart={x=1,y=61,way={},seen={1e30,"a",{}}})", // no ship gets away from there
             R"(company={coins=60.5,built={"raft",3},home={teacup="now"},log={{ship=1}}})",
             R"(company={built={"raft"},home={raft=5},voyages=1,log={{ship=77,pay=1}}})",
         })
        play(account + part + "}", {
                                       Player::Read(COINS, "60"),
                                       Player::Click(DESK + "Bottom/Town"),
                                       Player::Wait(5),
                                       Player::Click(SECTIONS + "TownSection/Panel/Tabs/Log"),
                                       Player::Wait(5),
                                       Player::OpenChart(),
                                       Player::Wait(30),
                                       isAtHome,
                                   });
    steps.push_back([] { return Application::Quit(), true; });
    const Player player(steps);
    const ExpectedLine unreadable("can't be read, and begins anew"), odd("isn't like its example, and waits");
    Play(8000);
    EXPECT_TRUE(player.IsDone()) << player.Next();
}

TEST_F(SampleGame, LosesNothingWhenItIsKilled)
{
    const std::filesystem::path content = mFolder / "content", preferences = mFolder / "data/preferences";
    std::filesystem::copy(Source("content"), content, std::filesystem::copy_options::recursive);
    // Buys one fish a frame while it can, and then sells the whole stock. With fish at 4 coins,
    // the coins and 4 times the fish come to 60 after each trade, so a save of half a trade would
    // show. earned grows by one a frame and tells how far a run got.
    Files::Write(content / "Lua/Game/LuaApp.lua", R"lua(
        local Company, Stores = require("Game.Company"), require("Game.Stores")
        local fish = Stores.goods[1]
        return { onInit = function() end, onDestroy = function() end,
            start = function() require("Framework.Progress").begin("Ada") end,
            update = function()
                Company.earned = Company.earned + 1
                Stores.buy(fish, Stores.canBuy(fish, 1) and 1 or -Stores.stock(fish))
            end })lua");
    ASSERT_EQ(RunProgram("pack", {content, mFolder / "package"}).Status, 0);

    // Another captain's progress lies in the same file, and has to outlast the killed runs
    // unchanged.
    const std::string other = "{company={coins=7}}";
    Preferences::Open(preferences);
    Preferences::SetText("progress Bo", other);
    Preferences::Save();

    int32_t earned = 0;
    for (int32_t run = 0; run < 3; ++run)
    {
        // Tells when to kill the game. The first look at the file counts as a change, since last
        // starts with a default time, so the third change takes two more writes. With an error
        // code, a file that can't be looked at doesn't throw, and isn't counted.
        const auto isWritten = [&, last = std::filesystem::file_time_type(), changes = 0]() mutable
        {
            std::error_code none;
            const auto time = std::filesystem::last_write_time(preferences, none);
            return !none && std::exchange(last, time) != time && ++changes > 2;
        };
        const Outcome killed = RunProgram(
            "vesper", {"--package", mFolder / "package", "--data", mFolder / "data", "--headless"}, isWritten);
        EXPECT_EQ(killed.Status, -1) << killed.Errors;
        // Opened again so that the text comes from the file as the killed game left it.
        Preferences::Open(preferences);
        const std::string text = Preferences::GetText("progress Ada");
        // For coins the pattern becomes \["coins"\]=(\d+), which gives 48 for ["coins"]=48. A
        // field that isn't there gives -1.
        const auto kept = [&](const std::string &aField)
        {
            std::smatch found;
            const std::regex field(R"(\[")" + aField + R"("\]=(\d+))");
            return std::regex_search(text, found, field) ? std::stoi(found[1]) : -1;
        };
        // With 48 coins and 3 fish, for example, this is 48 + 12 = 60.
        EXPECT_EQ(kept("coins") + 4 * kept("fish"), 60) << text;
        // Each run has to go on from what the killed one before it had saved, so the number must
        // have grown.
        EXPECT_GT(kept("earned"), earned);
        earned = kept("earned");
        EXPECT_EQ(Preferences::GetText("progress Bo"), other);
    }
}

TEST_F(SampleGame, GoesOnWithoutWhatAnUpdateTakesOutOfItsTables)
{
    const std::filesystem::path content = mFolder / "content";
    std::filesystem::copy(Source("content"), content, std::filesystem::copy_options::recursive);
    for (const char *table : {"Good", "Medal", "Message", "Portrait", "Ship", "Song"})
    {
        const std::filesystem::path file = content / "tables" / (table + std::string(".csv"));
        // Takes out the row whose first field is 2, together with the line break before it, so
        // rows 1 and 3 then follow each other. The comma in the pattern keeps rows such as 20.
        Files::Write(file, std::regex_replace(Files::ReadText(file), std::regex("\n2,[^\n]*"), ""));
    }
    ASSERT_EQ(RunProgram("pack", {content, mFolder / "package"}).Errors, "");

    const std::string captain = "Plot/CaptainPage/Panel/", settings = "Plot/SettingsPage/Panel/";
    const Player player({
        []
        {
            Preferences::SetInt("portrait", 7); // the last
            // The log names ship 2, whose row is gone from the table; the pay of 18 must be listed
            // all the same.
            Preferences::SetText(PROGRESS, "{account={known={story=true,guide=true}},pirates={sunk=7},"
                                           "company={voyages=1,log={{ship=2,pay=18}}}}");
            return true;
        },
        Player::SetSailAs("Ada"),
        Player::Click(DESK + "Top/Portrait"),
        Player::Read(captain + "Medal/Rank", "Thief of Pirates' Lunches"),
        Player::Wait(30),
        Player::Click(captain + "Close"),
        Player::Wait(30),
        Player::Click(DESK + "Top/Settings"),
        Player::ReadEntry(settings + "Songs/Choices", "Lullaby"),
        Player::Wait(30),
        Player::Click(settings + "Buttons/Back"),
        Player::Wait(30),
        Player::Click(DESK + "Bottom/Town"),
        Player::ReadEntry(GOODS, "Rope"),
        Player::Click(SECTIONS + "TownSection/Panel/Tabs/Log"),
        Player::ReadEntry(SECTIONS + "LogSection/Panel/List", "+18"),
        Player::Click(SECTIONS + "TownSection/Panel/Tabs/Ranks"),
        Player::Wait(5),
        Player::Click(DESK + "Bottom/Quay"),
        Player::Wait(30),
        [] { return Application::Quit(), true; },
    });
    Play(3000);
    EXPECT_TRUE(player.IsDone()) << player.Next();
    EXPECT_EQ(Preferences::GetInt("portrait"), 7);
}
