/*
 * Runs the client as a process of its own and judges it by its exit status, its output, its errors
 * and the files it leaves behind. Play writes a small scene and a Lua script into a folder, packs
 * them and starts the client on the result. A test that calls it again with the same folder meets
 * the data of the run before, which is how restarts, kills and updates are tried. Scripts report
 * through print, and a run ends by the script's own doing, by a limit of frames or by a kill.
 */
#include "engine/core/Files.h"
#include "engine/render/Picture.h"
#include "tests/support/Folder.h"
#include "tests/support/Program.h"

#include <algorithm>
#include <gtest/gtest.h>
#include <regex>

using namespace Engine;
namespace fs = std::filesystem;

namespace
{
/// Runs the client on a game of one scene, that script and what else is given.
Outcome Play(const Folder &aFolder, std::string_view aScript, std::vector<std::string> aArguments = {},
             const std::function<bool()> &aIsToDie = {})
{
    // The scripts and checks below rely on these names: the background is the colour a picture is
    // tested for, Buoy is looked up after a restart, and Screens carries the UIProxy that scripts
    // reach through its Instance.
    constexpr std::string_view SCENE = R"({ "name": "Sea", "components": [
        { "type": "Quillmark.Vesper.VesperApp" }, { "type": "Engine.Camera", "Background": "#204060" } ],
        "children": [{ "name": "Buoy" }, { "name": "Screens", "components": [{ "type": "Quillmark.UI.UIProxy" }] }] })";
    Files::Write(aFolder / "content/Resources/start.scene", SCENE);
    Files::Write(aFolder / "content/Lua/Init.lua", "");
    Files::Write(aFolder / "content/Lua/Game/LuaApp.lua", aScript);
    using enum std::filesystem::copy_options;
    // A folder that is played a second time has these files already, and without overwriting the
    // copy would throw.
    std::filesystem::copy(Source("content/misc"), aFolder / "content/misc", recursive | overwrite_existing);
    // Packing is done on each call, so a test may change the content between two runs. This can't
    // be an ASSERT, which needs a function that returns nothing.
    EXPECT_EQ(RunProgram("pack", {aFolder / "content", aFolder / "package"}).Errors, "");
    // The usual arguments go to the front, so that what a test adds comes after them, such as
    // --headless=false after --headless.
    aArguments.insert(aArguments.begin(), {"--package", aFolder / "package", "--data", aFolder / "data", "--headless"});
    return RunProgram("vesper", aArguments, aIsToDie);
}
}

// One run covers the order of the callbacks, the exit status, the picture of the last frame, the
// stored preferences and the cleaning of the download cache.
TEST(Game, RunsItsScriptsUntilOneQuitsAndLeavesAPicture)
{
    const Folder folder;
    const std::string picture = folder / "last.png";
    const fs::path cache = folder / "data/Cache";
    const char *old[] = {"old/waltz.ogg.download", "songs/waltz.ogg.download", "songs/photo.png"}; // that is a script's
    for (const char *file : old) Files::Write(cache / file, "half");
    Files::Write(cache / "songs/new.ogg.download", "half");
    fs::create_directory(cache / "empty");
    // The age has to be set after the files are written, since writing renews it. Eight days are
    // too many for an unfinished download: both waltz files go, and the folder old with the one it
    // held. The photo is as old but no download, new.ogg.download is fresh, and the folder empty
    // had nothing removed from it, so these three stay.
    const auto longAgo = fs::file_time_type::clock::now() - std::chrono::days(8);
    for (const char *file : old) fs::last_write_time(cache / file, longAgo);
    const Outcome outcome = Play(folder, R"(
        local frames, late = 0, 0
        return {
            onInit = function() print("init") end,
            onDestroy = function() end,
            start = function() print("start", Engine.SceneObject.Find("Sea").Name) end,
            update = function(seconds)
                frames = frames + 1
                if frames == 5 then
                    print(("%d frames, %d late, %.3f"):format(frames, late, seconds))
                    Engine.Preferences.SetInt("seen", frames)
                    Engine.Application.Quit(3)
                end
            end,
            lateUpdate = function() late = late + 1 end,
        })",
                                 {"--size", "40x30", "--picture", picture});
    EXPECT_EQ(outcome.Status, 3) << outcome.Errors;
    EXPECT_EQ(outcome.Errors, "");
    // When the fifth update prints, lateUpdate has been called five times too, so one of its calls
    // came before the first update. The 0.017 is a sixtieth of a second in three places.
    EXPECT_EQ(outcome.Output, "init\nstart\tSea\n5 frames, 5 late, 0.017\nThe last frame is in " + picture + "\n");
    const Picture drawn = Picture::Read(Files::Read(picture), picture);
    EXPECT_EQ(drawn.Width(), 40);
    // The middle of the 40 by 30 picture shows nothing but the camera's background, #204060.
    EXPECT_EQ(drawn.At(20, 15), Pixel(0x20, 0x40, 0x60, 0xff));
    EXPECT_NE(Files::ReadText(folder / "data/preferences").find("seen"), std::string::npos);
    EXPECT_FALSE(fs::exists(cache / "old")) << "nobody wants these files any more";
    EXPECT_FALSE(fs::exists(cache / old[1]));
    for (const char *kept : {"songs/new.ogg.download", "songs/photo.png", "empty"})
        EXPECT_TRUE(fs::exists(cache / kept)) << kept;
}

// The first run shows what the script prints with the usual library. The second one starts a copy
// of the client beside a library in which nine functions can't be found by name, and must print
// the same.
TEST(Game, HearsThePlatformWhateverElseItsLibraryLacks)
{
    const Folder folder;
    const Outcome usual = Play(folder, R"(
        PlatformWrapper = { onBackCall = function(_, type) print(type) Engine.Application.Quit() end }
        local none = function() end
        return { onInit = none, onDestroy = none, start = SDK.QuillMarkSDKManager.Login, update = none })");
    EXPECT_TRUE(usual.Output.starts_with("2\n")) << usual.Output << usual.Errors;

    // The client with a library of its own beside it.
    const std::filesystem::path here = std::filesystem::read_symlink("/proc/self/exe").parent_path();
    std::filesystem::create_directory(folder / "client");
    for (const char *file : {"vesper", "libnative.so"})
        std::filesystem::copy_file(here / file, folder / "client" / file);
    // The library is read as text, but it's a binary: the string holds its zero bytes as well, and
    // the search below depends on them.
    std::string library = Files::ReadText(here / "libnew_sdk.so");
    const std::string missing[] = {"addCrashInfo",     "askForPermission", "callUniversalFunctionWithBack",
                                   "freeStr",          "getUUID",          "getOS",
                                   "getDeviceFeature", "getDeviceInfo",    "sendLog"};
    // A name is looked for with a zero byte on either side, so a longer name that contains it
    // isn't hit. Just its first letter changes, as from getOS to _etOS, so the file keeps its
    // length and all its offsets. The increment also moves the position past the zero byte, from
    // where the next search goes on.
    for (const std::string &name : missing)
        for (size_t place = 0; (place = library.find('\0' + name + '\0', place)) != library.npos;)
            library[++place] = '_';
    Files::Write(folder / "client/libnew_sdk.so", library);
    // The variable reaches the client through the environment of this process. It has to be
    // removed after the run, or the clients of later tests would get it too.
    setenv("VESPER_SDK", Source("sdk/settings.json").c_str(), 1);
    // The package made by the first run is used again, so nothing is packed here and the script is
    // the same.
    const Outcome outcome = RunProgram(folder / "client/vesper",
                                       {"--package", folder / "package", "--data", folder / "data", "--headless"});
    unsetenv("VESPER_SDK");
    EXPECT_EQ(outcome.Output, usual.Output);
    EXPECT_NE(outcome.Errors.find("addCrashInfo"), std::string::npos) << outcome.Errors;
}

// A script stores a value, prints a line and then ends the client in one of four ways. Neither the
// value nor the line may be lost, although the game never gets to its regular end.
TEST(Game, LosesNothingHoweverItIsEnded)
{
    // A shell that popen starts has the client as its parent, so $PPID is the process to hit. The
    // expected statuses are 128 and the number of the signal: 15 for TERM gives 143, 2 for INT
    // gives 130 and 1 for HUP gives 129.
    const std::pair<std::string, int> cases[] = {
        {"os.exit(7)", 7},
        {"io.popen('kill -TERM $PPID'):close()", 143},
        {"io.popen('kill -INT $PPID'):close()", 130},
        {"io.popen('kill -HUP $PPID'):close()", 129},
    };
    for (const auto &[end, status] : cases)
    {
        // Each case needs a folder of its own, or the value and the line of the case before could
        // pass for its own.
        const Folder folder;
        const Outcome outcome =
            Play(folder,
                 "local none = function() end\n"
                 "local function start() Engine.Preferences.SetInt('seen', 1) print('bye') " +
                     end + " end\nreturn { onInit = none, onDestroy = none, start = start, update = none }",
                 {"--frames", "100000"});
        EXPECT_EQ(outcome.Status, status) << outcome.Errors;
        EXPECT_NE(Files::ReadText(folder / "data/preferences").find("seen"), std::string::npos) << end;
        EXPECT_NE(Files::ReadText(folder / "data/Log/game.log").find("bye\n"), std::string::npos) << end;
    }
}

// Kills the client in the midst of its work, four times on the same data, and checks that the next
// run finds both numbers of one frame and more progress than before.
TEST(Game, KeepsWhatScriptsHaveStoredWhenItIsKilled)
{
    const Folder folder;
    const std::filesystem::path stored = folder / "data/preferences";
    // Every update moves one coin from gold to spent, so the two add up to 1000 after each frame.
    // They are set by two calls, though: a file written between these, in the first frame, would
    // hold 999 and 0, and the sum would give it away.
    const char *script = R"(
        local prefs, none = Engine.Preferences, function() end
        local gold, spent = prefs.GetInt("gold", 1000), prefs.GetInt("spent")
        print(gold, spent)
        local function update()
            gold, spent = gold - 1, spent + 1
            prefs.SetInt("gold", gold)
            prefs.SetInt("spent", spent)
        end
        return { onInit = none, onDestroy = none, start = none, update = update })";
    // The first run prints 0 for spent, which has to count as more than what was there before.
    int before = -1;
    // The number says after how many changes of the file the client is killed, so that the kills
    // come at different moments.
    for (const int writes : {1, 2, 3, 2})
    {
        using Clock = std::chrono::steady_clock;
        // A client that stores nothing would otherwise run on for its hundred million frames.
        // After a minute it's killed anyway.
        const auto latest = Clock::now() + std::chrono::seconds(60);
        const auto read = [&] { return std::filesystem::exists(stored) ? Files::ReadText(stored) : ""; };
        // What the run before has left is read before the client starts, or it would count as the
        // first change.
        std::string last = read();
        int seen = 0;
        // It's asked again and again while the client runs. The exchange keeps the new text and
        // hands back the old one, so the counter grows by one whenever they differ. Changes that
        // come between two calls count as one.
        const auto isToDie = [&]
        {
            const std::string text = read();
            seen += std::exchange(last, text) != text;
            return seen == writes || Clock::now() > latest;
        };
        const Outcome outcome = Play(folder, script, {"--frames", "100000000"}, isToDie);
        EXPECT_EQ(outcome.Errors, "");
        int gold = 0, spent = 0;
        // The script prints the numbers it found at its start, so each round judges what the kill
        // of the round before has left. The first round finds the defaults, 1000 and 0.
        std::istringstream(outcome.Output) >> gold >> spent;
        EXPECT_EQ(gold + spent, 1000) << "only half of what a frame has changed was stored";
        EXPECT_GT(spent, before) << "what the run before has stored is gone";
        before = spent;
    }
}

// Here nothing else is stored after the one value, and the kill comes by itself 0.3 seconds later.
// The value has to reach the disk within that time, without a call to Save and without a regular
// end.
TEST(Game, KeepsWhatWasStoredJustBeforeItIsKilled)
{
    const Folder folder;
    // The time of the kill is set in start, and update compares with it, so this relies on start
    // being called first. KILL can't be caught, which leaves the client no chance to write on its
    // way out.
    const char *script = R"(
        local none, run, killed = function() end, Engine.Preferences.GetInt("run"), nil
        print(run)
        local function start()
            Engine.Preferences.SetInt("run", run + 1)
            killed = Engine.Time.Real() + 0.3
        end
        local function update()
            if Engine.Time.Real() > killed then io.popen("kill -KILL $PPID"):close() end
        end
        return { onInit = none, onDestroy = none, start = start, update = update })";
    std::string runs;
    for (int i = 0; i < 5 && runs.size() < 4; ++i) // a busy disk may take longer, now and then
    {
        const std::string run = Play(folder, script, {"--frames", "100000000"}).Output;
        // A run that prints the same number as the one before it came too early for the disk and
        // is left out. With outputs of 0, 0 and 1, the second one is skipped, and the third
        // completes the text.
        if (!runs.ends_with(run)) runs += run;
    }
    EXPECT_EQ(runs, "0\n1\n");
}

// Starts further clients on a data folder that is in use. One of them gives up, another waits and
// gets its turn when the first client ends, and a forked copy of the first one, which lives on,
// must not keep the folder occupied.
TEST(Game, HasItsDataFolderForItself)
{
    const Folder folder;
    // The clients that the script starts write here, not into the output of the first one. The
    // script reads it to learn when they have begun to wait.
    const std::string told = folder / "told";
    // The script takes the client's own command line from /proc, where zero bytes part the
    // arguments, and xargs makes a new call of it. The shell then waits until the message about
    // --data has arrived. The first of these clients gets an ALRM at once, which cuts its waiting
    // short, and the shell prints its exit status. The second is left waiting. Then daemon forks:
    // the original process exits and the child sleeps for 20 seconds.
    const Outcome outcome = Play(folder, "local told = '" + told + R"('
        local none, run = function() end, Engine.Preferences.GetInt("run")
        print(run)
        Engine.Preferences.SetInt("run", run + 1)
        Engine.Preferences.Save()
        local function start()
            if run > 0 then return Engine.Application.Quit() end
            -- Another client starts twice, and says at once that it waits. Its minute is over soon, and then it isn't.
            for _, rest in ipairs({ "kill -ALRM $!; wait $!; echo $?", "" }) do
                os.execute("> " .. told .. [[; xargs -0 sh -c '"$0" "$@" > ]] .. told .. [[ 2>&1 &
                    until grep -q -e --data ]] .. told .. "; do sleep 0.1; done; " .. rest .. "' < /proc/$PPID/cmdline")
            end
            package.loadlib("libc.so.6", "daemon")() -- ends this one, but for a copy as a library's helper may be one
            os.execute("sleep 20; kill -KILL $PPID")
        end
        return { onInit = none, onDestroy = none, start = start, update = none })",
                                 {"--frames", "100"});
    // The 0 is what the first client read as its run. The 1 is no run, but the exit status of the
    // client whose time was over, as echo has printed it.
    EXPECT_EQ(outcome.Output, "0\n1\n") << outcome.Errors;
    const auto begin = std::chrono::steady_clock::now();
    const std::vector<std::string> again{"--package",  folder / "package", "--data", folder / "data",
                                         "--headless", "--frames",         "100"};
    // Two clients have counted by now, the first one and the one that waited, so this one reads 2.
    // It would read 1 if the waiting client had never had its turn.
    EXPECT_EQ(RunProgram("vesper", again).Output, "2\n") << Files::ReadText(told);
    // The forked copy sleeps for 20 seconds, so a client that had to wait for its end would take
    // longer than 15.
    EXPECT_LT(std::chrono::steady_clock::now() - begin, std::chrono::seconds(15)) << "the copy keeps the folder";
}

// A shell stops the client in its third frame and wakes it 0.6 seconds later. The frame after that
// is told of more than 0.3 but less than 0.4 seconds, so a game doesn't leap by the whole pause.
TEST(Game, StandsStillWhileItIsSuspended)
{
    const Folder folder;
    setenv("SDL_VIDEODRIVER", "offscreen", true); // a window that nobody sees
    // The call to close waits for the shell, so the third update doesn't return before the client
    // has been stopped and woken, and the fourth is the first one to see the gap.
    const Outcome outcome = Play(folder, R"(
        local frames = 0
        local function update(seconds)
            frames = frames + 1
            if frames == 3 then io.popen("kill -STOP $PPID; sleep 0.6; kill -CONT $PPID"):close() end
            if frames == 4 then print(seconds > 0.3 and seconds < 0.4) Engine.Application.Quit() end
        end
        return { onInit = function() end, onDestroy = function() end, start = function() end, update = update })",
                                 {"--headless=false"});
    unsetenv("SDL_VIDEODRIVER");
    EXPECT_EQ(outcome.Output, "true\n") << outcome.Errors;
}

// Every function of the module raises an error, yet the game has to go on with its frames and end
// with status 0. The functions count their calls before they fail, which shows that one error
// doesn't keep the others from being called.
TEST(Game, GoesOnWhenEveryCallbackFails)
{
    const Folder folder;
    const Outcome outcome = Play(folder, R"(
        local calls = {}
        local function Leak(name)
            return function()
                calls[name] = (calls[name] or 0) + 1
                if name == 'update' and calls.update == 3 then print(calls.onInit, calls.start, calls.lateUpdate) end
                error("a leak in " .. name)
            end
        end
        return { onInit = Leak "onInit", onDestroy = Leak "onDestroy", start = Leak "start", update = Leak "update",
                 lateUpdate = Leak "lateUpdate" })",
                                 {"--frames", "5"});
    EXPECT_EQ(outcome.Status, 0);
    // At the third update, onInit and start have come once each, and lateUpdate three times, as
    // it's a call ahead of update here too.
    EXPECT_EQ(outcome.Output, "1\t1\t3\n");
    for (const char *name : {"onInit", "start", "update", "lateUpdate"})
        EXPECT_NE(outcome.Errors.find("Game/LuaApp.lua:7: a leak in " + std::string(name)), std::string::npos)
            << outcome.Errors;

    const auto count = [](const std::string &aText, std::string_view aPart)
    {
        int found = 0;
        // Going on by one character, not by the length of the part, also finds overlapping places.
        // An empty part must not be given, as it would be found at every position.
        for (size_t at = 0; (at = aText.find(aPart, at)) != std::string::npos; ++at) ++found;
        return found;
    };
    // With the name of the callback and of the object in front, this matches the errors of
    // lateUpdate alone. It fails in several frames but may be written out just once.
    const std::string leak = "OnLateUpdate on \"Sea\": Game/LuaApp.lua:7: a leak";
    EXPECT_EQ(count(outcome.Errors, leak), 1) << "the terminal counts what comes again and again";
    EXPECT_EQ(count(Files::ReadText(folder / "data/Log/game.log"), leak), 1) << "and so does the file";

    // This script fails while it's loaded, so there is no module with callbacks at all. The client
    // still runs its three frames and ends with status 0.
    const Outcome broken = Play(folder, "error('no start')", {"--frames", "3"});
    EXPECT_EQ(broken.Status, 0);
    EXPECT_NE(broken.Errors.find("Game/LuaApp.lua:1: no start"), std::string::npos) << broken.Errors;
}

// Restarts the game three times within one process. Nothing of a run may reach the next one except
// the preferences: no Lua globals, no callbacks on frames, timers or events, and no network state.
TEST(Game, RestartsWithoutLosingOrDoublingAnything)
{
    const Folder folder;
    // The script loads this template and recycles the object made from it, and checks that the
    // asset manager then no longer has a reference to it.
    Files::Write(folder / "content/Assets/GameResources/Boat.objtpl", R"({ "name": "Boat" })");
    // The global runs is added to the stored number. Were it to survive a restart, the second run
    // would make 1 + 2 and print run 3. In the same way, onInit asserts that NetLogic is back at
    // its beginning, although each update calls Init, even after the restart was asked for. The
    // frame at the end is 3 times 2 + 3 for the restarted games and 2 + 10 for the last one, which
    // makes 27.
    const Outcome outcome = Play(folder, R"(
        local App = Quillmark.Vesper.VesperApp
        local frames = 0
        return {
            onInit = function() assert(not Quillmark.Net.NetLogic.Inited) end,
            onDestroy = function() end,
            start = function()
                runs = (runs or 0) + 1                  -- no script sees the run before
                local seen = Engine.Preferences.GetInt("runs") + runs
                Engine.Preferences.SetInt("runs", seen) -- what is stored stays
                local function leave() end              -- calls that would go on for good
                Engine.Frame.On(Engine.EPhase.SOUND, leave)
                App.Instance:CallLater(leave, 0, 0.001)
                Quillmark.UI.UIProxy.Instance:AddEvent({}, 1, leave)
                local objects = ResourceManager.AssetManager.instance
                local boat = objects:SyncLoadObj("Boat.objtpl")
                local isKept = objects.instanceAssetRef[boat] ~= nil
                boat:Add(Quillmark.Pool.GoCall):Recycle(nil)
                assert(isKept and objects.instanceAssetRef[boat] == nil)
                print("run " .. seen, Engine.SceneObject.Find("Sea/Buoy") ~= nil)
            end,
            update = function()
                frames = frames + 1
                Quillmark.UI.UIProxy.Instance:FireUIEvent(1)
                Quillmark.Net.NetLogic.Init()           -- even while the restart is on its way
                if frames == 3 and Engine.Preferences.GetInt("runs") < 4 then App.Instance:RestartGame() end
                if frames == 10 then
                    print("frame " .. Engine.Time.Frame())
                    Engine.Application.Quit()
                end
            end,
        })",
                                 {"--frames", "100"});
    // A start takes 2 frames; each of the first three games runs for 3 until it asks, and the next one starts with the
    // frame after that.
    EXPECT_EQ(outcome.Output, "run 1\ttrue\nrun 2\ttrue\nrun 3\ttrue\nrun 4\ttrue\nframe 27\n") << outcome.Errors;
    // An assert that fails in a callback doesn't end the game but is reported, so this line is
    // what checks the asserts of the script.
    EXPECT_EQ(outcome.Errors, "");
}

// The first run is there to make a database with the client's own SQLite module. It's then moved
// into the content, and the second run has to find it through GetDBPath.
TEST(Game, ReadsTheDatabasesThatCameWithIt)
{
    const Folder folder;
    const Outcome made = Play(folder, R"lua(
        local EnvPathString = Quillmark.Framework.Enviornment.EnvPathString
        local db = require("SQLite").open(tostring(EnvPathString("heroes.db").FromPersist), "write")
        db:run("CREATE TABLE hero (name TEXT)")
        db:run("INSERT INTO hero VALUES ('Ada')"))lua",
                              {"--frames", "3"});
    // Without the file the rename below would throw, and the errors of the script, which tell why,
    // would not be shown.
    ASSERT_TRUE(std::filesystem::exists(folder / "data/heroes.db")) << made.Errors;
    std::filesystem::create_directory(folder / "content/sqlite");
    // Moving it, not copying it, takes it out of the data folder, so the second run can't find the
    // one made there.
    std::filesystem::rename(folder / "data/heroes.db", folder / "content/sqlite/heroes.db");

    const Outcome outcome = Play(folder, R"lua(
        local path = Quillmark.Framework.AssetManager.AssetMgr.Instance:GetDBPath("heroes.db")
        print(require("SQLite").open(path):row("SELECT name FROM hero").name)
        return { onInit = print, onDestroy = print, start = print, update = function() end })lua",
                                 {"--frames", "3"});
    // The callbacks are print itself and add lines after the name, so only the beginning is
    // compared.
    EXPECT_TRUE(outcome.Output.starts_with("Ada\n")) << outcome.Output << outcome.Errors;
}

// Follows a table from its CSV file through the packer to the Lua module that reads it, then
// changes a price in the source, and at last damages one row in the packed database.
TEST(Game, GoesByItsTables)
{
    const Folder folder;
    std::filesystem::create_directories(folder / "content/Lua/Framework");
    // The content that Play writes has no framework scripts, so the one that the test requires is
    // added beforehand.
    std::filesystem::copy(Source("content/Lua/Framework/Tables.lua"), folder / "content/Lua/Framework/Tables.lua");
    // As spreadsheets save it: with columns that were in use once, and without a row's last commas.
    const std::string table = "\xEF\xBB\xBFid,kind,price,speed,crew,cargo,about,,\r\n"
                              "int,string,int,float,int[],string[][],string,,\r\n"
                              "7,sloop,40,0.5,\"2,1\",\"[tea,rum],[silk,]\",\"Small, \"\"quick\"\"\n{and} quiet\",,\r\n"
                              "3,sloop,300\r\n"
                              "2000000000,barge,-5,-25e-2,8,,大船,,\r\n"
                              ",,,,,,,,\r\n";
    // Rows can be searched by the columns named here. The script also asks for the price, which
    // isn't among them, and gets an error that names this file.
    Files::Write(folder / "content/tables/Ship.csv.settings", R"({ "Index": ["kind"] })");
    Files::Write(folder / "content/tables/Ship.csv", table);
    const char *script = R"lua(
        local Tables = require("Framework.Tables")
        local ships = Tables.Ship
        for id, ship in pairs(ships) do print(id, ship.id, ship.kind, ship.price, ship.speed, #ship.crew, #ship.cargo, ship.about) end
        local sloop = ships[7]
        print(#ships, ships[1], ships[0], ships.kind, ships[nil], sloop.crew[2], sloop.cargo[1][2], #sloop.cargo[2])
        local sloops = ships:find("kind", "sloop")
        print(#sloops, sloops[1] == ships[3], sloops[2] == sloop, #ships:find("kind", "ketch"), #ships:find("kind", "string"))
        table.remove(sloops)
        print(#ships:find("kind", "sloop"), #ships:list(), ships:list()[2] == sloop)
        print(pcall(function() return Tables.Shp end))
        print(select(2, pcall(ships.find, ships, "price", 40)), #ships:find("kind"))
        os.exit())lua";
    const Outcome first = Play(folder, script);
    // Rows come in the order of their ids, not of the file. Row 3 ends after its price, so its
    // other cells are 0.0, empty lists and an empty text. The cargo [silk,] has two entries, the
    // second of them empty. Unknown ids give nil, and no row has the kind string, so the line of
    // types isn't taken for data. Removing an entry from the list that find returned doesn't
    // change what the next call finds.
    EXPECT_EQ(first.Output, "3\t3\tsloop\t300\t0.0\t0\t0\t\n"
                            "7\t7\tsloop\t40\t0.5\t2\t2\tSmall, \"quick\"\n{and} quiet\n"
                            "2000000000\t2000000000\tbarge\t-5\t-0.25\t1\t0\t大船\n"
                            "3\tnil\tnil\tnil\tnil\t1\trum\t2\n"
                            "2\ttrue\ttrue\t0\t0\n"
                            "2\t3\ttrue\n"
                            "false\tGame/LuaApp.lua:11: there is no table Shp\n"
                            "Ship.csv.settings doesn't name the column price, so nothing can be found by it\t0\n")
        << first.Errors;

    // The text 300 occurs just once in the table, as the price of row 3. The changed table has to
    // reach the package with the next call of Play.
    Files::Write(folder / "content/tables/Ship.csv", std::regex_replace(table, std::regex("300"), "350"));
    EXPECT_NE(Play(folder, script).Output.find("sloop\t350\t"), std::string::npos);

    // On a player's device, a row is damaged.
    const std::filesystem::path database = *std::filesystem::directory_iterator(folder / "package/sqlite");
    // The replacement is as long as the original, so the layout of the database file stays valid
    // and only the number in row 7 can't be read. Play packs again after this, so the test also
    // counts on the packer leaving a database alone whose table hasn't changed.
    Files::Write(database, std::regex_replace(Files::ReadText(database), std::regex("\"2,1\""), "\"2,x\""));
    const Outcome damaged = Play(folder, R"lua(
        local ships = require("Framework.Tables").Ship
        for id in pairs(ships) do print(id) end
        print(ships[7], ships[7], #ships:find("kind", "sloop"))
        os.exit())lua");
    // The damaged row is left out everywhere: pairs skips it, asking for it twice gives nil twice,
    // and the search finds one sloop where there were two. The other rows stay readable.
    EXPECT_EQ(damaged.Output, "3\n2000000000\nnil\tnil\t1\n") << damaged.Errors;
    EXPECT_NE(damaged.Errors.find("confname:Ship id:7 unpack conf data err !"), std::string::npos) << damaged.Errors;
}

// The first run fills two kept tables with values that can be stored and others that can't. The
// second one reads them with a script that has newer examples, which give the form of each field.
TEST(Game, KeepsWhatLastsOfItsProgress)
{
    const Folder folder;
    std::filesystem::create_directories(folder / "content/Lua/Framework");
    std::filesystem::copy(Source("content/Lua/Framework/Progress.lua"), folder / "content/Lua/Framework/Progress.lua");
    // Scene objects, functions, a ship that leads back to itself, tables nested 300 deep and a
    // table as a key can't be kept, and what lies beside them has to be. The 30 ports list each
    // other, which makes 900 references that can't be written either. The example of coins is the
    // integer 0, so the later 9.5 isn't stored in place of 9.
    const Outcome first = Play(folder, R"lua(
        local Progress = require("Framework.Progress")
        local lamps = { lit = print }
        local Bag, Fleet = { coins = 5, lamps = lamps }, { ships = {}, ports = {}, logs = { { 7 } } }
        Fleet.notes = setmetatable({ first = "sea" }, { __newindex = error })
        Progress.keep("fleet", Fleet, { ships = { { id = 0 } }, notes = {}, ports = { { id = 0 } }, logs = {} })
        Progress.keep("bag", Bag, { coins = 0, lamps = { false } })
        Progress.begin("Ada")
        print(Bag.lamps == lamps) -- what others know stays, unless something else was kept
        for id = 1, 30 do Fleet.ports[id] = { id = id, near = {}, node = Engine.SceneObject("Port") } end
        for _, port in ipairs(Fleet.ports) do table.move(Fleet.ports, 1, 30, 1, port.near) end
        local ship = { id = 3, node = Engine.SceneObject("Ship"), mood = { "good" } }
        Fleet.ships, Fleet.notes = { ship, { id = "none" }, { id = 4 }, "raft" }, { first = "land", call = print, [ship] = 1 }
        ship.next = { ship = ship }
        for _ = 1, 300 do Fleet.notes.deep = { Fleet.notes.deep } end -- of which Lua wouldn't read anything
        Bag.coins, Bag.lamps.red = 9, true
        Progress.save()
        Bag.coins, Bag.lamps.red, Fleet.logs[1][2] = 9.5, "bright", print -- so these stay as they were
        Progress.save()
        Progress.begin("Bo")
        print(Bag.coins, next(Bag.lamps), #Fleet.ports)
        os.exit())lua");
    // A login to another account brings back what the tables held at first: 5 coins, the lamp
    // called lit and no ports. As next isn't the last argument, only its key is printed.
    EXPECT_EQ(first.Output, "true\n5\tlit\t0\n");
    EXPECT_LT(std::ranges::count(first.Errors, '\n'), 20) << "it tells of each port:\n" << first.Errors;
    // A complaint names the path to the value that couldn't be kept.
    for (const char *name : {"fleet.ships.", "fleet.notes.", "bag.lamps."})
        EXPECT_NE(first.Errors.find(name), std::string::npos) << first.Errors;

    // An update knows more of ships, has lamps with names, and bags with pockets.
    const Outcome next = Play(folder, R"lua(
        local Progress = require("Framework.Progress")
        local Bag, Fleet = { coins = 5, lamps = { "old" }, pockets = 2 }, { ships = {}, notes = {} }
        Progress.keep("fleet", Fleet, { ships = { { id = 0, level = 1, crew = { "" } } }, notes = {}, ports = {}, logs = {} })
        Progress.begin("Ada")
        for _, ship in ipairs(Fleet.ships) do print(ship.id, ship.level, #ship.crew, ship.node, ship.mood and ship.mood[1]) end
        print(#Fleet.ships, Fleet.notes.first, #Fleet.ports, Fleet.ports[30].id, Fleet.logs[1][1])
        Progress.keep("bag", Bag, { coins = 0, lamps = { "" }, pockets = 0 })
        print(Bag.coins, Bag.lamps[1], Bag.pockets)
        os.exit())lua");
    // Ship 3 keeps its mood and gets level 1 and an empty crew from the new example. The ship
    // whose id was a text gets the id 0, and the raft, which is no table, is dropped, which leaves
    // three. The bag is kept only after the login and is filled all the same: 9 coins were stored,
    // but the lamps have another form and pockets are new, so both begin as the script has them.
    EXPECT_EQ(next.Output, "3\t1\t0\tnil\tgood\n0\t1\t0\tnil\tnil\n4\t1\t0\tnil\tnil\n3\tland\t30\t30\t7\n9\told\t2\n")
        << next.Errors;
}

// Scripts with different examples for the same field use one account in turn, as happens when a
// game is updated, goes back to an older version or is updated again. What one version has stored
// must still be there for the next script that can read it, even if another one has saved in
// between.
TEST(Game, NeverLosesProgressToAnUpdateOrALogin)
{
    const Folder folder;
    std::filesystem::create_directories(folder / "content/Lua/Framework");
    std::filesystem::copy(Source("content/Lua/Framework/Progress.lua"), folder / "content/Lua/Framework/Progress.lua");
    // The function begin drops the loaded module and requires it anew, so nothing is left in
    // memory, as after a start of the game. Keys are sorted before two tables are compared, since
    // pairs has no fixed order. In the fourth case the old script has 90 and the update starts
    // with 60 gold: after one save the update finds 60 again, after a second one the 5 it had
    // then, and the old script finds its 90 each time.
    const Outcome outcome = Play(folder, R"lua(
        local Progress, Bag
        local function begin(account, field, example) -- a new start of the game
            package.loaded["Framework.Progress"] = nil
            Progress, Bag = require("Framework.Progress"), { field = field }
            Progress.keep("bag", Bag, { field = example })
            Progress.begin(account)
        end
        local function text(value)
            if type(value) ~= "table" then return tostring(value) end
            local entries = {}
            for key, entry in pairs(value) do table.insert(entries, key .. "=" .. text(entry)) end
            table.sort(entries)
            return "{" .. table.concat(entries, " ") .. "}"
        end
        local function expect(wanted, what)
            if text(Bag.field) ~= text(wanted) then print(what, text(Bag.field), "in place of", text(wanted)) end
        end

        -- What a player has, and an update that can't read it: how it begins the field, and what comes then.
        for i, case in ipairs({
            { { 0 }, { 4, 2 }, { { crop = 0 } }, {}, { { crop = 7 } } },
            { { 0 }, { 4, 2 }, { { crop = 0 } }, { { crop = 1 } }, { { crop = 7 } } },
            { { plots = { 0 } }, { plots = { 4, 2 } }, { plots = { { crop = 0 } } }, { plots = {} }, { plots = { { crop = 7 } } } },
            { 0, 90, { gold = 0 }, { gold = 60 }, { gold = 5 } },
        }) do
            local old, had, new, start, has = table.unpack(case)
            for saves = 0, 2 do
                local account = i .. " after saves: " .. saves
                begin(account, nil, old)
                Bag.field = had
                Progress.save()
                begin(account, start, new)
                expect(start, "an update begins " .. account)
                if saves > 0 then Progress.save() end
                if saves > 1 then Bag.field = has Progress.save() end
                Bag.field = load("return " .. Engine.Preferences.GetText("progress " .. account))().bag.field
                expect(had, "where any older script looks, there is still what was kept of " .. account)
                begin(account, nil, old)
                expect(had, "the old version finds " .. account)
                Progress.save()
                begin(account, start, new)
                expect(saves > 1 and has or start, "the update finds " .. account)
            end
        end
        -- What changed its form once, and is then wanted no more, doesn't bring back the old days.
        begin("Ada", nil, { { id = 0, crew = "" } })
        Bag.field = { { id = 3, crew = "Bo" } }
        Progress.save()
        begin("Ada", {}, { { id = 0, crew = { "" } } })
        expect({ { id = 3, crew = {} } }, "the rest of a ship")
        table.insert(Bag.field, { id = 4, crew = {} })
        Progress.save()
        begin("Ada", {}, { { id = 0 } })
        print(#Bag.field)

        -- What an update had for a day is there again with that update, but not with one that comes years later.
        local usual, brief = { { id = 0, crew = "" } }, { { id = 0, crew = { "" } } }
        begin("Kim", { { id = 3, crew = "Bo" } }, usual)
        Progress.save()
        begin("Kim", {}, brief)
        Progress.save()
        begin("Kim", {}, usual)
        for _, has in ipairs({ { { id = 3, crew = "Bo" }, { id = 4, crew = "Cy" } }, {} }) do
            Bag.field = has
            Progress.save()
            begin("Kim", nil, { { id = 0 } })
            expect(has, "what was earned since")
            begin("Kim", nil, brief)
            expect({ { id = 3, crew = {} } }, "what that update had")
            begin("Kim", nil, usual)
            Bag.field = { { id = 3, crew = "Bo" }, { id = 5, crew = "Di" } }
            Progress.save()
        end
        begin("Kim", nil, { { id = 0, crew = 0 } })
        expect({ { id = 3, crew = 0 }, { id = 5, crew = 0 } }, "another form begins with what was in use")

        -- Nor does what a player has given away, whatever a script has beside it, or puts in its place.
        begin("Fay", nil, { from = 0, coins = 0, bag = { 0 }, slots = { 0 } })
        Bag.field = { from = 3, coins = 9, bag = { tea = 5, onSold = print }, slots = { 7, 8 } }
        Progress.save()
        Bag.field.bag.tea, Bag.field.slots[1] = nil, false
        Progress.save()
        for _, wanted in ipairs({ { from = "", coins = 9, bag = {}, slots = { [2] = 8 } }, "nil" }) do
            begin("Fay", nil, { from = "", coins = 0, bag = { 0 }, slots = { 0 } })
            expect(wanted, "what is left")
            Bag.field = nil
            Progress.save()
        end

        begin("Bo", { gold = 1.5 }, { 0.0 })
        Progress.save()
        begin("Bo", {}, { 0 })
        expect({ gold = 1 }, "half a coin")
        Bag.field.gold = "much"
        Progress.save()
        Progress.begin("Cy")
        Progress.begin("Bo")
        expect({ gold = 1 }, "not for a moment")
        Bag.field.gold = 5
        Progress.begin("Bo") -- after a lost connection
        expect({ gold = 5 }, "the same account")

        begin("guest", setmetatable({ gold = 2 }, { __metatable = "locked" }), { 0 })
        local field = Bag.field
        field.gold = 6
        Progress.begin("Di", "guest")
        print(Bag.field == field)
        begin("Di", {}, { 0 })
        expect({ gold = 6 }, "what she achieved as a guest")
        Progress.begin("Ed", "guest")
        expect({}, "a guest's progress, only once")

        -- A field changes its form with each update; a player has nothing of the second one.
        begin("Gil", { 4, 2 }, { 0 })
        Progress.save()
        for _, example in ipairs({ { "" }, { { crop = 0 } }, { false } }) do
            begin("Gil", {}, example)
            expect({}, "the next form")
            Progress.save()
        end
        begin("Gil", nil, { 0 })
        expect({ 4, 2 }, "the first form again")

        -- An update slips as it makes a new field, before or after the login, and the next one does better.
        for _, isLate in ipairs({ false, true }) do
            local account = isLate and "Hal" or "Ivy"
            local Farm, Purse, Attic
            local function update(slip)
                package.loaded["Framework.Progress"] = nil
                Progress, Farm = require("Framework.Progress"), { fields = {}, boats = {} }
                Purse, Attic = { coins = 100, notes = setmetatable({ "calm" }, { __newindex = error }) }, { coins = 5 }
                Progress.keep("purse", Purse, { coins = 0, notes = { "" } })
                if isLate then Progress.begin(account) end
                local boats = { { id = 0, crew = { "" } } } -- the crew was a text
                Progress.keep("farm", Farm, { fields = { 0 }, plots = { { crop = 0 } }, boats = boats }, function()
                    Farm.flagship = Farm.boats[1]
                    Progress.keep("attic", Attic, { coins = 0 }, function() -- of a script that is required only now
                        Purse.coins, Attic.coins = Purse.coins + Attic.coins, 0
                    end)
                    if Farm.plots then return end
                    Farm.plots = {}
                    for i, crop in ipairs(Farm.fields) do
                        Farm.plots[i], Farm.fields[i], Purse.coins = { crop = crop }, 0, Purse.coins - 10
                        Progress.save() -- as whoever earns something does
                        if i == slip then error("slipped") end
                    end
                end)
                if not isLate then Progress.begin(account) end
            end
            Engine.Preferences.SetText("progress " .. account, "{farm={fields={7,8,9},boats={{id=3,crew='Bo'}}}}")
            update(2)
            print(Farm.plots, Farm.fields[1], (Engine.Preferences.GetText("progress " .. account):find("plots")))
            print(Purse.coins, Purse.notes[1], Attic.coins)
            table.insert(Farm.fields, 5) -- the game goes on
            Farm.flagship.id = 4
            Progress.save()
            update()
            print(#Farm.plots, Farm.plots[4].crop, Farm.boats[1].id, Purse.coins)
        end

        package.loaded["Framework.Progress"] = nil
        Progress = require("Framework.Progress")
        local locked = setmetatable({}, { __newindex = error })
        Progress.keep("slip", locked, { coins = 0 }, error) -- of one script, from which others don't suffer
        Progress.keep("page", { 7 }, { 0 }, function() Progress.keep("late", {}, {}, function() print("once") end) end)
        coroutine.wrap(function() return Progress.keep("sock", {}, { 0 }) end)() -- nobody is left who called it
        Progress.begin("Flo")
        for _, script in ipairs({ "Bag", "Bag", "Shop", "Hat" }) do -- the first one is required anew
            local field = script == "Hat" and "feathers" or "coins"
            load("require('Framework.Progress').keep('purse', {}, { " .. field .. " = 0 })", "@Game/" .. script .. ".lua")()
        end
        os.exit())lua");
    // As expect prints only when something differs, these lines come from the plain prints alone.
    // The 2 is the number of Ada's ships, and true says that a guest who logs in keeps the same
    // table. For Ivy and for Hal, the slip at the second plot undoes the plots and their cost, but
    // not the 5 coins from the attic, which gives 105. The next update makes four plots at 10
    // coins each, which leaves 65. The callback of the nested keep runs once.
    EXPECT_EQ(outcome.Output,
              "2\ntrue\nnil\t7\tnil\n105\tcalm\t0\n4\t5\t4\t65\nnil\t7\tnil\n105\tcalm\t0\n4\t5\t4\t65\nonce\n")
        << outcome.Errors;
    // The first line shows that an error in a script's callback is reported, and the second that
    // two scripts which keep the same field under one name are both named.
    for (const char *line : {"slipped", "purse.coins is kept by Game/Bag.lua and by Game/Shop.lua"})
        EXPECT_NE(outcome.Errors.find(line), std::string::npos) << outcome.Errors;
    // A script that is required a second time doesn't clash with itself, and Hat.lua keeps
    // feathers, another field under the same name.
    for (const char *line : {"Bag.lua and by Game/Bag.lua", "Game/Hat.lua"})
        EXPECT_EQ(outcome.Errors.find(line), std::string::npos) << outcome.Errors;
}

// Sends values through the Lua module and back, with the cases in which Lua's tables and JSON
// differ: gaps in lists, null, numbers as keys, infinity, functions and halves of surrogate pairs.
TEST(Game, SpeaksJson)
{
    const Folder folder;
    std::filesystem::create_directories(folder / "content/Lua/Framework");
    std::filesystem::copy(Source("content/Lua/Framework/Json.lua"), folder / "content/Lua/Framework/Json.lua");
    const Outcome outcome = Play(folder, R"lua(
        local Json = require("Framework.Json")
        for _, value in ipairs({ { [1001] = 5 }, { [2] = 5 }, { 4.99, 0.1 + 0.2, 7 }, { "a", 1 / 0 }, { a = { true } } }) do
            print(Json.encode(value))
        end
        print(Json.decode(Json.encode({ "a", "b", n = 2 })).n, select(2, pcall(Json.encode, { print })):match("JSON.*function"))
        local list = Json.decode('[1, null, {"a": null, "b": 2}]')
        print(#list, list[2], list[3].a, Json.encode(list), #Json.decode("[null, null, 5, null]"))
        print(table.unpack(Json.decode([=[["\ud83d\uDE00\u00e9", "Ada\ud83d", "\ud83d\u0041", "\ude00!", "\ud83d\ud83d\ude00"]]=])))
        os.exit())lua");
    // A table with the single key 1001 becomes an object, not a list with a thousand nulls in
    // front. The sum of 0.1 and 0.2 keeps its 17 digits, so it can be read back unchanged, and
    // infinity becomes null. A null leaves a gap in a list but no entry in an object, and one at
    // the end doesn't count. Half a surrogate pair turns into U+FFFD, and in the last text the
    // second half still finds its partner.
    EXPECT_EQ(outcome.Output, "{\"1001\":5}\n{\"2\":5}\n[4.99,0.30000000000000004,7]\n[\"a\",null]\n{\"a\":[true]}\n"
                              "2\tJSON can't hold function\n"
                              "3\tnil\tnil\t[1,null,{\"b\":2}]\t3\n"
                              "😀é\tAda\uFFFD\t\uFFFDA\t\uFFFD!\t\uFFFD😀\n")
        << outcome.Errors;
}

// The preferences lie in the same data folder as the downloads that ClearDisk removes. They have
// to outlast it even when the client is killed right afterwards and has no turn to save on its way
// out.
TEST(Game, ClearsTheDiskButNotThePreferencesHoweverItIsEnded)
{
    for (const std::string end : {"Engine.Application.Quit()", "os.exit()", "io.popen('kill -KILL $PPID'):close()"})
    {
        const Folder folder;
        Files::Write(folder / "data/res/update.txt", "new");
        const std::string script = R"(
            local function start()
                if Engine.Preferences.GetText("name") == "" then
                    Engine.Preferences.SetText("name", "Ada")
                    return Engine.Application.Quit()
                end
                Quillmark.Framework.FileUtils.ClearDisk()
                )" + end + R"(
            end
            return { onInit = print, onDestroy = print, start = start, update = function() end })";
        // The first run finds no name, stores one and quits. Only the second clears the disk and
        // ends in the way under test.
        for (int i = 0; i < 2; ++i) EXPECT_EQ(Play(folder, script, {"--frames", "100000"}).Errors, "") << end;
        EXPECT_FALSE(std::filesystem::exists(folder / "data/res")) << end;
        const std::string preferences = folder / "data/preferences";
        EXPECT_TRUE(std::filesystem::exists(preferences) && Files::ReadText(preferences).find("Ada") != end.npos)
            << end;
    }
}

// Follows the log folder over many runs: which old files are removed, what game.log contains, how
// large the folder may grow and what happens if nothing can be written there.
TEST(Game, KeepsALogOfEachRun)
{
    const Folder folder;
    const std::filesystem::path logs = folder / "data/Log";
    // These are named like the log's own backups, but with years far in the past and in the
    // future. Both have to go, while the battle record, which has another kind of name, stays.
    for (const char *stamp : {"2001.01.01-00.00.00.log", "2001.01.01-00.00.00.log.wf", "2101.01.01-00.00.00.log"})
        Files::Write(logs / ("game_backup_" + std::string(stamp)), "the clock was wrong");
    Files::Write(logs / "record_battle_1.log", "not the log's own");
    const auto names = [&]
    {
        std::string all;
        for (const auto &file : std::filesystem::directory_iterator(logs))
            all += file.path().filename().string() + "\n";
        return all;
    };

    // The fatal line is logged only while sunk isn't stored, so it comes in the first run on a
    // data folder and not in later ones. The finalizer prints when the Lua state is closed, which
    // makes its line one of the very last.
    const char *script = R"(
        Quillmark.Framework.Log.InfoForLua("Ship", "under way")
        for _ = 1, 3 do Quillmark.Framework.Log.InfoForLua("Ship", ("waves "):rep(100000)) end -- more than it holds back
        if Engine.Preferences.GetInt("sunk") == 0 then
            Engine.Preferences.SetInt("sunk", 1)
            Quillmark.Framework.Log.FatalForLua("Ship", "sunk")
        end
        setmetatable({}, { __gc = function() print("over") end })
        return { onInit = print, onDestroy = print, start = print, update = function() end })";
    const Outcome outcome = Play(folder, script, {"--frames", "3"});
    EXPECT_NE(outcome.Errors.find("][Fatal]sunk\n"), std::string::npos) << outcome.Errors;
    const std::string log = Files::ReadText(logs / "game.log");
    EXPECT_TRUE(log.starts_with("Log file create, ")) << log;
    EXPECT_NE(log.find("][Info]under way\n"), std::string::npos);
    EXPECT_NE(log.find("over\n"), std::string::npos) << "the last lines are in it too";
    // This part of the date occurs in both years, 2001 and 2101, so one search covers all three
    // files.
    EXPECT_EQ(names().find("01.01.01"), std::string::npos) << names();
    EXPECT_NE(names().find("record_battle_1.log"), std::string::npos);

    // The disk is cleared in every frame, while the log is in use. The line logged right after
    // that still has to arrive in game.log, and nothing may be reported as an error.
    const Outcome cleared = Play(folder, R"(
        return { onInit = print, onDestroy = print, start = print, update = function()
            Quillmark.Framework.FileUtils.ClearDisk()
            Quillmark.Framework.Log.InfoForLua("Ship", "all new")
        end })",
                                 {"--frames", "3"});
    EXPECT_EQ(cleared.Errors, "");
    EXPECT_NE(Files::ReadText(logs / "game.log").find("all new"), std::string::npos);

    // With the data folder goes the stored sunk as well, so the first of the following runs logs
    // its fatal line again and the other two don't.
    std::filesystem::remove_all(folder / "data");
    Play(folder, script, {"--frames", "3"});
    Play(folder, script, {"--frames", "3"});
    EXPECT_NE(names().find(".log.wf"), std::string::npos) << "the first run had a grave error";
    Play(folder, script, {"--frames", "3"});
    // There is one line for each file, so three files are left after three runs.
    EXPECT_EQ(std::ranges::count(names(), '\n'), 3) << names();

    // This logs 80 times 600,000 bytes, about 48 million. Between 12 and 26 MiB of it may remain,
    // so the log has to drop a good part while the client is still running, but not nearly
    // everything.
    Play(folder, R"(
        for i = 1, 80 do Quillmark.Framework.Log.InfoForLua("Ship", i .. (" waves"):rep(100000)) end
        return { onInit = print, onDestroy = print, start = print, update = print })",
         {"--frames", "3"});
    uintmax_t size = 0;
    for (const auto &file : std::filesystem::directory_iterator(logs)) size += file.file_size();
    EXPECT_GT(size, 12u << 20);
    EXPECT_LT(size, 26u << 20) << "a phone has to spare that";
    // The current file starts with its heading even though older text was dropped.
    EXPECT_TRUE(Files::ReadText(logs / "game.log").starts_with("Log file create, "));

    std::filesystem::remove_all(logs);
    // A file takes the place of the log folder, so no log can be created in it.
    Files::Write(logs, "in the way");
    const Outcome without = Play(folder, script, {"--frames", "3"});
    EXPECT_EQ(without.Status, 0);
    EXPECT_NE(without.Errors.find("the log file can't be written"), std::string::npos);
    // The script writes many lines, but the trouble with the file is told once. The fatal line
    // doesn't come again, as sunk is still stored from the runs above.
    EXPECT_EQ(std::ranges::count(without.Errors, '\n'), 1) << without.Errors;
}

// Logs and then saves on a disk that is too small for both, where the progress matters more than
// the log.
TEST(Game, SavesOnASmallDiskHoweverMuchItLogs)
{
    const std::string unshare = "/usr/bin/unshare";
    // The options give the command a user and mount namespace of its own, where it may mount
    // without being root. This trial mounts over /tmp, which nobody outside notices and which is
    // gone when the command ends. Systems that forbid such namespaces skip the test.
    if (!fs::exists(unshare) || RunProgram(unshare, {"-rm", "mount", "-t", "tmpfs", "none", "/tmp"}).Status != 0)
        GTEST_SKIP() << "this machine lends it no disk";
    const Folder folder;
    // The log lines take 30 times 300,000 bytes, about 9 million, and the progress takes 2 million
    // more. Together that's beyond the 9 MiB of the disk, so the log has to make room.
    const char *script = R"(
        local function sail()
            for i = 1, 30 do Quillmark.Framework.Log.InfoForLua("Ship", i .. (" waves"):rep(50000)) end
            Engine.Preferences.SetText("progress", ("far "):rep(500000))
            Engine.Preferences.Save()
        end
        return { onInit = print, onDestroy = print, start = sail, update = print })";
    // This run on the usual disk shows that the script itself causes no errors, and it also makes
    // the package that the second run uses.
    EXPECT_EQ(Play(folder, script, {"--frames", "3"}).Errors, "");

    fs::create_directory(folder / "disk");
    // The shell changes its folder before it starts the client, so the path has to be absolute.
    const std::string client = fs::read_symlink("/proc/self/exe").replace_filename("vesper");
    // With sh -c, the first argument after the commands is $0, here the folder, and the next one
    // is $1, the client. The mount exists only inside this namespace, so the stored file has to be
    // searched by the same shell, before it ends.
    const char *commands = R"(cd "$0" && mount -t tmpfs -o size=9m none disk &&
        "$1" --package package --data disk --headless --frames 3; grep -c far disk/preferences)";
    const Outcome outcome = RunProgram(unshare, {"-rm", "sh", "-c", commands, folder / "", client});
    EXPECT_EQ(outcome.Errors, "");
    // The text has no line breaks, so grep counts one line with it. The lines before that are what
    // the client has printed.
    EXPECT_TRUE(outcome.Output.ends_with("\n1\n")) << outcome.Output;
}
