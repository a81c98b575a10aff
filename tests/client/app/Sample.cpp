/*
 * Plays the sample game from the login to the end and checks what its pages show. Two tests run it
 * as a program of its own and judge its picture or output; the others hand a Player steps that
 * click, type, wait and read, in order, where a step that returns false is asked again. Changes to
 * the platform's answers and to the game's files come before Play, which starts the game. What
 * steps find out goes into local variables captured by reference, which are checked once Play has
 * returned. Those have to be declared before the Player.
 */
#include "client/app/VesperApp.h"
#include "client/core/EnvPath.h"
#include "client/lua/LuaGlobalState.h"
#include "client/sdk/Platform.h"
#include "client/ui/widgets/QuillToggle.h"
#include "engine/audio/SoundEngine.h"
#include "engine/core/Files.h"
#include "engine/core/Preferences.h"
#include "engine/core/Time.h"
#include "engine/render/Screen.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/render/Surface.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Selectable.h"
#include "protocol/Codec.h"
#include "protocol/messages/session.pb.h"
#include "tests/client/app/Player.h"
#include "tests/client/app/SampleGame.h"
#include "tests/client/net/GameServer.h"
#include "tests/engine/render/StoredPicture.h"
#include "tests/support/Console.h"
#include "tests/support/Folder.h"
#include "tests/support/Program.h"

#include <gtest/gtest.h>
#include <map>
#include <random>
#include <set>

using namespace Engine;
using Quillmark::Framework::Enviornment::EnvPath;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;
using Quillmark::Vesper::VesperApp;

namespace
{
/// Whether a thing in the bay has come up that high.
bool IsInBay(const std::string &aName, float aHeight)
{
    // A thing that isn't there counts as not up yet, so this can be asked again and again until
    // the thing appears.
    const SceneObject *object = Player::Find("Bay/Lair/" + aName);
    return object && object->Transform().Position().y > aHeight;
}

void TapInBay(const std::string &aName)
{
    // Unlike IsInBay, this needs the thing to be there. Its place on the screen is worked out at
    // the moment of the tap, as it may have moved since the last one.
    const auto *camera = Player::Find("Start/Camera")->Get<Camera>();
    Player::Tap(Vector2(camera->WorldToScreen(Player::Find("Bay/Lair/" + aName)->Transform().Position())));
}

/// Taps a name that somebody in the talk speaks of, and returns it; none if there is none in view.
std::string ClickLink(const std::string &aList)
{
    const auto *camera = Quillmark::UI::UIProxy::Instance()->GetUICamera();
    const SceneObject *list = Player::Find(aList);
    // Takes the first label that fits, in the order in which the list has them, and leaves the
    // rest alone.
    for (auto *label : list->GetAllBelow<Label>())
    {
        // It begins the text: just inside of its upper left corner.
        if (!label->Text().starts_with("<link=")) continue;
        const auto corners = label->Owner().MakeRect().Corners();
        const Vector2 point = ScreenPoint::FromWorld(corners[1], camera) + Vector2(1.5f, -0.8f);
        // Labels may lie outside of the part of the list that shows. A tap at their place would
        // hit something else, or nothing.
        if (!ScreenPoint::IsIn(Player::Find(aList)->MakeRect(), point, camera)) continue;
        Player::Tap(point);
        const std::string &text = label->Text();
        // The name stands between the end of the colour tag and the next tag. In
        // "<link=7><color=red>Ada</color></link>" the search for '>' starts at "<color=", so it
        // passes over the end of the link tag, and "Ada" is cut out.
        const size_t begin = text.find('>', text.find("<color=")) + 1;
        return text.substr(begin, text.find('<', begin) - begin);
    }
    // Tells the caller to move the list and try once more.
    return {};
}
}

// Nobody touches the game here. It runs for 60 frames without a window and then leaves its picture
// in the test's folder, where it is compared with the one that the documents show.
TEST_F(SampleGame, LooksLikeItsPicture)
{
    RunProgram("vesper", {"--package", mFolder / "package", "--data", mFolder / "data", "--headless", "--frames", "60",
                          "--picture", mFolder / "last.png"});
    ExpectStored(Picture::Read(Files::Read(mFolder / "last.png"), "last.png"), "docs/sample.png");
}

TEST_F(SampleGame, WaitsForThePlatform)
{
    // With a delay the platform's answers come later than the questions. The game has to bear that
    // without an error, and its greeting still has to be the first thing it writes.
    SetPlatform("\"delay\": 0", "\"delay\": 0.01");
    const Outcome outcome = RunProgram("vesper", {"--package", mFolder / "package", "--data", mFolder / "data",
                                                  "--headless", "--size", "128x72", "--frames", "300"});
    EXPECT_EQ(outcome.Errors, "");
    EXPECT_TRUE(outcome.Output.starts_with("The evening star is up.")) << outcome.Output;
}

TEST_F(SampleGame, TellsWhyThePlatformHasNotStarted)
{
    // Only the number in the platform's first answer changes, from 0 to -1, which the game has to
    // take as a failure.
    SetPlatform(R"("initSDK": [{ "type": 1, "tells": { "errornu": "0" } }])",
                R"("initSDK": [{ "type": 1, "tells": { "errornu": "-1" } }])");
    // Lives to the end of the test, so that it is in place while Play runs and the line is
    // written.
    const ExpectedLine line("the platform has not started");
    const Player player({
        [] { return Player::Find("Attention/PopupPage/Panel/Buttons/1") != nullptr; },
        Player::Wait(30),
        Player::Click("Attention/PopupPage/Panel/Buttons/1"), // in front of the picture that hides all else
        [] { return !Player::Find("Attention/PopupPage"); },
        [] { return Application::Quit(), true; },
    });
    Play(300);
    EXPECT_TRUE(player.IsDone()) << player.Next();
}

TEST_F(SampleGame, AsksAgainWhereThePlatformsAnswerCantBeRead)
{
    // The platform's own answer of this type is put off for far longer than the test runs. The
    // only answers that arrive are those which the steps give below.
    SetPlatform(R"("type": 6,)", R"("type": 6, "delay": 1000,)");
    // The text is copied into the step, as it is called long after this has returned.
    const auto answer = [](const std::string &aText) -> Player::Step
    { return [=] { return Platform::sdkCallBack(6, aText), true; }; };
    // One step made of four, since two different bad answers have to lead to the same complaint.
    // It also closes the popup, so the second complaint can't be mistaken for the first one still
    // standing there.
    const auto complain =
        Player::InTurn({Player::Read("Attention/PopupPage/Panel/Text",
                                     "The harbour master doesn't answer.\nPlease check your connection."),
                        Player::Wait(30), Player::Click("Attention/PopupPage/Panel/Buttons/1"), Player::Wait(30)});
    const ExpectedLine line("the platform's answer 6 can't be read: 502 Bad Gateway");
    const Player player({
        Player::Wait(30),
        answer("502 Bad Gateway"),
        complain,
        answer(R"({"errornu":0,"servers":[]})"),
        complain,
        answer(R"({"errornu":0,"servers":[{"name":{"en":"Ada\ud83d"},"region":"farSeas","captains":1,"state":1}]})"),
        Player::ReadEntry("Main/LoginPage/Panel/List", "Ada\uFFFD"),
        [] { return Application::Quit(), true; },
    });
    Play(600);
    EXPECT_TRUE(player.IsDone()) << player.Next();
}

TEST_F(SampleGame, FindsTheHarbourOfTheLastTimeInWhateverList)
{
    // Keeps the platform's own list away, so that the test decides when a list comes and what is
    // in it.
    SetPlatform(R"("type": 6,)", R"("type": 6, "delay": 1000,)");
    const std::string login = "Main/LoginPage/Panel/";
    const auto run = [](const std::string &aScript) -> Player::Step
    { return [=] { return LuaGlobalState::Instance().LuaEnv()->Run(aScript, "test"), true; }; };
    /// The platform's list, of harbours with these letters.
    const auto answer = [](const std::string &aLetters) -> Player::Step
    {
        std::string servers;
        // The number of a harbour is the code of its letter: H gives "serverID":72, "Port H" and
        // "H港". It stays the same wherever the letter stands in the list, which lets the test move
        // a harbour to another place without making it a different one.
        for (const char letter : aLetters)
            servers += std::string(servers.empty() ? "" : ",") + R"({"serverID":)" + std::to_string(letter) +
                       R"(,"name":{"en":"Port )" + letter + R"(","zh":")" + letter +
                       R"(港"},"region":"farSeas","captains":1,"state":1})";
        // The list is put together once, when the step is made, and copied into it.
        return [=] { return Platform::sdkCallBack(6, R"({"errornu":0,"servers":[)" + servers + "]}"), true; };
    };
    // The game starts anew and has to ask for the list again, so the answer comes only after a
    // wait. Then the captain sails without choosing a harbour, and the one shown is what the game
    // has remembered.
    const auto moorAgain = [&](const std::string &aLetters, const std::string &aHarbour = "Port H")
    {
        return Player::InTurn({[] { return VesperApp::Instance()->RestartGame(), true; }, Player::Wait(30),
                               answer(aLetters), Player::SetSailAs("Ada"),
                               Player::Read("Main/MainPage/Top/Harbour", aHarbour)});
    };
    // A bare 8 means the eighth in the list, which is H in ABCDEFGH. With N in front, H is the
    // ninth and still has to be found. In HG it is the first, so the number kept has to become 1.
    // Then 2 is written over it, as if another choice had been made elsewhere, and that has to
    // win: G is the second.
    const Player player({
        Player::KnowTheGame(),
        [] { return Preferences::SetInt("harbour", 8), true; }, // as older versions kept it
        Player::Wait(30),
        // The player closes the platform's window, and asks for it again.
        run("PlatformWrapper.waiting = {}"),
        Player::SetSailAs("Ada"),
        Player::Wait(5),
        answer("ABCDEFGH"),
        Player::ReadEntry(login + "List", "Port H"),
        run("require('Game.Language').choose('zh')"),
        Player::Wait(5),
        Player::ReadEntry(login + "List", "H港"),
        run("require('Game.Language').choose('en')"),
        answer("ABCD"), // too late
        Player::Wait(5),
        Player::Click(login + "Sail"),
        Player::Read("Main/MainPage/Top/Harbour", "Port H"),
        moorAgain("NABCDEFGH"),
        moorAgain("HG"),
        // While the update is taken back, an older version begins there, too, and she may leave for another one.
        [] { return Preferences::GetInt("harbour") == 1; },
        [] { return Preferences::SetInt("harbour", 2), true; },
        moorAgain("HG", "Port G"),
        [] { return Application::Quit(), true; },
    });
    Play(3000);
    EXPECT_TRUE(player.IsDone()) << player.Next();
}

TEST_F(SampleGame, IsPlayedThroughAllItsPages)
{
    // Names of places that occur often. Those that lie in sections are found whether they stand in
    // the list of ships, goods or talk, so each test of an entry names its list.
    const std::string login = "Main/LoginPage/Panel/", sections = "Main/MainPage/obj_SectionRoot/",
                      ships = sections + "FleetSection/Panel/List", goods = sections + "StoresSection/Panel/List",
                      talk = sections + "TalkSection/Panel/List",
                      pirates = "Pirates! Tap their ship to fire our cannon.";
    // Reads the number as the page shows it, not the one that the game keeps. The page has to be
    // there, and the label must begin with a number, or stoi throws.
    const auto coins = [] { return std::stoi(Player::Find("Main/MainPage/Top/Coins/Number")->Get<Label>()->Text()); };
    int32_t coinsBefore = 0;
    // Found by a step on the quay; the steps see it by reference, because it is still null when
    // the list of steps is made.
    Transform *captain = nullptr;
    std::string spokenOf, said;
    float loudest = 0;
    // The first two start with the value that fails the test, so it can't pass if their step was
    // never reached.
    bool hasAsked = false, opensMore = true, isMute = false;
    Vector2 second;
    // One long voyage, where later steps rely on what earlier ones have left: the coins that are
    // spent, the name, the harbour and the language. A step that is moved or left out changes the
    // numbers that are read after it. Waits stand where a page has to come in or go out before the
    // next click can reach what it should.
    Player player({
        Player::KnowTheGame(),
        Player::Click(login + "Sail"), // without a name
        Player::Wait(2),
        [&] { return hasAsked = Player::Find(login + "Captain")->Get<InputField>()->IsWriting(); },
        Player::Write(" 郑⭐和😀❤️ "), // only what the font has
        Player::Wait(2),
        Player::Click(login + "Portraits/Item_3_0"), // right of the middle
        Player::Wait(30),
        Player::Drag(login + "List", {0, 40}),
        Player::Wait(100), // until it stands still
        Player::ClickEntry(login + "List", "Old Customs House"),
        Player::Wait(2),
        Player::Click(login + "Sail"),
        Player::Read("Main/MainPage/Top/Captain", "郑和"),
        Player::Read("Main/MainPage/Top/Harbour", "Old Customs House"),
        Player::Wait(60),
        Player::Read("Main/MainPage/Bottom/Yard/New/Number", "1"), // the captain can pay for a new boat
        Player::Click("Main/MainPage/Top/Portrait"),
        Player::Read("Plot/CaptainPage/Panel/Ribbon/Name", "郑和"),
        Player::Wait(30),
        Player::Click("Plot/CaptainPage/Panel/Close"),
        Player::Wait(30),
        Player::ClickEntry(ships, "Evening Star"),
        Player::ReadEntry(ships, "At sea"),
        [] { return Time::Scale = 10, true; },
        Player::Read("Main/MainPage/Top/Coins/Number", "68"),
        []
        {
            // The commas make one expression of it that ends in true. Time goes back to its usual
            // pace first, so that no voyage speeds on while the coins are spent.
            return Time::Scale = 1,
                   LuaGlobalState::Instance().LuaEnv()->Run("Logic.gmLogic:dealGm('coins 132')", "test"), true;
        },
        Player::Click("Main/MainPage/Bottom/Yard"),
        Player::Read(sections + "YardSection/Panel/Title", "The yard"),
        Player::ClickEntry(sections + "YardSection/Panel/List", "Deeper holds"),
        Player::Read("Effect/Word/Text", "200 more coins"),
        Player::ClickEntry(sections + "YardSection/Panel/List", "Lighter sails"),
        Player::Read("Main/MainPage/Top/Coins/Number", "50"),
        Player::Click("Main/MainPage/Bottom/Town"),
        Player::Wait(5),
        Player::ClickEntry(goods, "Fish"),
        Player::Wait(30),
        Player::Drag("Plot/TradePage/Panel/Wheel", {0, 9}), // two steps: three fish
        Player::Wait(20),
        Player::Click("Plot/TradePage/Panel/Buy"),
        Player::ReadEntry(goods, "3"),
        Player::Wait(30),
        Player::ClickEntry(goods, "Fish"),
        Player::Wait(30),
        [&] { return second = Player::MiddleOf(*Player::Find("Plot/TradePage/Panel/Sell")) - Vector2(0, 3), true; },
        Player::Click("Plot/TradePage/Panel/Sell"),
        Player::Wait(10),
        [&] { return Player::Tap(second), true; }, // of a double tap: there is a good below
        Player::Wait(30),
        [&] { return opensMore = Player::Find("Plot/TradePage"), true; },
        Player::Click(sections + "TownSection/Panel/Tabs/Ranks"),
        Player::Wait(2),
        Player::Click(sections + "RanksSection/Panel/Find"),
        Player::ReadEntry(sections + "RanksSection/Panel/List", "郑和"), // below thousands of others
        Player::Click(sections + "TownSection/Panel/Tabs/Talk"),
        Player::Wait(2),
        [&, frame = 0, drag = Player::Step()]() mutable
        {
            // Every 80 calls there is one try, the first of them before the list has been moved at
            // all. A tap on a moving list could miss the name that was found.
            if (frame % 80 == 0) spokenOf = ClickLink(talk); // the list stands still
            // A new drag for the next stretch of the list. It isn't run if a name has just been
            // tapped, as that would disturb the tap.
            if (frame % 80 == 0) drag = Player::Drag(talk, {0, -8});
            // The drag takes several calls and is dropped when it is done, so it runs once. What
            // is left of the 80 calls lets the list come to rest.
            if (spokenOf.empty() && drag && drag()) drag = nullptr;
            // The counter goes up in each call, but only a name that has been tapped ends the
            // step.
            return ++frame, !spokenOf.empty();
        },
        [&] { return Player::Read("Plot/CaptainPage/Panel/Ribbon/Name", spokenOf)(); },
        Player::Wait(30),
        Player::Click("Plot/CaptainPage/Panel/Close"),
        Player::Wait(30),
        Player::Click(sections + "TalkSection/Panel/Answer"),
        Player::Wait(2),
        Player::Write("Ahoy"),
        Player::Wait(2),
        Player::Drag(sections + "TalkSection/Panel/Smile", {0, 0}), // a press takes some frames
        Player::Wait(5),
        Player::Drag(sections + "TalkSection/Panel/Emojis/5", {0, 0}),
        Player::Wait(5),
        Player::Write("!"),
        Player::Wait(2),
        Player::Click(sections + "TalkSection/Panel/Send"),
        Player::ReadEntry(talk, "Ahoy<quad id=5 size=22 />!"), // an anchor
        Player::Click(sections + "TalkSection/Panel/Answer"),
        Player::Wait(2),
        Player::Write(std::string(118, 'z')),
        Player::Wait(2),
        Player::Drag(sections + "TalkSection/Panel/Smile", {0, 0}),
        Player::Wait(5),
        Player::Drag(sections + "TalkSection/Panel/Emojis/5", {0, 0}), // there is no room for it
        Player::Wait(5),
        Player::Write("!"),
        Player::Wait(2),
        [&] { return said = Player::Find(sections + "TalkSection/Panel/Answer")->Get<InputField>()->Text(), true; },
        Player::Drag(talk, {0, -60}),
        Player::ReadEntry(talk, "Has anybody seen a parrot? Green, rude, answers to Admiral."),
        Player::Wait(400), // others go on
        Player::ReadEntry(talk, "Has anybody seen a parrot? Green, rude, answers to Admiral."),
        Player::Click(sections + "TownSection/Panel/Tabs/Log"),
        Player::ReadEntry(sections + "LogSection/Panel/List", "1. Evening Star"),
        Player::Click("Main/MainPage/Bottom/Quay"),
        Player::Wait(30),
        [&]
        {
            // On the planks, a step to his side.
            const auto *camera = Player::Find("Quay/Camera")->Get<Camera>();
            // Kept for the next step, which waits until he has arrived. It is good only while the
            // quay is open.
            captain = &Player::Find("Quay/Captain")->Transform();
            Player::Tap(Vector2(camera->WorldToScreen(captain->Position() + Vector3(1, 0, 0.3f))));
            return true;
        },
        [&] { return captain->LocalPosition().x < -0.75f; },
        Player::Click(sections + "QuaySection/Camera"),
        Player::Read("Plot/PostcardPage/Card/Greetings", "Greetings from Old Customs House"),
        [] { return std::filesystem::exists(EnvPath::PersistData() + "/postcard.png"); },
        Player::Wait(30),
        Player::Click("Plot/PostcardPage"),
        Player::Wait(30),
        Player::Click(sections + "QuaySection/Camera"), // another one
        Player::Read("Plot/PostcardPage/Card/Greetings", "Greetings from Old Customs House"),
        Player::Wait(30),
        Player::Click("Plot/PostcardPage"),
        Player::Wait(30),
        Player::Click("Main/MainPage/Bottom/Fleet"),
        Player::ReadEntry(ships, "32 coins in 14 s"),
        [&, frame = 0]() mutable
        {
            // Set in each call, so that the voyages go on ten times as fast for as long as this
            // step lasts.
            Time::Scale = 10;
            // The step that ClickEntry makes is called just once and its answer is dropped.
            // Whether or not the ship could leave this time, another try comes 30 calls later.
            if (++frame % 30 == 0) Player::ClickEntry(ships, "Evening Star")(); // as soon as she is back
            return Player::Find("Bay/Lair/Ship") != nullptr;                    // pirates
        },
        Player::Read("Main/MainPage/Top/Notice/Text", pirates),
        Player::Click("Main/MainPage/Bottom/Quay"), // from where nobody sees them
        [&] { return !Player::Read("Main/MainPage/Top/Notice/Text", pirates)(); },
        Player::Click("Main/MainPage/Bottom/Fleet"),
        Player::Read("Main/MainPage/Top/Notice/Text", pirates),
        Player::Click("Main/MainPage/Bottom/Chart"), // nor from there
        [&] { return !Player::Read("Main/MainPage/Top/Notice/Text", pirates)(); },
        Player::Click("Main/MainPage/Bottom/Fleet"),
        Player::Wait(30),
        [] { return Time::Scale = 1, true; },
        [frame = 0]() mutable
        {
            // The first call taps at once, and then each 40th, so the shots have time to land. The
            // ship has to be there for this; the step before has seen it.
            if (frame++ % 40 == 0) TapInBay("Ship");
            // The chest counts only when it has come up from below to that height, as the next
            // steps look for the hand on it and tap it.
            return IsInBay("Chest", -2.5f);
        },
        []
        { return Player::Find("Bay/Lair/Chest/Hand") && !Player::Find("Bay/Lair/Ship/Hand"); }, // it shows what to tap
        [&] { return coinsBefore = coins(), TapInBay("Chest"), true; },
        [&] { return coins() == coinsBefore + 64; }, // one after the other
        Player::Read("Effect/Word/Text", "+64"),     // and told at once
        Player::Click("Plot/ChestPage/Panel/Take"),
        Player::Read("Plot/RankPage/Panel/Name", "Terror of Rowing Boats"),
        Player::Wait(30),
        Player::Click("Plot/RankPage/Panel/Leave"),
        Player::Wait(30),
        Player::Click("Main/MainPage/Top/Portrait"),
        Player::Read("Plot/CaptainPage/Panel/Medal/Rank", "Terror of Rowing Boats"),
        Player::Wait(30),
        Player::Click("Plot/CaptainPage/Panel/Close"),
        Player::Wait(30),
        [] { return !Player::Find("Bay"); },
        Player::Click("Main/MainPage/Top/Settings"),
        Player::Wait(5),
        Player::Click("Plot/SettingsPage/Panel/Language/Choices/2"),
        Player::ReadEntry(ships, "晚星号"),
        [] { return Time::Scale = 0, true; }, // a halted game can be left too
        Player::Click("Plot/SettingsPage/Panel/Buttons/Leave"),
        Player::Wait(30),
        Player::Click("Attention/PopupPage/Panel/Buttons/1"), // the game begins anew
        [&] { return !Player::Find("Main/MainPage") && Player::Find("Main/LoginPage/Title<zh>"); },
        [&] { return isMute = loudest < 0.01f, true; },
        Player::Wait(30),
        [] { return Application::Quit(), true; },
    });
    // The steps read the loudest value at the very end, before they quit, so it covers the whole
    // game.
    const Delegate<void(std::span<const Sample>)> listen = [&](std::span<const Sample> aSamples)
    {
        // Sound swings to both sides of zero, so the highest values of one channel are enough to
        // tell it from silence.
        for (const Sample &sample : aSamples) loudest = std::max(loudest, sample.Left);
    };
    // Added only for the time of the run and taken off right after it, since the function refers
    // to local variables of this test.
    SoundEngine::OnMixed += listen;
    Play(12000);
    SoundEngine::OnMixed -= listen;
    EXPECT_TRUE(player.IsDone()) << player.Next();
    // A click on the button without a name has to lead into the field where the name is missing.
    EXPECT_TRUE(hasAsked);
    // The second tap of a double tap falls on the list of goods after the page has closed, and
    // must not open another trade.
    EXPECT_FALSE(opensMore);
    // The emoji stands in the text as a tag of many letters and no longer fits behind 118 of them,
    // while a single letter does. So the '!' follows right after the last z, and no piece of the
    // tag is left in between.
    EXPECT_EQ(said, std::string(118, 'z') + '!');
    EXPECT_FALSE(isMute);
    // These are read after the game was left and has begun anew, so they show what outlasts that.
    EXPECT_EQ(Preferences::GetText("captain"), "郑和");
    EXPECT_EQ(Preferences::GetText("language"), "zh");
    EXPECT_EQ(Preferences::GetInt("portrait"), 2);
}

TEST_F(SampleGame, ShowsWhatIsSoAsShipsComeHome)
{
    const std::string sections = "Main/MainPage/obj_SectionRoot/", ships = sections + "FleetSection/Panel/List",
                      goods = sections + "StoresSection/Panel/List", log = sections + "LogSection/Panel/",
                      trade = "Plot/TradePage/Panel/";
    const auto numberIn = [](const std::string &aPath)
    {
        // Skips the words before the number: "Buy for 12" gives 12. A text without any digit makes
        // substr throw, and the number ends at the first sign that is none, so "1,200" would give
        // 1.
        const std::string text = Player::Find(aPath)->Get<Label>()->Text();
        return std::stoi(text.substr(text.find_first_of("0123456789")));
    };
    // It copies what it needs, as do the next two, because the steps call them later.
    const auto coins = [=] { return numberIn("Main/MainPage/Top/Coins/Number"); };
    // Serves as a plain question and as a step of its own, which then waits until the captain can
    // pay.
    const auto canBuy = [=] { return Player::Find(trade + "Buy")->Get<Selectable>()->IsInteractable(); };
    const auto passTime = [](float aScale) -> Player::Step { return [=] { return Time::Scale = aScale, true; }; };
    int32_t cost = 0;
    // Both begin with the value that fails, so the checks at the end also show that their steps
    // were reached.
    bool couldBuy = true, refuses = true;
    // The pages stay open while things change behind them: the log while a ship comes home, and
    // the trade while coins arrive and prices move. None of them is opened again before it is
    // read, so they have to bring themselves up to date.
    const Player player({
        Player::KnowTheGame(),
        Player::SetSailAs("Ada"),
        Player::ClickEntry(ships, "Evening Star"),
        Player::Click("Main/MainPage/Bottom/Town"),
        Player::Wait(5),
        Player::Click(sections + "TownSection/Panel/Tabs/Log"),
        Player::Read(log + "Empty", "No ship has come home yet."),
        passTime(10),
        Player::ReadEntry(log + "List", "1. Evening Star"),
        Player::Read(log + "Empty", ""),
        passTime(1),

        Player::Click("Main/MainPage/Bottom/Fleet"),
        Player::ClickEntry(ships, "Patience"),
        Player::Click("Main/MainPage/Bottom/Town"),
        Player::Wait(5),
        Player::Drag(goods, {0, 20}),
        Player::Wait(100), // until it stands still
        Player::ClickEntry(goods, "Spice"),
        Player::Wait(30),
        [&] { return cost = numberIn(trade + "Buy/Text"), couldBuy = canBuy(), true; },
        [] { return LuaGlobalState::Instance().LuaEnv()->Run("Logic.gmLogic:dealGm('coins 100')", "test"), true; },
        canBuy,
        passTime(10),
        [&] { return numberIn(trade + "Buy/Text") != cost; }, // prices change with each voyage
        passTime(1),
        [&] { return cost = numberIn(trade + "Buy/Text"), true; },
        [&] // all that the captain has
        {
            // Exactly the price, which is the least that still buys. Time runs at its usual pace
            // again before the price is read, so that it is hardly going to change before the
            // click.
            const std::string all = "require('Game.Company').coins = " + std::to_string(cost);
            return LuaGlobalState::Instance().LuaEnv()->Run(all, "test"), true;
        },
        Player::Click(trade + "Buy"),
        [&] { return coins() == 0; },
        [&] { return refuses = Player::Find("Effect/Word"), true; },
        [] { return Application::Quit(), true; },
    });
    Play(4000);
    EXPECT_TRUE(player.IsDone()) << player.Next();
    // Taken before the coins were given, to show that the button was really locked and then opened
    // by itself.
    EXPECT_FALSE(couldBuy);
    // The purchase leaves no coins, so the next one is out of reach. That may be told when
    // somebody tries it, not right after a purchase that went well.
    EXPECT_FALSE(refuses) << "it tells already why there can't be another trade";
}

namespace
{
/// Somebody who presses, drags, turns and types whatever there is.
class Child
{
public:
    // One call does little: at most one pointer goes down or up, and now and then there is a text,
    // a turn of the wheel or a key. Presses therefore stay down over several calls and overlap
    // with each other and with the keys.
    void Play()
    {
        using enum PointerChange::EKind;
        // UpTo(5) is 0 in one of six cases, so five in six go to pointer -1 and the rest to one of
        // 0, 1 and 2.
        const int32_t pointer = UpTo(5) ? -1 : UpTo(2);
        // A pointer that is down can only be moved and let go, and one that is up can only be
        // pressed, so the game never gets two presses of the same pointer in a row.
        const auto pressed = mPressed.find(pointer);
        if (pressed != mPressed.end())
        {
            // In one of four cases it moves before it ends. The new place is stored at the same
            // time, so the end is told at the place where the pointer has gone.
            if (UpTo(3) == 0) Input::Tell({MOVED, pointer, pressed->second = Anywhere()});
            // About one press in 31 is lost instead of released, as when a device takes the touch
            // away.
            Input::Tell({UpTo(30) ? RELEASED : LOST, pointer, pressed->second});
            // Either way the press is over, and the pointer may go down again in a later call.
            mPressed.erase(pressed);
        }
        else if (UpTo(2) == 0) Input::Tell({PRESSED, pointer, mPressed[pointer] = Choose()});
        // One call in 21 types. The text is either a tag that would make the letters huge if a
        // label took it as such, or a Chinese character.
        if (UpTo(20) == 0) Input::Tell(Stroke{.Text = UpTo(1) ? "<size=500>" : "船"});
        // From two steps one way to two steps the other; 0 is possible too.
        if (UpTo(20) == 0) Input::TurnWheel({0, UpTo(4) - 2});
        if (UpTo(20) != 0) return;
        using enum EKey;
        // UpTo(6) gives 0 to 6, one for each of the seven keys. Whoever adds a key has to raise
        // that number too.
        const EKey key = std::array{BACKSPACE, TAB, ENTER, ESCAPE, LEFT, DOWN, SPACE}[size_t(UpTo(6))];
        Input::Tell(Stroke{.Key = key});
        // Let go in the same call, so no key stays down.
        Input::ReleaseKey(key);
    }

private:
    // From 0 to aMost, both included. It must not be called with -1, because the division would
    // then be by zero.
    int32_t UpTo(int32_t aMost) { return int32_t(mRandom() % uint32_t(aMost + 1)); }
    Vector2 Anywhere() { return {UpTo(Screen::Width() - 1), UpTo(Screen::Height() - 1)}; }
    /// Mostly the middle of a control, and often of a tab.
    Vector2 Choose()
    {
        // While the game starts anew the canvas may be missing. Then there are no controls, and
        // the finger goes anywhere.
        const SceneObject *canvas = SceneObject::Find("UIBaseRoot/Canvas");
        auto controls = canvas ? canvas->GetAllBelow<Selectable>() : std::vector<Selectable *>();
        // In half of the cases only the toggles stay, because tabs are what leads to other pages.
        // Without this, some pages would be reached less often.
        if (UpTo(1) == 0)
            std::erase_if(controls, [](auto *aControl) { return !dynamic_cast<QuillToggle *>(aControl); });
        // The question whether there are any comes first, since UpTo can't choose from none.
        if (controls.empty() || UpTo(5) == 0) return Anywhere();
        return Player::MiddleOf(controls[size_t(UpTo(int32_t(controls.size()) - 1))]->Owner());
    }

    // Without a seed of its own this gives the same numbers in each run, so the child does the
    // same things when a failure is looked into.
    std::mt19937 mRandom;
    // The pointers that are down, and where each was last.
    std::map<int32_t, Vector2> mPressed;
};
}

TEST_F(SampleGame, TakesWhateverHandsDo)
{
    Child child;
    std::set<std::string> seen;
    // This step never returns true. The run ends when it quits, or when Play has had enough, and
    // so the test asks what was seen instead of whether the Player is done.
    Player player({[&, frames = 0]() mutable
                   {
                       child.Play();
                       // Goes on for more than 3000 calls even if all pages were seen early, to
                       // give the child time for trouble. The 10 is the number of pages in the
                       // list below, and has to change together with it and with the check at the
                       // end.
                       if (++frames > 3000 && seen.size() == 10) Application::Quit();
                       const std::string sections = "Main/MainPage/obj_SectionRoot/";
                       for (const std::string &page :
                            {sections + "YardSection", sections + "QuaySection", sections + "ChartSection",
                             sections + "RanksSection", sections + "TalkSection", sections + "LogSection",
                             std::string("Plot/TradePage"), std::string("Plot/CaptainPage"),
                             std::string("Plot/SettingsPage"), std::string("Attention/PopupPage")})
                           if (Player::Find(page)) seen.insert(page);
                       return false;
                   }});
    Play(12000);
    // If a page is missing, the message lists the ones that were seen.
    EXPECT_EQ(seen.size(), 10u) << testing::PrintToString(seen);
}

namespace
{
/// Fails if a line of the story is too long for its label, and would break before its end.
constexpr const char *STORY = R"lua(
local label = Engine.SceneObject.Find("UIBaseRoot/Canvas/Main/StoryPage/Tale"):Get(Engine.Label)
local before = label.Text
for _, part in pairs(require("Framework.Tables").Story) do
    for _, text in ipairs({ part.en, part.zh }) do
        label.Text = text
        assert(label.PreferredWidth <= label.Transform.Rect.Size.x, text)
    end
end
label.Text = before)lua";
}

TEST_F(SampleGame, LeadsNewCaptainsThroughTheFirstMinute)
{
    const std::string sections = "Main/MainPage/obj_SectionRoot/", works = sections + "YardSection/Panel/List",
                      ships = sections + "FleetSection/Panel/List", coins = "Main/MainPage/Top/Coins/Number";
    // Changes the language as a script would, while the pages are open, so that they have to
    // follow by themselves.
    const auto speak = [](const std::string &aLanguage) -> Player::Step
    {
        return [=]
        {
            LuaGlobalState::Instance().LuaEnv()->Run("require('Game.Language').choose('" + aLanguage + "')", "test");
            return true;
        };
    };
    // KnowTheGame is left out here on purpose, so the story and the guide come up. The coins tell
    // what the guide lets through: they stay at 60 after a tap on Lighter sails, which it keeps
    // dark, and go down to 20 with the Teacup that it asks for. STORY has to run while the story
    // is open, since it measures with the label of that page.
    Player player({
        Player::SetSailAs("Ada"),
        Player::Click("Main/StoryPage"), // an idle finger
        Player::Wait(60),
        [] { return LuaGlobalState::Instance().LuaEnv()->Run(STORY, "test"), true; },
        Player::Click("Main/StoryPage/Skip"),
        [&] { return Player::Find("Main/GuidePage") && Player::ReadEntry(works, "Teacup")(); },
        Player::Wait(60),
        Player::ClickEntry(works, "Lighter sails"), // it is dark there
        Player::Wait(5),
        Player::Read(coins, "60"),
        Player::ClickEntry(works, "Teacup"),
        Player::Read(coins, "20"),
        [] // a medal waits until the captain knows the way
        {
            // Written into the game's own state and saved at once, because the next step starts
            // the game anew, and it has to find the medal there. While the guide is open no page
            // for the medal may come; the last steps look for it after the guide has gone.
            LuaGlobalState::Instance().LuaEnv()->Run(
                "local Pirates = require('Game.Pirates') Pirates.sunk, Pirates.isMedalNew = 1, true "
                "require('Framework.Progress').save()",
                "test");
            return true;
        },
        [] { return VesperApp::Instance()->RestartGame(), true; }, // it goes on from there
        [] { return !Player::Find("Main/MainPage"); },
        Player::SetSailAs("Ada"),
        [] { return Player::Find("Main/GuidePage") != nullptr; },
        Player::Wait(60),
        Player::ClickEntry(ships, "Teacup"),
        speak("zh"),
        Player::Read("Main/GuidePage/Gull/Sentence", "出发了。看着海面：茶还没凉，她就回来了。"),
        speak("en"),
        [] { return Time::Scale = 10, true; },
        Player::Read(coins, "64"), // with what the first goal brings
        [] { return Time::Scale = 1, !Player::Find("Main/GuidePage"); },
        [] { return VesperApp::Instance()->RestartGame(), true; },
        [] { return !Player::Find("Main/MainPage"); },
        Player::SetSailAs("Ada"),
        Player::Read("Main/MainPage/Top/Notice/Text", "Have five ships at sea at once: +40"),
        Player::Read(coins, "64"),
        [] { return !Player::Find("Main/GuidePage") && Player::Find("Plot/RankPage"); },
        [] { return Application::Quit(), true; },
    });
    Play(4000);
    EXPECT_TRUE(player.IsDone()) << player.Next();
}

TEST_F(SampleGame, HandsOutAMedalAlsoAfterItHasEndedBefore)
{
    // It waits until the old main page is gone before it sets sail, and until the new one is there
    // before it ends. Otherwise the steps after it could still meet the pages of the game that is
    // ending.
    const auto startAgain = []
    {
        return Player::InTurn({
            [] { return VesperApp::Instance()->RestartGame(), true; },
            [] { return !Player::Find("Main/MainPage"); },
            Player::SetSailAs("Ada"),
            [] { return Player::Find("Main/MainPage") != nullptr; },
        });
    };
    // Starts with the value that fails, so the last look has to take place.
    bool comesAgain = true;
    // The game is started anew twice. The first time comes before the chest was opened, and the
    // medal still has to be handed out. The second comes after its page was left, and it must not
    // be handed out again.
    const Player player({
        Player::KnowTheGame(),
        Player::SetSailAs("Ada"),
        [] { return Player::Find("Main/MainPage") != nullptr; },
        []
        {
            // The pirates give up by script, which saves the test the fight. The game is then
            // ended before anybody has taken what they leave.
            LuaGlobalState::Instance().LuaEnv()->Run("require('Game.Pirates').yield()", "test");
            return true; // their chest is afloat
        },
        startAgain(),
        Player::Read("Plot/RankPage/Panel/Name", "Terror of Rowing Boats"),
        Player::Wait(30),
        Player::Click("Plot/RankPage/Panel/Leave"),
        Player::Wait(30),
        startAgain(),
        Player::Wait(30),
        [&] { return comesAgain = Player::Find("Plot/RankPage"), true; },
        [] { return Application::Quit(), true; },
    });
    Play(2000);
    EXPECT_TRUE(player.IsDone()) << player.Next();
    EXPECT_FALSE(comesAgain);
}

TEST_F(SampleGame, LeadsBackByEscapeAndByTapsBesideAPanel)
{
    // Pressed and let go in one call, so the key can't act on the next page as well.
    const auto escape = []
    {
        Input::Tell(Stroke{.Key = EKey::ESCAPE});
        Input::ReleaseKey(EKey::ESCAPE);
        return true;
    };
    // Near the corner of the screen, where no panel reaches.
    const auto tapBeside = [] { return Player::Tap({2, 2}), true; };
    const std::string popup = "Attention/PopupPage", settings = "Plot/SettingsPage",
                      talk = "Main/MainPage/obj_SectionRoot/TalkSection/Panel/";
    // Starts as true, so the test fails if the last look is never taken.
    bool isPressed = true;
    // The list grows below before the Player gets it, because some of the steps are made in a
    // loop.
    std::vector<Player::Step> steps{Player::KnowTheGame(), Player::SetSailAs("Ada"), Player::Wait(60)};
    const auto add = [&](const std::vector<Player::Step> &aMore)
    { steps.insert(steps.end(), aMore.begin(), aMore.end()); };
    const auto run = [](const std::string &aScript) -> Player::Step
    { return [=] { return LuaGlobalState::Instance().LuaEnv()->Run(aScript, "test"), true; }; };
    // Both mean the last of a question's buttons, however many there are.
    add({run("answers = ''")});
    // Eight questions: four sets of buttons, each left by Escape and by a tap beside the panel.
    // The script adds the number of the button to its answers, counted from 0. No button and one
    // button give 0, two give 1 and three give 2, each of them twice, so "00001122" has to come
    // out.
    for (const char *buttons : {"", "'OK'", "'Yes', 'No'", "'Yes', 'No', 'Maybe'"})
        for (const Player::Step &leave : {Player::Step(escape), Player::Step(tapBeside)})
            add({run("HostcodeToLuaFunction.UI_ShowPopup('Well?', 3, function(i) answers = answers .. i end, {" +
                     std::string(buttons) + "})"),
                 Player::Wait(30), leave, [=] { return !Player::Find(popup); }, Player::Wait(5)});
    // Each way out is tried with something open below it, and the page below has to be still there
    // afterwards. A step that only looks for what has gone would also pass if Escape had closed
    // everything at once.
    add({
        [] { return LuaGlobalState::Globals().Get<std::string>("answers") == "00001122"; },
        run("HostcodeToLuaFunction.UI_ShowPopup('Well?')"),
        Player::Wait(30),
        Player::Click(popup + "/Panel/Buttons/1"),
        [=] { return !Player::Find(popup); },
        Player::Wait(5),
        // The topmost page goes first.
        Player::Click("Main/MainPage/Top/Settings"),
        Player::Wait(30),
        Player::Drag(settings + "/Panel/Sounds/Slider", {200, 0}), // it ends beside the panel
        Player::Click(settings + "/Panel/Title"),
        Player::Wait(30),
        Player::Click(settings + "/Panel/Buttons/Leave"),
        Player::Wait(30),
        escape,
        [=] { return !Player::Find(popup) && Player::Find(settings); },
        Player::Wait(5),
        escape,
        [=] { return !Player::Find(settings) && Player::Find("Main/MainPage"); },
        Player::Wait(5),
        Player::Click("Main/MainPage/Top/Portrait"),
        Player::Wait(30),
        tapBeside,
        [] { return !Player::Find("Plot/CaptainPage"); },
        Player::Wait(30),
        // From the desk, there is a way out in the settings.
        escape,
        [=] { return Player::Find(settings) != nullptr; },
        Player::Wait(30),
        escape,
        [=] { return !Player::Find(settings); },
        Player::Click("Main/MainPage/Bottom/Town"),
        Player::Wait(5),
        Player::Click("Main/MainPage/obj_SectionRoot/TownSection/Panel/Tabs/Talk"),
        Player::Wait(5),
        Player::Drag(talk + "Smile", {0, 0}),
        [=] { return Player::Find(talk + "Emojis") != nullptr; },
        Player::Wait(5),
        escape,
        [=] { return !Player::Find(talk + "Emojis"); },
        Player::Wait(5),
        [=] { return !Player::Find(settings); },
        // Beside a page that covers nothing but its panel, a tap doesn't leave the one below.
        Player::Click("Main/MainPage/Top/Settings"),
        Player::Wait(30),
        run("require('UI.CaptainPage').open(require('Game.Ranks').captain(0))"),
        Player::Wait(30),
        [] { return Player::Find("Plot/CaptainPage/Veil")->SetActive(false), true; },
        tapBeside,
        Player::Wait(30),
        [=] { return Player::Find(settings) && Player::Find("Plot/CaptainPage"); },
        escape,
        Player::Wait(30),
        escape,
        [=] { return !Player::Find(settings); },
        Player::Wait(5),
        // Nobody presses what the loading picture covers.
        run("require('Framework.Loading').restart()"),
        Player::Wait(2),
        [] { return Player::Tap(Player::MiddleOf(*Player::Find("Main/MainPage/Top/Portrait"))), true; },
        escape,
        Player::Wait(2),
        [=, &isPressed] { return isPressed = Player::Find(settings) || Player::Find("Plot/CaptainPage"), true; },
        [] { return Application::Quit(), true; },
    });
    // Made only now, when the list is complete.
    const Player player(steps);
    Play(2000);
    EXPECT_TRUE(player.IsDone()) << player.Next();
    // Both the tap on the portrait and the Escape were made under the loading picture, and each
    // would have opened a page.
    EXPECT_FALSE(isPressed);
}

TEST_F(SampleGame, KeepsItsPagesInViewHoweverTheScreenIsTurned)
{
    // The device covers 5 pixels at the top, 8 at the bottom and 2 on the left. They differ so
    // that a mix-up of the sides shows.
    SetPlatform(R"("topDangerHeight": 0, "bottomDangerHeight": 0, "leftDangerWidth": 0)",
                R"("topDangerHeight": 5, "bottomDangerHeight": 8, "leftDangerWidth": 2)");
    /// Its lower left and upper right corner. All of it is where the device covers nothing.
    const auto find = [](const std::string &aPath)
    {
        // The corners start at the lower left and go round, so the one with index 2 lies opposite
        // and both together give the whole rectangle.
        const std::vector<Vector3> corners = Player::Find(aPath)->MakeRect().Corners();
        const Camera *camera = Canvas::CameraAt(*Player::Find(aPath));
        const Vector2 low = ScreenPoint::FromWorld(corners[0], camera),
                      high = ScreenPoint::FromWorld(corners[2], camera);
        const Vector2 screen = Screen::Size();
        // Half a pixel is allowed for rounding. On 320 x 144 a thing has to lie between 1.5 and
        // 320.5 across and between 7.5 and 139.5 upwards; nothing is covered on the right.
        EXPECT_TRUE(low.x > 1.5 && low.y > 7.5 && high.x < screen.x + 0.5 && high.y < screen.y - 4.5)
            << aPath << " on " << screen.x << " x " << screen.y;
        return std::pair(low, high);
    };
    const std::string panel = "Main/MainPage/obj_SectionRoot/FleetSection/Panel", list = panel + "/List";
    // Run once for each shape of the screen. It always returns true, so a failure in one shape
    // doesn't hide those in the next.
    const auto look = [&]
    {
        const float edge = find("Main/MainPage/Top/Notice").second.x;
        // Only on a wide screen do the notice and the panel stand side by side, so only there does
        // the edge count. One pixel of overlap is allowed.
        if (Screen::Width() > Screen::Height()) EXPECT_LT(edge, find(panel).first.x + 1) << "it lies below the panel";
        // Called only for the check inside; the corners aren't needed here.
        for (const char *path : {"Top/Portrait", "Top/Settings"}) find("Main/MainPage/" + std::string(path));
        // The lower edge of the list against the upper edge of the tabs, with heights counted from
        // below.
        EXPECT_GT(find(list).first.y, find("Main/MainPage/Bottom").second.y) << "it lies below the tabs";
        const Label &name = *Player::Find("Main/MainPage/Top/Captain")->Get<Label>();
        // What the whole name would need in one line, against the width that it has.
        EXPECT_LE(name.PreferredWidth(), name.Rect().Rect().Size.x) << "it reaches the coins";
        // The letters have that size exactly when the screen is wider than high, so 320 x 144 and
        // 192 x 144 have it and 144 x 256 has not.
        EXPECT_EQ(name.Size() == 44, Screen::Width() > Screen::Height());
        return true;
    };
    const auto turn = [](int32_t aWidth, int32_t aHeight)
    { return [=] { return Surface::Current()->Resize(aWidth, aHeight), true; }; };
    // The long name is there to fill its label. After each turn a few frames pass before the look,
    // so that the pages can be laid out for the new size.
    Player player({
        Player::KnowTheGame(),
        Player::SetSailAs("Ada the Terrible"),
        [&] { return Player::Find(list) != nullptr; },
        Player::Wait(60),
        look,
        turn(144, 256),
        Player::Wait(5),
        look,
        turn(192, 144),
        Player::Wait(5),
        look,
        [] { return Application::Quit(), true; },
    });
    // Starts wide; the steps then turn it upright and make it almost square.
    Play(2000, 320, 144);
    EXPECT_TRUE(player.IsDone()) << player.Next();
}

TEST_F(SampleGame, BerthsWhereThereIsRoom)
{
    // Changes the state of one harbour only, the one with 312 captains. The steps below expect its
    // button to say that no berth is free.
    SetPlatform(R"("captains": 312, "state": 1)", R"("captains": 312, "state": 3)");
    // The object keeps its English name in each language; only the text in it changes, so one path
    // serves both readings.
    const std::string login = "Main/LoginPage/Panel/", name = "Chart/Land/Anchor's Rest/Name/Text";
    const auto speak = [](const std::string &aCode) -> Player::Step
    {
        return [=]
        {
            LuaGlobalState::Instance().LuaEnv()->Run("require('Game.Language').choose('" + aCode + "')", "test");
            return true;
        };
    };
    // The click on the full harbour has to do nothing. If it logged in, the button wouldn't be
    // there for the steps that follow. The restart shows that the game doesn't go back to the full
    // harbour that was chosen last, but picks one where the captain can sail at once.
    const Player player({
        Player::KnowTheGame(),
        Player::Wait(60),
        Player::ClickEntry(login + "List", "Port Hesper"),
        Player::Read(login + "Sail/Text", "No berth is free"),
        Player::Click(login + "Sail"),
        Player::Wait(5),
        [] { return VesperApp::Instance()->RestartGame(), true; },
        Player::Wait(10),
        Player::Read(login + "Sail/Text", "Set sail"), // somewhere else
        Player::SetSailAs("Ada"),
        Player::Read("Main/MainPage/Top/Harbour", "Anchor's Rest"),
        Player::Click("Main/MainPage/Bottom/Chart"),
        Player::Read(name, "Anchor's Rest"),
        speak("zh"),
        Player::Read(name, "归锚湾"),
        speak("en"),
        [] { return Application::Quit(), true; },
    });
    Play(2000);
    EXPECT_TRUE(player.IsDone()) << player.Next();
}

TEST_F(SampleGame, LogsInSecurelyWhereThereIsAServer)
{
    std::string pid;
    // Steps change these while the server's function reads them, so they are atomic. The first
    // keeps the server silent, the second makes it turn the login down, and the third makes it
    // hang up once after an answer.
    std::atomic_bool isDown = true, refuses = true, breaks = false;
    GameServer server(
        [&](GameServer::Client &aClient, const GameServer::Message &aMessage)
        {
            if (isDown || aMessage.Flags & 6) return; // a ping or pong
            pb::TRequest request;
            // The arguments are a message of their own inside the request, so they are decoded in
            // a second step.
            Protocol::Decode(aMessage.Payload, request);
            pb::TArgLogin login;
            Protocol::Decode(request.args(), login);
            pid = login.pid();
            pb::TResponse response;
            response.set_method(request.method());
            response.set_err(refuses);
            // Sent back as it came, so that the answer belongs to the question.
            response.set_callbackhandler(request.callbackhandler());
            response.set_ret(Protocol::Encode(pb::TRetLogin()));
            aClient.Send(Protocol::Encode(response));
            // Reads the flag and clears it in one go, so the server hangs up after one answer only
            // and the next login isn't cut off as well.
            if (!breaks.exchange(false)) return;
            // Set before the connection ends. If the game logs in by itself when it comes back, it
            // is turned down until a step allows it again.
            refuses = true; // when the game comes back
            aClient.HangUp();
        },
        "game.test");
    Files::Write(mFolder / "trusted.pem", server.Certificate());
    // OpenSSL reads from this file which certificates to accept. It has to be set before the game
    // connects, and so before Play.
    setenv("SSL_CERT_FILE", (mFolder / "trusted.pem").c_str(), 1);
    for (const auto &file : std::filesystem::directory_iterator(mFolder / "package/misc"))
    {
        // The host name in the game's settings is empty. The place right after the opening quote
        // of its value is where the name goes in; files without that setting are written back as
        // they were.
        std::string text = Files::ReadText(file.path());
        const std::string unset = R"("TLSHostName", "value": ")";
        if (const size_t at = text.find(unset); at != text.npos) text.insert(at + unset.size(), "game.test");
        Files::Write(file.path(), text);
    }
    const std::string first = R"("serverID": "game1001", "name")";
    // The first harbour gets an address in front of its other fields, with the port that the
    // server was given. The game connects to a number there, while the certificate is made out to
    // game.test, which is why the name had to be set apart from the address.
    SetPlatform(first, R"("host": "127.0.0.1", "port": )" + std::to_string(server.Port()) + ", " + first);

    const std::string login = "Main/LoginPage/Panel/";
    // The server is first silent, then turns the captain down, then lets her in and hangs up. Each
    // change is made while a popup waits, before the button that tries again is clicked, so the
    // new login already meets the new behaviour. Time runs ten times as fast only while the game
    // waits in vain for an answer.
    Player player({
        Player::KnowTheGame(),
        Player::SetSailAs("Ada"),
        Player::Read(login + "Sail/Text", "Setting sail…"),
        Player::ClickEntry(login + "List", "Anchor's Rest"),
        Player::Wait(5),
        Player::Read(login + "Sail/Text", "Setting sail…"), // one login at a time
        Player::ClickEntry(login + "List", "Port Hesper"),
        [] { return Time::Scale = 10, true; },
        Player::Read("Attention/PopupPage/Panel/Text",
                     "Port Hesper doesn't answer.\nTry again, or choose another harbour."),
        [&] { return isDown = false, Time::Scale = 1, true; },
        Player::Wait(5),
        Player::Click("Attention/PopupPage/Panel/Buttons/1"),
        Player::Read("Attention/PopupPage/Panel/Text",
                     "Port Hesper doesn't let you in.\nTry again, or choose another harbour."),
        [&] { return breaks = true, refuses = false, true; },
        Player::Wait(5),
        Player::Click("Attention/PopupPage/Panel/Buttons/1"),
        Player::Read("Main/MainPage/Top/Captain", "Ada"),
        [] { return !Player::Find("Main/MainPage"); }, // the game begins anew
        [&] { return refuses = false, true; },
        Player::Click(login + "Sail"),
        Player::Read("Main/MainPage/Top/Captain", "Ada"),
        [] { return Application::Quit(), true; },
    });
    // Higher than in the other tests, as this one waits for a real connection several times.
    Play(20'000);
    EXPECT_TRUE(player.IsDone()) << player.Next();
    EXPECT_EQ(pid, "10001");
    // The environment belongs to the whole process, and later tests would look for a certificate
    // of this one.
    unsetenv("SSL_CERT_FILE");
}
