/*
 * Builds packages from a copy of the sample's content, publishes some as updates, and runs the
 * client to see which files it ends up with. The usual path is Edit, Pack, Publish: the content
 * folder is changed in place, packed under a name, and turned into the answer that a Device's
 * platform gives. The game from WriteGame prints one line about its files, to be compared with
 * Edition. Each package holds whatever the test's earlier writes left in the content folder.
 */
#include "client/app/Game.h"
#include "client/core/OwnPlace.h"
#include "engine/core/Files.h"
#include "engine/core/Folders.h"
#include "tests/client/app/Device.h"
#include "tests/client/app/Player.h"
#include "tests/support/Console.h"

#include <gtest/gtest.h>
#include <list>
#include <optional>
#include <random>
#include <sstream>

using namespace Engine;
using Quillmark::Framework::OwnPlace;
namespace fs = std::filesystem;

namespace
{
/// The sample game on a player's device, with a package that updates itself.
class ClientUpdate : public testing::Test
{
protected:
    ClientUpdate()
    {
        fs::create_directories(mFolder / "content");
        for (const char *part : {"Assets", "Lua", "Resources", "audio", "misc", "tables"})
            fs::copy(Source("content/") + part, mFolder / "content" / part, fs::copy_options::recursive);
        Write("OBBCheck", "");
    }

    void Write(const std::string &aFile, const std::string &aText) { Files::Write(mFolder / "content" / aFile, aText); }
    /// A game that tells which edition each kind of its files is of, and ends.
    void WriteGame()
    {
        // The reads stand in the order Edition expects: five kinds that an update replaces, then
        // the meta file. The extra parentheses around GetResPath's call keep just its first
        // result, whatever else it returns.
        Write("Lua/Game/LuaApp.lua", R"lua(
            local AssetMgr = Quillmark.Framework.AssetManager.AssetMgr
            local function read(type, name)
                return Quillmark.Framework.FileUtils.LoadFile((AssetMgr.Instance:GetResPath(name, type, true)))
            end
            local function start()
                print("edition:", require("Edition.edition"), read("misc", "edition.txt"), read("audio", "edition.ogg"),
                    AssetMgr.GetAssetTextAsset("edition.txt").text, require("Framework.Tables").Edition[1].name,
                    read("meta", "edition.txt"))
                Engine.Application.Quit()
            end
            return { onInit = function() end, onDestroy = function() end, update = function() end, start = start })lua");
    }
    void Edit(const std::string &aEdition, const std::string &aVersion)
    {
        Write("Lua/Edition/edition.lua", "return '" + aEdition + "'");
        for (const char *file :
             {"misc/edition.txt", "audio/edition.ogg", "Assets/GameResources/edition.txt", "meta/edition.txt"})
            Write(file, aEdition);
        Write("tables/Edition.csv", "name\nstring\n" + aEdition);
        Write("package.json", R"({ "version": ")" + aVersion + R"(" })");
    }
    /// What the game prints. Meta files come with the app alone.
    static std::string Edition(const std::string &aName, const std::string &aAppsName)
    {
        // Lua's print puts tabs between its arguments and a line end after them, so Edition("new",
        // "old") is "edition:", five times a tab and "new", then a tab, "old" and the line end.
        std::string line = "edition:";
        for (int kind = 0; kind < 5; ++kind) line += "\t" + aName;
        return line + "\t" + aAppsName + "\n";
    }
    void Pack(const std::string &aPackage)
    {
        const Outcome outcome = RunProgram("pack", {mFolder / "content", mFolder / aPackage});
        EXPECT_EQ(outcome.Status, 0) << outcome.Errors;
    }
    /// Gives what the platform has to answer.
    std::string Publish(const std::string &aPackage)
    {
        // All packages of a test are published into one folder, so a device can be led back to an
        // earlier one later.
        const Outcome outcome = RunProgram("publish", {mFolder / aPackage, mFolder / "our updates"});
        EXPECT_EQ(outcome.Status, 0) << outcome.Errors;
        // Cuts off what is printed before the answer. If the name isn't there, substr gets npos
        // and throws, which ends the test.
        return outcome.Output.substr(outcome.Output.find("\"getVersionInfo\""));
    }

    const Folder mFolder;
};

#if defined(__SANITIZE_ADDRESS__) || defined(__SANITIZE_THREAD__)
constexpr int KILLS = 10; // it starts ten times slower
#else
constexpr int KILLS = 100;
#endif
}

// The player's way through an update in the client's own pages: the dialog, its button, and then a
// title that only the new package has.
TEST_F(ClientUpdate, ShowsTheNewPageOnceThePlayerAgrees)
{
    Pack("old");
    const std::string texts = "tables/Text.csv";
    std::string text = Files::ReadText(mFolder / "content" / texts);
    const std::string title = "Choose a harbour";
    text.replace(text.find(title), title.size(), "Where to now?");
    Write(texts, text);
    Write("package.json", R"({ "version": "1.1.0" })");
    Pack("new");
    const Device device(mFolder / "old", mFolder / "our updates", Publish("new"), "4g");
    // This game runs in the test's own process, so it takes the platform from the environment;
    // left set, the variable would reach the tests after it.
    setenv("VESPER_SDK", device.Platform().c_str(), 1);
    const std::string confirm = "ObbLayer/Panel/Tip/Confirm"; // for it isn't Wi-Fi
    Player player({
        [&] { return Player::Find(confirm) && Player::Find(confirm)->IsActiveInScene(); },
        Player::Wait(60),
        [&]
        {
            const auto corners = Player::Find(confirm)->MakeRect().Corners();
            const Camera *camera = Canvas::CameraAt(*Player::Find(confirm));
            // On a screen 180 wide the button must be over 50 wide and end before the right edge;
            // corners 0 and 2 lie opposite each other.
            const float left = ScreenPoint::FromWorld(corners[0], camera).x,
                        right = ScreenPoint::FromWorld(corners[2], camera).x;
            EXPECT_TRUE(right - left > 50 && right < 180) << "fingers miss it: " << left << " to " << right;
            return true;
        },
        Player::Click(confirm),
        Player::Read("Main/LoginPage/Panel/Title", "Where to now?"),
        [] { return Application::Quit(), true; },
    });
    Game({.Package = mFolder / "old",
          .Data = device.Data(),
          .Headless = true,
          .Width = 180,
          .Height = 320,
          .Frames = 20'000})
        .Run();
    unsetenv("VESPER_SDK");
    EXPECT_TRUE(player.IsDone()) << player.Next();
    EXPECT_FALSE(Player::Find("ObbLayer"));
}

TEST_F(ClientUpdate, LetsThePlayerTryAgainWhereAPackDoesNotCome)
{
    fs::rename(mFolder / "content/OBBCheck", mFolder / "content/AndroidAppBundle");
    // A status of 7 can't be mistaken for a usual end, so the result of Run proves that the script
    // was reached.
    Write("Lua/Game/LuaApp.lua", R"lua(
        local function none() end
        return { onInit = none, onDestroy = none, update = none, start = function() Engine.Application.Quit(7) end })lua");
    Pack("whole");
    const Outcome packed = RunProgram("assetpacks", {mFolder / "whole", mFolder / "packs"});
    ASSERT_EQ(packed.Status, 0) << packed.Errors;
    const Device device(mFolder / "packs/package", mFolder / "packs", {});
    setenv("VESPER_SDK", device.Platform().c_str(), 1);
    const fs::path pack = mFolder / "packs/respack.zip", away = mFolder / "away.zip";
    fs::rename(pack, away);

    Console::Shown = ELine::WARNING;
    const ExpectedLine missing("an asset pack can't be fetched: " + pack.string());
    const std::string button = "AndroidAppBundleHandle/Panel/Retry";
    // The button's presence shows that the failure has been told. Only then does the pack come
    // back, and it must be there before the click, or the retry would fail as well.
    const auto mend = [&]
    {
        if (!Player::Find(button)) return false;
        fs::rename(away, pack);
        return true;
    };
    const Player player({mend, Player::Click(button)});
    EXPECT_EQ(Game({.Package = device.Package(), .Data = device.Data(), .Headless = true, .Frames = 1000}).Run(), 7);
    unsetenv("VESPER_SDK");
}

TEST_F(ClientUpdate, BringsEachNewVersionAlsoAfterABadOne)
{
    WriteGame(); // with the sample's Init.lua, and what that needs first
    const std::string kept = "Lua/Framework/CSUtil.lua", text = Files::ReadText(mFolder / "content" / kept);
    std::optional<Device> device;
    for (const std::string version : {"1.0.0", "1.1.0", "1.2.0"})
    {
        const bool isBad = version == "1.1.0";
        // The bad version has a script that fails while it loads; the next one gets the remembered
        // text back, and must still reach the device.
        Write(kept, isBad ? "error('a slip')" : text);
        Edit(version, version);
        Pack(version);
        const std::string answer = Publish(version);
        // The app itself stays at 1.0.0, as only the first package is given to the device; later
        // versions come as updates alone, hence Edition's second argument.
        if (device) device->Lead(answer);
        else device.emplace(mFolder / version, mFolder / "our updates", answer);
        const Outcome outcome = device->Run([] { return false; });
        EXPECT_EQ(outcome.Output, Edition(version, "1.0.0"));
        EXPECT_TRUE(isBad ? outcome.Errors.find("a slip") != std::string::npos : outcome.Errors.empty())
            << outcome.Errors;
    }
}

// A start prints the number of ships, the first price and how many open files lie under tables;
// gsub's second result is that count. It must stay at 1, or a restart would have left the former
// tables open.
TEST_F(ClientUpdate, BringsNewTablesWithoutLeavingTheClient)
{
    // The game installs two updates by itself, one over the other, and begins anew with each.
    Write("Lua/Game/LuaApp.lua", R"lua(
        local function start()
            local ships = require("Framework.Tables").Ship
            local files = io.popen("ls -l /proc/$PPID/fd 2> /dev/null") -- some close before it comes to them
            local _, open = files:read("a"):gsub("/tables", "")
            print(#ships, ships[1].price, open .. " open")
            if #ships == 3 then return Engine.Application.Quit() end
            local AssetMgr = Quillmark.Framework.AssetManager.AssetMgr
            os.execute(("cp -r '%s%d/.' '%s'"):format(")lua" +
                                     std::string(mFolder / "version") + R"lua(", #ships + 1, AssetMgr.ResHotfixRoot))
            Quillmark.Vesper.VesperApp.Instance:RestartGame()
        end
        return { onInit = function() end, onDestroy = function() end, update = function() end, start = start })lua");
    std::string prices, answer;
    for (const char version : {'1', '2', '3'})
    {
        // Grows from the front: "10", then "20 10", then "30 20 10", one to a line. So the number
        // of ships is the version, and the first price ten times that.
        prices = version + ("0\n" + prices);
        Write("tables/Ship.csv", "price\nint\n" + prices);
        Write("package.json", std::string(R"({ "version": "1.)") + version + R"(.0" })");
        Pack(std::string("version") + version);
        if (answer.empty()) answer = Publish("version1");
    }
    const Device device(mFolder / "version1", mFolder / "our updates", answer);
    const Outcome outcome = device.Run([] { return false; });
    EXPECT_EQ(outcome.Output, "1\t10\t1 open\n2\t20\t1 open\n3\t30\t1 open\n");
    EXPECT_EQ(outcome.Errors, "");
}

// Four players at once, each on a device of its own, have their clients killed at random moments.
// What was already whole may not be fetched again, and a run that reaches its end has to show the
// new files.
TEST_F(ClientUpdate, OutlivesItsEndAtAnyMoment)
{
    WriteGame();
    Edit("old", "1.0.0");
    Pack("old");
    Edit("new", "1.1.0");
    constexpr size_t FILES = 60;
    for (size_t i = 0; i < FILES; ++i)
        Write("misc/" + std::to_string(i) + ".txt", std::string(i * i * 14, char('a' + i % 26)));
    Pack("new");
    const std::string answer = Publish("new"), rightLine = Edition("new", "old");

    std::atomic<int> kills = 0;
    const auto play = [&](Device &aDevice, unsigned aSeed)
    {
        using Clock = std::chrono::steady_clock;
        std::minstd_rand random(aSeed);
        // Even with enough kills a player goes on until a run has ended by itself, so each device
        // is proved to recover from its last kill.
        for (bool hasRun = true; kills < KILLS || !hasRun;)
        {
            // After a full run the device starts from nothing; after a kill it keeps what the
            // client left, which is the state to be tested.
            if (hasRun) aDevice.Clear();
            const std::set<std::string> whole = aDevice.Whole();
            // The server's list goes on from run to run, so this run's requests are those after
            // this count. With 60 or more files whole the divisor below is 1; min keeps the
            // unsigned difference from wrapping.
            const size_t asked = aDevice.Server.Asked().size();
            // Amid the downloads, or up to a tenth of a second later: then it is putting them in their places.
            const size_t last = asked + 1 + random() % (FILES + 1 - std::min(whole.size(), FILES));
            const auto pause = std::chrono::milliseconds(random() % 100);
            const bool isSpared = kills >= KILLS || random() % 4 == 0; // or a slow machine would never come to the end
            std::optional<Clock::time_point> end;
            // Asked again and again while the client runs. The deadline is set once, when the
            // chosen request has come; if it never comes, the client lives on to its end.
            const auto isToDie = [&]
            {
                if (isSpared) return false;
                if (!end && aDevice.Server.Asked().size() >= last) end = Clock::now() + pause;
                return end && Clock::now() >= *end;
            };
            const Outcome outcome = aDevice.Run(isToDie);
            hasRun = outcome.Status != -1;
            const std::vector<std::string> names = aDevice.Server.Asked();
            kills += !hasRun;
            EXPECT_LE(outcome.Status, 0);
            for (size_t i = asked; i < names.size(); ++i) EXPECT_FALSE(whole.contains(names[i])) << names[i];
            // A kill may also fall between the printed line and the end, so a killed run may have
            // the right line or nothing, but no other.
            EXPECT_TRUE(outcome.Output == rightLine || (outcome.Output.empty() && !hasRun)) << outcome.Output;
            EXPECT_EQ(outcome.Errors, "");
        }
    };
    // A list leaves its elements where they are as it grows, and the threads hold references to
    // them. The players are declared after the devices, so the jthreads are joined before a device
    // is destroyed; that is also where the test waits for them.
    std::list<Device> devices;
    std::vector<std::jthread> players;
    for (unsigned seed = 1; seed <= 4; ++seed)
    {
        Device &device = devices.emplace_back(mFolder / "old", mFolder / "our updates", answer);
        device.Server.SetSpeed(500'000);
        players.emplace_back(play, std::ref(device), seed);
    }
}

namespace
{
/// By the files that mark the package's kind, with blanks between them.
class AnyClientUpdate : public ClientUpdate, public testing::WithParamInterface<const char *>
{
};
}

// One device lives through nearly all of this, step by step, so each play depends on the state
// that the former steps left behind.
TEST_P(AnyClientUpdate, OutlivesWhatPlayersGoThrough)
{
    bool hasPacks = false;
    const auto mark = [&](const char *aMarks)
    {
        for (const char *old : {"OBBCheck", "OBB800MCheck", "OBBSUBCheck", "AndroidAppBundle"})
            fs::remove(mFolder / "content" / old);
        std::istringstream marks(aMarks);
        for (std::string name; marks >> name; hasPacks |= name == "AndroidAppBundle" || name == "OBBSUBCheck")
            Write(name, "");
    };
    mark(GetParam());
    WriteGame();
    Write("Lua/Init.lua", ""); // the sample's asks for updates at every start
    // Makes and publishes "new" but leaves the device alone: ship brings the app from that same
    // folder, and Lead points the platform to the answer. So the store and the platform can be at
    // different versions.
    const auto publish = [&](const std::string &aEdition, const std::string &aVersion)
    {
        Edit(aEdition, aVersion);
        Pack("new");
        return Publish("new");
    };
    /// The store brings a new version of the app.
    const auto ship = [&]
    {
        fs::remove_all(mFolder / "device");
        fs::remove_all(mFolder / "packs/package");
        if (!hasPacks) return fs::copy(mFolder / "new", mFolder / "packs/package", fs::copy_options::recursive);
        const Outcome packed = RunProgram("assetpacks", {mFolder / "new", mFolder / "packs"});
        EXPECT_EQ(packed.Status, 0) << packed.Errors;
    };
    fs::create_directories(mFolder / "packs");
    const std::string first = publish("first", "1.0.0");
    ship();
    const Device device(mFolder / "packs/package", mFolder / "our updates", first);
    // Runs the client once and gives the number of files it asked the server for.
    const auto play = [&](const std::string &aStory, const std::string &aEdition, const std::string &aAppsEdition,
                          const std::string &aWarning = "")
    {
        using Clock = std::chrono::steady_clock;
        const size_t asked = device.Server.Asked().size();
        const auto end = Clock::now() + std::chrono::minutes(1); // a client that waits in vain would never leave
        const Outcome outcome = device.Run([=] { return Clock::now() >= end; });
        EXPECT_EQ(outcome.Output, Edition(aEdition, aAppsEdition)) << aStory;
        EXPECT_TRUE(aWarning.empty() ? outcome.Errors.empty() : outcome.Errors.find(aWarning) != std::string::npos)
            << aStory << outcome.Errors;
        return device.Server.Asked().size() - asked;
    };

    play("a new player", "first", "first");
    const std::string second = publish("second", "1.1.0");
    device.Lead(second);
    EXPECT_EQ(play("nobody asks for updates", "first", "first"), 0u);
    // With this file in place the client above kept its edition and asked for nothing; without it
    // the next run looks for updates.
    fs::remove(device.Data() / "res/.obbCheck");
    play("a script asks for them", "second", "first");
    EXPECT_EQ(play("all is there", "second", "first"), 0u);

    fs::remove(device.Data() / "preferences");
    EXPECT_LE(play("the preferences are lost", "second", "first"), 1u) << "nothing but the list is fetched again";
    // Files lying directly in res are left out, so the notes kept there, such as AssetList.txt,
    // survive the damage below.
    std::vector<std::string> files;
    for (const auto &file : fs::recursive_directory_iterator(device.Data() / "res"))
        if (file.is_regular_file() && file.path().parent_path() != device.Data() / "res") files.push_back(file.path());
    EXPECT_GE(files.size(), 4u);
    for (const std::string &file : files) fs::resize_file(file, 1);
    play("all files are cut", "second", "first");
    for (const std::string &file : files)
        if (file.find("edition") != file.npos && fs::remove(file)) play(file + " is lost", "second", "first");
    EXPECT_EQ(play("all is there again", "second", "first"), 0u);
    const auto damage = [&]
    {
        // The length stays the same, so just the contents can give the damage away.
        for (const std::string &file : files) Files::Write(file, std::string(fs::file_size(file), '~'));
    };
    damage();
    const auto sizes = [&]
    {
        uintmax_t all = 0;
        for (const std::string &file : files) all += fs::file_size(file);
        return all;
    };
    const uintmax_t whole = sizes();
    const auto end = std::chrono::steady_clock::now() + std::chrono::minutes(1);
    // Ends the client as soon as the sum of sizes changes, the first outward sign that it has
    // dealt with a damaged file, so the next run finds the repair barely begun.
    device.Run([&] { return sizes() != whole || std::chrono::steady_clock::now() >= end; });
    play("all files are damaged, and a start without scripts has noticed it", "second", "first");
    damage();
    fs::remove(device.Data() / "res/AssetList.txt");
    play("all files are damaged, and a script asks to mend them", "second", "first");
    device.Clear();
    play("another new player", "second", "first");

    ship();
    play("the store brings the same", "second", "second");
    for (const auto &file : fs::directory_iterator(device.Data() / "res/bundles")) fs::resize_file(file, 1);
    play("what the update left behind is cut", "second", "second");
    fs::remove(device.Data() / "preferences");
    device.Lead(publish("third", "2.0.0"));
    ship();
    play("the store has a new version", "third", "third");
    const std::string later = publish("later", "2.1.0"); // its files are as large
    device.Lead(later);
    fs::remove(device.Data() / "res/.obbCheck");
    play("an update for the new version", "later", "third");
    EXPECT_EQ(play("all is there once more", "later", "third"), 0u);

    const std::string isOlder = "is older than the package";
    device.Lead(second);
    fs::remove(device.Data() / "res/.obbCheck");
    play("the platform goes back to an update for an older app", "third", "third", isOlder);
    device.Lead(later);
    fs::remove(device.Data() / "res/.obbCheck");
    play("and forth", "later", "third");
    // Lead isn't called with the answer, so the platform still offers 2.1.0 while the store ships
    // 3.0.0.
    publish("later", "3.0.0"); // it has the update's files, which are damaged on the device
    ship();
    for (const auto &file : fs::recursive_directory_iterator(device.Data() / "res"))
        if (file.path().filename().string().starts_with("edition.")) fs::resize_file(file, 1);
    for (const auto &file : fs::directory_iterator(device.Data() / "res/bundles")) fs::resize_file(file, 1);
    play("the store is ahead of the platform", "later", "later", isOlder);
    EXPECT_EQ(play("the platform is still behind", "later", "later"), 0u);
    mark("OBBSUBCheck");
    publish("other", "4.0.0");
    ship();
    play("the app has become one with an asset pack, and without updates", "other", "other");

    std::multiset<std::string> names;
    // Takes a dot and 32 hex digits out of each path, so two versions of one file get the same
    // name and are counted twice.
    for (const auto &file : fs::recursive_directory_iterator(device.Data() / "res"))
        names.insert(std::regex_replace(file.path().string(), std::regex("[.][0-9a-f]{32}"), ""));
    for (const std::string &name : names)
        if (!name.ends_with("/meta/edition.txt")) // which comes with the app
            EXPECT_EQ(names.count(name), 1u) << name << " is there in an old version, too";

    // OwnPlace::At is called in this process, which first has to take the device's folder for its
    // own persistent one.
    Folders::Persistent = device.Data();
    for (const auto &file : fs::directory_iterator(device.Data()))
        EXPECT_TRUE(OwnPlace::At(file)) << file.path() << " could come from the network";
}
INSTANTIATE_TEST_SUITE_P(, AnyClientUpdate,
                         testing::Values("OBBCheck", "OBB800MCheck", "OBBCheck OBBSUBCheck",
                                         "OBBCheck AndroidAppBundle"));
