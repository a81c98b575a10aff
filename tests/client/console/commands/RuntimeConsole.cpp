/*
 * Plays through the developer console in a small headless game: tests feed keys, text and touches
 * to Input, run frames and look at the resulting scene objects, log lines and Lua state. The
 * fixture writes the game's content to a folder, and Begin packs it, starts the game and runs its
 * first frames. The scripts note what they were told in a global that Heard reads and empties.
 * Input takes effect in the frames after it, so the helpers run some themselves. LogHistory,
 * Console and Input are shared by the whole process, so tests must leave them fit for the next
 * one.
 */
#include "client/console/commands/RuntimeConsole.h"

#include "client/app/Game.h"
#include "client/app/VesperApp.h"
#include "client/console/commands/Commands.h"
#include "client/console/commands/ConsoleLogMono.h"
#include "client/console/commands/LogicConsoleCmdHandler.h"
#include "client/lua/LuaGlobalState.h"
#include "client/net/legacy/PbSerializer.h"
#include "engine/core/Files.h"
#include "engine/core/Preferences.h"
#include "engine/input/Input.h"
#include "engine/scene/Frame.h"
#include "engine/ui/Button.h"
#include "engine/ui/ScreenPoint.h"
#include "protocol/messages/console.pb.h"
#include "tests/support/Console.h"
#include "tests/support/Folder.h"
#include "tests/support/Program.h"

#include <gtest/gtest.h>
#include <thread>

using namespace Engine;
using namespace Quillmark::RuntimeConsoleLite;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;
using Quillmark::Vesper::VesperApp;

namespace
{
/// A small game with the console that comes with the client, a frame at a time.
class DeveloperConsole : public testing::Test
{
protected:
    // Prepares files but starts nothing, so a test can still change the content before Begin or
    // Pack turns it into a package.
    DeveloperConsole()
    {
        // Field is an input of the game's own, for the test on who gets the keys, and Eye is the
        // camera that the camera command tells of.
        Files::Write(mFolder / "content/Resources/start.scene",
                     R"({ "name": "App", "components": [{ "type": "Quillmark.Vesper.VesperApp" }],
                          "children": [{ "name": "Eye", "components": [{ "type": "Engine.Camera" }] }, { "name": "Page", "rect": {}, "components": [
                              { "type": "Engine.Canvas" }, { "type": "Engine.GraphicRaycaster" },
                              { "type": "Engine.EventSystem" }, { "type": "Engine.GestureSystem" },
                              { "type": "Engine.TapRecogniser" }, { "type": "Engine.DragRecogniser" },
                              { "type": "Engine.DragRecogniser", "FingerCount": 2 }, { "type": "Engine.PinchRecogniser" }],
                            "children": [{ "name": "Field", "rect": {}, "components": [{ "type": "Engine.InputField" }] }]
                          }] })");
        for (const std::string part : {"misc", "Resources/Console.objtpl", "Resources/Fonts", "Resources/image"})
            std::filesystem::copy(Source("content/" + part), mFolder / "content" / part,
                                  std::filesystem::copy_options::recursive);
        // dealGm asserts its self, so the client has to call it as a method of Logic.gmLogic and
        // not as a plain function.
        Files::Write(mFolder / "content/Lua/Init.lua", R"lua(
            heard = ""
            function hear(text) heard = heard .. text .. "|" end
            Logic = { gmLogic = { dealGm = function(self, text) assert(self == Logic.gmLogic) hear(text) end } })lua");
        Files::Write(mFolder / "content/Lua/Game/LuaApp.lua", LUA_APP);
        std::filesystem::create_directory(mFolder / "data");
    }

    void Pack() const
    {
        const Outcome outcome = RunProgram("pack", {mFolder / "content", mFolder / "package"});
        ASSERT_EQ(outcome.Status, 0) << outcome.Errors;
    }
    void Begin()
    {
        Pack();
        LogHistory::Clear(); // of the game before
        Console::Shown = ELine::WARNING;
        mGame = std::make_unique<Game>(Options{.Package = mFolder / "package",
                                               .Data = mFolder / "data",
                                               .Headless = true,
                                               .Width = 320,
                                               .Height = 180,
                                               .Frames = 1});
        Run(4);
    }
    static void Run(int32_t aFrames, double aSeconds = 0.1)
    {
        for (int32_t i = 0; i < aFrames; ++i) Frame::Run(aSeconds);
    }
    // The name "test" shows up in error positions and traces such as test:5, which some tests look
    // for.
    static void Do(const std::string &aScript) { LuaGlobalState::Instance().LuaEnv()->Run(aScript, "test"); }
    /// What the scripts were told since the last call.
    static std::string Heard()
    {
        LuaTable globals = LuaGlobalState::Globals();
        const auto heard = globals.Get<std::string>("heard");
        globals.Set("heard", "");
        return heard;
    }

    /// As keyboards tell it: the key first, and its letter.
    static void Press(EKey aKey)
    {
        Input::Tell(Stroke{.Key = aKey});
        // Codes between SPACE and DELETE are printable and bring a letter too. ENTER, TAB and
        // ESCAPE lie below and send the key alone.
        if (aKey > EKey::SPACE && aKey < EKey::DELETE) Input::Tell(Stroke{.Text = std::string(1, char(aKey))});
        Input::ReleaseKey(aKey);
        Run(2);
    }
    static void Enter(const std::string &aLine)
    {
        // The text gets a frame of its own, so that it is in the line before ENTER runs it.
        Input::Tell(Stroke{.Text = aLine});
        Run(1);
        Press(EKey::ENTER);
    }
    static void Tap(SceneObject &aThing)
    {
        // Corners 0 and 2 are opposite, so half their sum is the middle: (0, 0) and (40, 20) give
        // (20, 10).
        const std::vector<Vector3> corners = aThing.MakeRect().Corners();
        const Vector2 point = ScreenPoint::FromWorld((corners[0] + corners[2]) * 0.5f, nullptr);
        Input::Tell({PointerChange::EKind::PRESSED, 0, point});
        Input::Tell({PointerChange::EKind::RELEASED, 0, point});
        Run(3);
    }
    static SceneObject &Part(const std::string &aPath)
    {
        SceneObject *part = SceneObject::Find("Console/Screen/Room/" + aPath);
        // Throwing puts the path into the failed test's message instead of handing a null on to
        // the callers.
        if (!part) throw std::runtime_error("nothing is at " + aPath);
        return *part;
    }
    static const std::string &Line() { return Part("Line").Get<InputField>()->Text(); }
    /// The rows of the log that are in view, in their order.
    static std::vector<SceneObject *> Rows()
    {
        std::vector<SceneObject *> rows;
        for (const Button *button : Part("List").GetAllBelow<Button>()) rows.push_back(&button->Owner());
        // A greater y is higher up, so the topmost row comes first and back() is the lowest one in
        // view.
        std::ranges::sort(rows, std::greater(), [](auto *aRow) { return aRow->Transform().Position().y; });
        return rows;
    }
    // A row's first label is its text. The second, which ShowsTheLog reads, counts repeats.
    static std::string TextOf(const SceneObject &aRow) { return aRow.GetAllBelow<Label>()[0]->Text(); }
    // Needs at least one row in view, as back() of an empty vector is undefined.
    static std::string LastRow() { return TextOf(*Rows().back()); }

    static constexpr const char *LUA_APP = "return { onInit = function() end, onDestroy = function() end, "
                                           "start = function() end, update = function() end }";

    // Declared before mGame and so destroyed after it: the game's files are still there while it
    // shuts down.
    const Folder mFolder;

private:
    std::unique_ptr<Game> mGame;
};
}

TEST_F(DeveloperConsole, OpensByThreeFingersThatStay)
{
    Begin();
    float keyboard = 0;
    const Input::Device phone{.KeyboardHeight = [&] { return keyboard; }};
    // The device refers to locals of this test, so it has to be taken back before they go out of
    // scope.
    Input::SetDevice(&phone);
    const auto touch = [](PointerChange::EKind aKind, int32_t aFinger) {
        Input::Tell({aKind, aFinger, {float(20 * aFinger + 20), 60}});
    };
    using enum PointerChange::EKind;
    for (int32_t finger : {0, 1, 2}) touch(PRESSED, finger);
    // After 0.75 s one finger lifts, which starts the count again. Four frames of 0.25 s then make
    // 1 s and are not enough, while the fifth makes 1.25 s and opens the console.
    Run(3, 0.25);
    touch(RELEASED, 1);
    Run(1, 0.25);
    touch(PRESSED, 1);
    Run(4, 0.25);
    EXPECT_FALSE(RuntimeConsole::Visible()) << "a second is not enough, and it began anew";
    Run(1, 0.25);
    EXPECT_TRUE(RuntimeConsole::Visible());
    for (int32_t finger : {0, 1, 2}) touch(RELEASED, finger);
    Run(1);
    EXPECT_FALSE(Part("Line").Get<InputField>()->IsWriting()) << "the keyboard would cover the log";
    // A keyboard 60 high has to lift the lower edge of the line to 60, with the last row still at
    // the lower edge of the list.
    keyboard = 60;
    Run(2);
    EXPECT_FLOAT_EQ(Part("Line").MakeRect().Corners()[0].y, 60);
    const float end = Rows().back()->MakeRect().Corners()[0].y, view = Part("List").MakeRect().Corners()[0].y;
    EXPECT_NEAR(end, view, 0.5f) << "the last line is still seen";
    keyboard = 0;
    Run(2);
    Tap(Part("Top/Close"));
    EXPECT_FALSE(RuntimeConsole::Visible());
    Input::SetDevice(nullptr);

    Input::MultiTouch = false; // the game has no use for more than one
    for (int32_t finger : {0, 1, 2}) touch(PRESSED, finger);
    Run(6, 0.25);
    EXPECT_TRUE(RuntimeConsole::Visible());
    Input::MultiTouch = true;
}

TEST_F(DeveloperConsole, SharesTheKeyboardWithTheGame)
{
    Begin();
    const auto *field = SceneObject::Find("App/Page/Field")->Get<InputField>();
    // While the game's field is being written in, the backquote is a letter for it and must not
    // open the console.
    Do("Engine.SceneObject.Find('App/Page/Field'):Get(Engine.InputField):Activate()");
    Press(EKey('`'));
    EXPECT_EQ(field->Text(), "`");
    EXPECT_FALSE(RuntimeConsole::Visible());

    // ENTER ends the writing in the field, so from here on the same key opens the console.
    Press(EKey::ENTER);
    Press(EKey('`'));
    EXPECT_TRUE(RuntimeConsole::Visible());
    Input::Tell(Stroke{.Text = "gm"});
    // RIGHT stays held across the closing below: the game sees it as up while the console is open,
    // and then the axis goes from 0 to 1 without a new press.
    Input::Tell(Stroke{.Key = EKey::RIGHT});
    Run(1);
    EXPECT_EQ(Line(), "gm");
    EXPECT_FALSE(Input::IsKeyDown(EKey::RIGHT)) << "nobody in the game walks on by that";
    EXPECT_EQ(Input::Axis("Horizontal"), 0);
    Press(EKey('`'));
    EXPECT_FALSE(RuntimeConsole::Visible());
    EXPECT_EQ(Input::Axis("Horizontal"), 1);
    Input::ReleaseKey(EKey::RIGHT);
    Press(EKey('`'));
    // The unfinished line outlasts the closing, and the backquotes that closed and opened the
    // console are not in it.
    EXPECT_EQ(Line(), "gm");
    Press(EKey::ESCAPE);
    EXPECT_FALSE(RuntimeConsole::Visible());
    EXPECT_EQ(field->Text(), "`");
}

TEST_F(DeveloperConsole, RunsWhatIsEntered)
{
    Begin();
    Press(EKey('`'));
    // What follows the command's name and its blank is passed on unchanged, with the quotes, the
    // backslash and both blanks at the end.
    Enter("gm say \"a\\b\"  ");
    EXPECT_EQ(Heard(), "say \"a\\b\"  |");
    EXPECT_EQ(LastRow(), "> gm say \"a\\b\"  ");
    Enter("Gm");
    EXPECT_EQ(Heard(), "|") << "phones begin with a capital letter";
    // The history holds the long line and then "Gm". Two steps up reach the older one, and two
    // down go past the newest to an empty line.
    Press(EKey::UP);
    Press(EKey::UP);
    EXPECT_EQ(Line(), "gm say \"a\\b\"  ");
    Press(EKey::DOWN);
    Press(EKey::DOWN);
    EXPECT_EQ(Line(), "");

    Input::Tell(Stroke{.Text = "bc"});
    Run(1);
    // Completion adds a blank after the name, so a choice can follow directly: "bcr " and "on".
    Press(EKey::TAB);
    EXPECT_EQ(Line(), "bcr ");
    for (const ConsoleKey *choice : Part("Line/Choices").GetAllBelow<ConsoleKey>())
        if (choice->Owner().GetBelow<Label>()->Text() == "on") Tap(choice->Owner());
    EXPECT_EQ(Line(), "bcr on");
    EXPECT_TRUE(Part("Line").Get<InputField>()->IsWriting()) << "a phone's keyboard would go";
    Tap(Part("Line/Run"));
    EXPECT_EQ(Preferences::GetInt("BATTLE_CAMERA_RUNTIME_SET"), 1);
    {
        const ExpectedLine expected("There is no command \"camra\". Did you mean \"camera\"?");
        Enter("camra");
        EXPECT_EQ(LastRow(), "There is no command \"camra\". Did you mean \"camera\"?");
    }
    // The length is given because the zero byte would otherwise end the text early. Quotes and ]]
    // would close a Lua literal, so the text has to reach the script as a value and not pasted
    // into source.
    const std::string any("a\nb\0\xff'\"]]", 9);
    Commands::Run("gm " + any);
    EXPECT_EQ(Heard(), any + "|");
}

TEST_F(DeveloperConsole, HasTheCommandsOfTheClient)
{
    Begin();
    Do("Engine.SceneObject.Find('App/Eye'):Get(Engine.Camera).Enabled = false");
    // An empty Tells means that the command must say nothing. Otherwise it is a part to be found
    // in what was said.
    const struct
    {
        std::string Line, Tells;
        bool IsError = false;
    } cases[] = {
        {"camera", "统计相机1\nname=Eye\r\nobj=True\r\ncom=False\n", true},
        {"bcr off", "关闭战斗中动态调整Camera模式"},
        {"bcr left", ""},
        {"bs 3", "param is 3"},
        {"bs 5", "param is 5"},
        {"encrypt", "]  -> [", true},
        {"samplepage", ""},
        {"error", "请按照提示输入error类型(error ?)"},
        {"error 11", "请按照提示输入error类型(error ?)"},
        {"error ?", "10、"},
        {"error 1", "stack overflow", true},
        {"error 2", ""},
        {"error 3", "attempt to index a nil value", true},
        {"error 4", "Sails", true},
        {"error 5", "no integer representation", true},
        {"error 6", "the ship has sunk", true},
        {"error 7", "Scale", true},
        {"error 8", "too many results", true},
        {"error 9", "error: ", true},
        {"error 10", "Sideways", true},
    };
    for (const auto &[line, tells, isError] : cases)
    {
        std::string told;
        // Kept in a variable so that += and -= get the same delegate, and the listener is gone
        // before told is.
        const Delegate<void(const std::string &, const std::string &, ELine)> listener =
            [&](const std::string &aText, const std::string &, ELine) { told += aText + "\n"; };
        std::optional<ExpectedLine> expected;
        if (isError) expected.emplace(""); // whatever it says: that is looked at below
        Console::OnLine += listener;
        Commands::Run(line);
        Console::OnLine -= listener;
        if (tells.empty()) EXPECT_EQ(told, "") << line;
        else EXPECT_NE(told.find(tells), told.npos) << line << ": " << told;
    }
    // The default of 5 would give away a missing entry. The 0 was stored by "bcr off", and "bcr
    // left" did not change it.
    EXPECT_EQ(Preferences::GetInt("BATTLE_CAMERA_RUNTIME_SET", 5), 0);
    // "bs 5" told its number but left the 3 of "bs 3" stored.
    EXPECT_EQ(Preferences::GetInt("IgnoreBattleResult"), 3);
    // The command was silent as long as there was no TestRoot. Now it calls the function without
    // arguments, hence page0.
    Do("TestRoot = { OpenSamplePage = function(...) hear('page' .. select('#', ...)) end }");
    Commands::Run("samplepage");
    EXPECT_EQ(Heard(), "page0|");
}

TEST_F(DeveloperConsole, ShowsTheLog)
{
    Begin();
    RuntimeConsole::SetVisible(true); // once, since the log also tells what its letters are drawn with
    Run(2);
    RuntimeConsole::SetVisible(false);
    for (int32_t i = 0; i < 600; ++i) Console::Info("line " + std::to_string(i));
    EXPECT_EQ(LogHistory::Lines().size(), LogHistory::MOST);
    RuntimeConsole::SetVisible(true);
    Run(2);
    EXPECT_EQ(LastRow(), "line 599");
    {
        const ExpectedLine warning("a sail is torn"), error("the mast is gone");
        // The two lines differ in their time alone. The log takes that prefix off and joins them
        // into one row with ×2.
        for (const char *time : {"07:05:09.0123", "07:05:10.0000"})
            Console::Warn("[2024-03-05 " + std::string(time) + "][Warning]a sail is torn");
        Do("Engine.Console.Error('the mast is gone')");
    }
    Console::Info(std::string(30'000, '\x80')); // no text at all, and too long
    EXPECT_LT(LogHistory::Lines().back()->Text.size(), 30'000);
    Console::Info("the end");
    Run(2);
    EXPECT_EQ(LastRow(), "the end") << "it follows";
    Tap(Part("Top/Warnings"));
    ASSERT_EQ(Rows().size(), 2);
    EXPECT_EQ(TextOf(*Rows()[0]), "a sail is torn");
    EXPECT_EQ(Rows()[0]->GetAllBelow<Label>()[1]->Text(), "×2");
    Tap(Part("Top/Errors"));
    ASSERT_EQ(Rows().size(), 1);
    Tap(*Rows()[0]);
    EXPECT_EQ(Part("Whole/View/Line/Text").Get<Label>()->Text(), "the mast is gone");
    const std::string trace = Part("Whole/View/Line/Trace").Get<Label>()->Text();
    EXPECT_NE(trace.find("test:1"), trace.npos) << "where the script was: " << trace;
    Tap(Part("Whole/Copy"));
    EXPECT_EQ(Input::Clipboard(), "the mast is gone\n\n" + trace);
    Press(EKey::ESCAPE);
    EXPECT_TRUE(RuntimeConsole::Visible()) << "this only shows the list again";

    Tap(Part("Top/All"));
    auto *list = Part("List").Get<ScrollRect>();
    // Halfway up the list the view no longer follows new lines, so the last row in view stays the
    // same through 600 more.
    list->SetVerticalPosition(0.5f);
    Run(2);
    const std::string read = LastRow();
    for (int32_t i = 0; i < 600; ++i) Console::Info("more " + std::to_string(i));
    Run(2);
    EXPECT_EQ(LastRow(), read) << "who reads stays there";
    Tap(Part("Top/Errors"));
    EXPECT_EQ(Rows().size(), 1) << "plain lines don't push it out";
    Tap(Part("Top/All"));
    Tap(Part("Top/Clear"));
    EXPECT_TRUE(Rows().empty());

    // The thread is joined before the next line is written, so the order is fixed: its warning
    // must stand just before "set the sails".
    std::thread(
        []
        {
            Console::Info(std::string(30'000, '\x80')); // no text at all
            Console::Error("man overboard");
            for (int32_t i = 0; i < 600; ++i) Console::Info("a gust " + std::to_string(i));
            Console::Warn("the wind has turned");
        })
        .join();
    Console::Info("set the sails");
    Run(2);
    EXPECT_EQ(LogHistory::Lines().size(), LogHistory::MOST + 1);
    // The error is older than the 600 gusts and still at the front, so plain lines push out their
    // own kind and not the error.
    EXPECT_EQ(LogHistory::Lines().front()->Text, "man overboard");
    EXPECT_EQ(LastRow(), "set the sails");
    EXPECT_EQ(TextOf(*Rows().end()[-2]), "the wind has turned") << "other threads' lines have their place too";

    // The label is on no canvas, so Step fails. That has to be an error that pcall can catch and
    // not a crash.
    Do(R"lua(
        local log = Engine.SceneObject.Find("Console/Screen/Room"):Get(Quillmark.RuntimeConsoleLite.LogView)
        log.Text = Engine.SceneObject("Alone"):Add(Engine.Label)
        assert(not pcall(log.Step, log, 1), "it stands on nothing"))lua");

    // The first exception line makes the history kept, and the second ends that again.
    ConsoleLogMono *watch = SceneObject::Make()->Add<ConsoleLogMono>();
    const ExpectedLine exceptions("again");
    Console::Write(ELine::EXCEPTION, "again");
    EXPECT_TRUE(watch->logHistoryPoped && LogHistory::IsKept());
    Console::Write(ELine::EXCEPTION, "again");
    EXPECT_FALSE(LogHistory::IsKept());
}

TEST_F(DeveloperConsole, TakesCommandsOfScriptsUntilTheyEnd)
{
    Begin();
    Do(R"lua(
        local Commands = Quillmark.RuntimeConsoleLite.Commands
        Commands.Register("coins", function(text) hear("coins " .. text) end, { "10", "100" })
        Commands:Register("gm", function(text) Commands.Unregister("coins") hear("mine " .. text) end)
        Commands.Register("sink", function() error("it sank") end)
        )lua");
    EXPECT_EQ(Commands::Complete("coins 1"), (std::vector<std::string>{"coins 10", "coins 100"}));
    Commands::Run("coins 10 ");
    Commands::Run("gm 1");
    // coins got "10" without the blank that was entered after it.
    EXPECT_EQ(Heard(), "coins 10|mine 1|");
    {
        const ExpectedLine error("test:5: it sank"), gone("There is no command \"coins\"");
        Commands::Run("sink");
        Commands::Run("coins 10");
    }
    RuntimeConsole::SetVisible(true);
    // Clear ends the scripts but not the console, so a command of theirs has to answer with an
    // error.
    VesperApp::Instance()->Clear();
    {
        const ExpectedLine error("the game's scripts don't run now");
        Commands::Run("gm 2");
    }
    VesperApp::Instance()->RestartGame();
    Run(8);
    EXPECT_TRUE(RuntimeConsole::Visible());
    // sink went with the scripts that registered it, so "s" leads to samplepage alone.
    EXPECT_EQ(Commands::Complete("s"), (std::vector<std::string>{"samplepage "}));
    Commands::Run("gm 3");
    EXPECT_EQ(Heard(), "3|") << "the client's own is back";
}

TEST_F(DeveloperConsole, ShowsWhatServersAnswer)
{
    Begin();
    std::string told;
    const Delegate<void(const std::string &, const std::string &, ELine)> listener =
        [&](const std::string &aText, const std::string &, ELine) { told += aText + "|"; };
    // The handlers read the answer from the bytes of a message's payload, so it is serialised and
    // wrapped here first.
    const auto message = [](const auto &aAnswer)
    {
        const std::string payload = Quillmark::Net::PbSerializer::Serialize(aAnswer);
        Quillmark::Net::Message wrapped;
        wrapped.Payload.assign(payload.begin(), payload.end());
        return wrapped;
    };
    pb::TConsoleExecuteRsp result;
    result.set_result("done");
    pb::TGMRet answer;
    answer.set_cmdret("a\n\nb\n");
    auto *handler = SceneObject::Find("Console")->Get<LogicConsoleCmdHandler>();
    Console::OnLine += listener;
    handler->OnGMReceive(message(result));
    handler->OnGHReceive(message(answer));
    handler->OnGHReceive({});
    Console::OnLine -= listener;
    // A line on the arrival comes before "done". The second answer is cut at its three line breaks
    // into a, an empty line, b and another empty line, and the message without a payload gives the
    // last two lines.
    EXPECT_EQ(told, "in gm receive handler|done|a||b||Deserialize return bytes is invalid!|No message returned!|");
}

TEST_F(DeveloperConsole, ForgetsAllThatTheClientKeepsAndNothingElse)
{
    Files::Write(mFolder / "else/letter.txt", "Dear Ada");
    Files::Write(mFolder / "data/res/update.txt", "new");
    // A link that leads out of the data folder: clearing has to remove the link itself and not
    // what it points to, or the letter would be lost.
    std::filesystem::create_directory_symlink(mFolder / "else", mFolder / "data/link");
    // The script puts Ada into the preferences and prints her name before it clears, so there is
    // something to forget.
    Files::Write(mFolder / "content/Lua/Game/LuaApp.lua", R"lua(return {
        onInit = function() end, onDestroy = function() end, update = function() end,
        start = function()
            Engine.Preferences.SetText("name", "Ada")
            print("Ada plays")
            Quillmark.RuntimeConsoleLite.Commands.Run("ClearDiskAndQuit")
        end })lua");
    Pack();
    // The command quits the game, so this runs as a program of its own. The number of frames
    // bounds the run.
    const Outcome outcome = RunProgram(
        "vesper", {"--package", mFolder / "package", "--data", mFolder / "data", "--headless", "--frames", "1000"});
    EXPECT_EQ(outcome.Status, 0) << outcome.Errors;
    EXPECT_EQ(Files::ReadText(mFolder / "else/letter.txt"), "Dear Ada");
    // This iterator doesn't follow links to folders by default, so it would not read the letter
    // outside. Files may be left over as long as none of them contains Ada.
    for (const auto &left : std::filesystem::recursive_directory_iterator(mFolder / "data"))
    {
        const std::string text = left.is_directory() ? "" : Files::ReadText(left.path());
        EXPECT_EQ(text.find("Ada"), text.npos) << left.path();
    }
    EXPECT_FALSE(std::filesystem::exists(mFolder / "data/res") || std::filesystem::exists(mFolder / "data/link"));
}
