/*
 * Checks the update that brings an installed client from its package to a newer version on two
 * HTTP servers, mMain and mSpare. Ship installs a package, Publish offers a version, CheckObb
 * tells whether there is anything to do, and Finish runs the screen to its end. The platform's
 * answer leads to a list named after its own MD5; the files it names arrive as drafts, are checked
 * and moved into data/res. Read then sees a file as the game does, and Fetched names what the
 * servers were asked for. Before another update can be looked for, the file at
 * ASSET_LIST_FILE_CHECK_PATH usually has to be removed.
 */
#include "Updating.h"

#include "client/assets/AssetMgr.h"
#include "client/assets/ListChoice.h"
#include "client/config/QMConfig.h"
#include "client/core/Log.h"
#include "client/sdk/Downloader.h"
#include "client/sdk/Platform.h"
#include "client/update/ObbHandle.h"
#include "client/update/UpdateFiles.h"
#include "engine/coding/Digest.h"
#include "engine/core/Files.h"
#include "engine/core/Preferences.h"
#include "tests/support/Console.h"

#include <regex>

using namespace Engine;
using namespace Quillmark::Game;
using Quillmark::Config::QMConfig;
using Quillmark::Framework::Log;
using Quillmark::Framework::AssetManager::AssetMgr;
using Quillmark::Framework::AssetManager::ReadList;
namespace fs = std::filesystem;

namespace
{
// The installed version. The texts tell what the update should do: "old" is to be replaced, "same"
// must not be fetched.
const std::map<std::string, std::string> OLD{
    {"OBBCheck", ""},         {"Lua/Game/App.lua", "return 1"}, {"Port/gate.txt", "old"},     {"Port/wall.txt", "same"},
    {"Sea/buoy.txt", "same"}, {"misc/tide.txt", "old tide"},    {"audio/en/ahoy.ogg", "old"}, {"meta/a.txt", "old"}};
}

TEST_F(Updating, BringsTheClientToTheNewVersion)
{
    Ship(OLD);
    // Port and Sea are bundles, fetched as a whole: gate.txt changes, so Port's comes with the
    // unchanged wall.txt in it, while Sea's stays in the package.
    Publish({{"Lua/Game/App.lua", "return 1"},
             {"Port/gate.txt", "new"},
             {"Port/wall.txt", "same"},
             {"Sea/buoy.txt", "same"},
             {"misc/tide.txt", "new tide"},
             {"movie/tide.txt", "new tide"},
             {"movie/start.mp4", ""},
             {"sqlite/ships.db", "a new one"},
             {"audio/en/ahoy.ogg", "new"},
             {"meta/a.txt", "new"}});
    ASSERT_TRUE(ObbHandle::CheckObb());
    ASSERT_TRUE(Finish());
    // The names are sorted and have lost their hashes. meta/a.txt has changed too, but it isn't
    // among them.
    EXPECT_EQ(Fetched(), "assets_gameresources_port.ab en/ahoy.ogg ships.db start.mp4 tide.txt ");

    EXPECT_EQ(AssetMgr::Instance->HotfixVersion, "1.1.0");
    EXPECT_EQ(Read("Port/gate.txt") + Read("Port/wall.txt") + Read("Sea/buoy.txt"), "newsamesame");
    // start.mp4 is empty and adds nothing between the two texts, but it had to be fetched like the
    // others.
    EXPECT_EQ(Read("misc", "tide.txt") + Read("movie", "start.mp4") + Read("sqlite", "ships.db"), "new tidea new one");
    EXPECT_EQ(Read("movie", "tide.txt"), "new tide") << "the same file in two places is fetched once";
    EXPECT_EQ(Read("audio", "en/ahoy.ogg"), "new");
    EXPECT_TRUE(fs::exists(mFolder / "data/res/audio/en/ahoy.ogg")) << "the sound engine knows it by that name";
    // The package's version is remembered, not the update's 1.1.0: it tells for which package the
    // update was made.
    EXPECT_EQ(Preferences::GetText("Version_After_Hotfix"), "1.0.0");
    EXPECT_FALSE(SceneObject::Find("ObbLayer"));
    EXPECT_EQ(Log::OutputLevel.load(), QMConfig::StartConf->LogLevel) << "as at a start";
    EXPECT_FALSE(ObbHandle::CheckObb()) << "all is there";

    Publish({{"Lua/Game/App.lua", "return 1"},
             {"Port/gate.txt", "newer"},
             {"misc/tide.txt", "new tide"},
             {"audio/en/ahoy.ogg", "new"}},
            "1.2.0");
    // Sounds lie under their plain names, so a wrong one can't be told by its name. Its contents
    // have to be compared, and it is fetched a second time.
    Files::Write(mFolder / "data/res/audio/en/ahoy.ogg", "of an update that was cut off and withdrawn");
    fs::remove(AssetMgr::ASSET_LIST_FILE_CHECK_PATH); // as a script asks for it
    ASSERT_TRUE(ObbHandle::CheckObb());
    ASSERT_TRUE(Finish());
    EXPECT_EQ(Read("Port/gate.txt") + Read("misc", "tide.txt") + Read("audio", "en/ahoy.ogg"), "newernew tidenew");
    // The list covers both updates: Port's bundle and the sound were fetched twice, tide.txt once,
    // since its copy still fits.
    EXPECT_EQ(Fetched(), "assets_gameresources_port.ab assets_gameresources_port.ab en/ahoy.ogg en/ahoy.ogg ships.db "
                         "start.mp4 tide.txt ");
}

TEST_F(Updating, LeavesOutWhatIsOlderThanThePackage)
{
    Ship({{"OBBCheck", ""}, {"Sea/a.txt", "2"}, {"misc/tide.txt", "same"}, {"misc/reef.txt", "whole"}}, "2.0.0");
    const fs::path list = mFolder / "package/AssetList.txt";
    fs::resize_file(list, fs::file_size(list) - 1); // some tools leave the last line open
    Publish({{"Sea/a.txt", "1"}}, "1.9.0");
    const ExpectedLine line("the update 1.9.0 is older than the package 2.0.0");
    // A whole copy under its right name, of a file that the package has as well. It is superfluous
    // and must go.
    const fs::path tide = mFolder / "data/res/misc" / ("tide." + Digest::Of("MD5", "same") + ".txt");
    Files::Write(tide, "same");
    // The name promises the hash of "whole" but the text is another, so the package's own file has
    // to be read.
    Files::Write(mFolder / "data/res/misc" / ("reef." + Digest::Of("MD5", "whole") + ".txt"), "cut");
    ASSERT_TRUE(ObbHandle::CheckObb());
    ASSERT_TRUE(Finish());
    EXPECT_FALSE(fs::exists(tide)) << "the package has it";
    EXPECT_EQ(Read("misc", "reef.txt"), "whole") << "what is damaged is of use to nobody";
    EXPECT_EQ(Read("Sea/a.txt"), "2");
    EXPECT_EQ(Fetched(), "");
    EXPECT_FALSE(ObbHandle::CheckObb()) << "from now on it needs no network";

    // A version above the package's 2.0.0 is taken as usual, even though an older one was turned
    // down before.
    Publish({{"Sea/a.txt", "3"}}, "2.0.1");
    fs::remove(AssetMgr::ASSET_LIST_FILE_CHECK_PATH);
    ASSERT_TRUE(ObbHandle::CheckObb());
    ASSERT_TRUE(Finish());
    EXPECT_EQ(Read("Sea/a.txt"), "3");
}

TEST_F(Updating, GoesOnWithWhatIsThereAndWhole)
{
    Ship({{"OBBCheck", ""}, {"Sea/a.txt", "1"}});
    Content content{{"Sea/a.txt", "1"}};
    // Each name stands for the state in which the file is found on the device, and it is also the
    // file's right content.
    for (const char *name : {"fetched", "cut", "mixed", "altered", "astray", "installed", "missing"})
        content["misc/" + std::string(name) + ".txt"] = name;
    for (const char *name : {"fetched", "installed", "older"}) content["audio/en/" + std::string(name) + ".ogg"] = name;
    Publish(content);
    const auto leave = [&](const std::string &aPath, const std::string &aText)
    { Files::Write(mFolder / "data/res" / aPath, aText); };
    // A whole draft needs only to be checked and moved, without a request.
    leave(NameOf("fetched.txt") + "!.update_temp", "fetched");
    // Two of three bytes are there and right, so a single request for the rest is enough.
    leave(NameOf("cut.txt") + "!.update_temp", "cu");
    // Three of five bytes, all wrong: the rest is fetched, the hash of the whole doesn't fit, and
    // the file is fetched from the start. So mixed.txt is asked for twice.
    leave(NameOf("mixed.txt") + "!.update_temp", "CUT");
    // The draft has its full 7 bytes, so only the hash shows that it must be fetched again.
    leave(NameOf("altered.txt") + "!.update_temp", "aLTEREd");
    // Whole, but outside misc where it belongs; it is put in its place and not fetched.
    leave(NameOf("astray.txt"), "astray");
    leave("misc/" + NameOf("installed.txt"), "installed");
    leave("audio/" + NameOf("en/fetched.ogg") + "!.update_temp", "fetched");
    leave("audio/en/installed.ogg", "installed");
    // The same length as the right sound, so again only the contents tell them apart.
    leave("audio/en/older.ogg", "OLDER");
    leave("no longer wanted.txt!.update_temp", "x");

    const ExpectedLine altered("hash mismatch"), failures("check failed");
    ASSERT_TRUE(ObbHandle::CheckObb());
    ASSERT_TRUE(Finish());
    EXPECT_EQ(Fetched(), "altered.txt cut.txt en/older.ogg missing.txt mixed.txt mixed.txt ");
    for (const auto &[file, text] : content)
    {
        // The part before the first slash is the kind, the rest the name: audio/en/older.ogg is
        // read as en/older.ogg of audio. What lies in a bundle is read by its whole path and is
        // skipped here.
        const size_t slash = file.find('/');
        if (file == "Sea/a.txt") continue;
        EXPECT_EQ(Read(file.substr(0, slash), file.substr(slash + 1)), text);
    }
}

TEST_F(Updating, GoesOnAsLongAsSomethingComes)
{
    Ship({{"OBBCheck", ""}, {"Sea/a.txt", "1"}});
    const std::string chart(100, 'x');
    Publish({{"Sea/a.txt", "1"}, {"misc/chart.txt", chart}});
    // The servers answer from threads of their own and share this counter, so it is atomic.
    std::atomic<size_t> breaks = 0;
    mMain.Instead = mSpare.Instead = [&](const std::string &aName) -> std::optional<std::string>
    {
        if (!aName.starts_with("chart.") || breaks == 9) return std::nullopt;
        // Every answer promises 100 bytes and breaks off early, after 10, then 20, up to 90. Each
        // starts at the first byte again, so it brings just 10 bytes that the client doesn't have
        // yet. Nine failures in a row must not count as giving up, because each got further.
        return "HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\n" + chart.substr(0, ++breaks * 10);
    };
    const ExpectedLine failures("[Fatal]");
    ASSERT_TRUE(ObbHandle::CheckObb());
    ASSERT_TRUE(Finish()) << "the player has nothing to confirm";
    EXPECT_EQ(Read("misc", "chart.txt"), chart);
    // What Instead answers isn't counted. The servers themselves gave the list, and of the chart
    // only the last 10 bytes, which shows that the 90 before were kept.
    EXPECT_EQ(mMain.Given() + mSpare.Given(), Files::ReadText(mFolder / "main/files" / mList).size() + 10);
}

TEST_F(Updating, AsksTheOtherServerForWhatIsWrongAtTheFirst)
{
    Ship({{"OBBCheck", ""}, {"Sea/a.txt", "1"}});
    // Each file is named after the way in which the first server fails it, and the name is also
    // its content. Line is what the log has to say: "short" has 5 bytes but 1 comes, "long" has 4
    // but 8 come, and "other" has the right length and fails by its hash.
    const struct
    {
        std::string File, Answer, Line;
    } faults[] = {
        {"cut", "HTTP/1.1 200 OK\r\nContent-Length: 3\r\n\r\ncu", "remaining"},
        {"short", HttpServer::Answer("s"), "1 bytes in place of 5"},
        {"long", HttpServer::Answer("too long"), "8 bytes in place of 4"},
        {"other", HttpServer::Answer("OTHER"), "hash mismatch"},
        {"none", HttpServer::Answer("no", "404 Not Found"), "404"},
        {"moved", HttpServer::Answer("", "302 Found", "Location: /login\r\n"), "404"},
    };
    Content content;
    for (const auto &fault : faults) content["misc/" + fault.File + ".txt"] = fault.File;
    Publish(content);
    // Only the first server is at fault; the second gives the files as published.
    mMain.Instead = [&](const std::string &aName) -> std::optional<std::string>
    {
        // The dot ends the name before its hash, so one fault can't take another's file.
        for (const auto &[file, answer, line] : faults)
            if (aName.starts_with(file + ".")) return answer;
        return std::nullopt;
    };

    const ExpectedLine failures("[Fatal]");
    ASSERT_TRUE(ObbHandle::CheckObb());
    ASSERT_TRUE(Finish());
    for (const auto &[file, answer, line] : faults)
    {
        EXPECT_EQ(Read("misc", file + ".txt"), file);
        // A dot in the expression doesn't match a line's end, so the mark, the file's name and the
        // reason must stand in one and the same line.
        EXPECT_TRUE(std::regex_search(mLines, std::regex("\\[Fatal\\].*" + NameOf(file + ".txt") + ".*" + line)))
            << file;
    }
    EXPECT_NE(mLines.find("download failed, retryNum:0, cdnUrl:" + mMain.Address()), mLines.npos);
    EXPECT_NE(mLines.find("check failed:" + mSpare.Address()), mLines.npos);
}

TEST_F(Updating, TurnsFromAServerThatGivesNextToNothing)
{
    Ship({{"OBBCheck", ""}, {"Sea/a.txt", "1"}});
    const std::string chart(10'000, 'x');
    Publish({{"Sea/a.txt", "1"}, {"misc/chart.txt", chart}, {"misc/silent.txt", "silent"}});
    mMain.Instead = [&](const std::string &aName) -> std::optional<std::string>
    {
        // The list still comes at full speed. Only when the first file is asked for does the
        // server begin to crawl.
        if (aName != mList) mMain.SetSpeed(30);
        // An empty answer is no refusal: the request is taken and nothing ever comes, which is
        // another case than no connection.
        return aName.starts_with("silent.") ? std::optional("") : std::nullopt;
    };
    const ExpectedLine failures("[Fatal]");
    ASSERT_TRUE(ObbHandle::CheckObb());
    ASSERT_TRUE(Finish());
    EXPECT_EQ(Read("misc", "chart.txt") + Read("misc", "silent.txt"), chart + "silent");
    EXPECT_NE(mLines.find("given up"), mLines.npos);
    // Six bytes are the text "silent". If the second server had sent the chart from its start, it
    // would have given at least this much.
    EXPECT_LT(mSpare.Given(), chart.size() + 6) << "what the first one gave stays";
}

TEST_F(Updating, RefusesListsThatCantBeTrusted)
{
    Ship({{"OBBCheck", ""}, {"Sea/a.txt", "1"}});
    Publish({{"Sea/a.txt", "2"}});
    // The true list with a megabyte appended: its first line is still a valid version, so only the
    // hash in the list's name gives it away.
    std::string altered = Files::ReadText(mFolder / "main/files" / mList);
    altered += std::string(1 << 20, '+');
    // The fourth answer only claims its size. It must be turned down at the header, since the
    // limit of 67108864 bytes is 64 MB.
    const std::pair<std::string, const char *> faults[] = {
        {HttpServer::Answer("<html>Please log in</html>"), "Version Is Nil"},
        {HttpServer::Answer(altered), "hash mismatch"},
        {HttpServer::Answer(std::string(1 << 20, '1')), "Version Is Nil"},
        {"HTTP/1.1 200 OK\r\nContent-Length: 99999999999\r\n\r\n", "more than 67108864 bytes"},
        {HttpServer::Answer("", "500 Too Busy"), "500 Too Busy"},
    };
    std::atomic<size_t> next = 0;
    // Both servers take their answers from one row, so every request for the list, wherever it
    // goes, meets the next fault. After the fifth the real list is served.
    mMain.Instead = mSpare.Instead = [&](const std::string &aName) -> std::optional<std::string>
    { return next < std::size(faults) && aName == mList ? std::optional(faults[next++].first) : std::nullopt; };

    const ExpectedLine failures("getAssetlist failed"), version("invalid version");
    ASSERT_TRUE(ObbHandle::CheckObb());
    ASSERT_TRUE(Finish());
    // The search for a reason starts at the first report of a failed list, so that earlier lines
    // can't satisfy it.
    for (const auto &[answer, fault] : faults)
        EXPECT_NE(mLines.find(fault, mLines.find("getAssetlist failed")), mLines.npos) << fault;
    EXPECT_EQ(Read("Sea/a.txt"), "2");
    // One request for each wrong list, one for the right one and one for the bundle.
    EXPECT_EQ(mMain.Asked().size() + mSpare.Asked().size(), std::size(faults) + 2);
    // Two of the answers are longer than a megabyte, so the log can have taken in only their
    // beginnings.
    EXPECT_LT(mLines.size(), 100'000u) << "what is wrong isn't worth its length in the log";
}

TEST_F(Updating, PutsInForceWhateverListItTakes)
{
    Ship({{"OBBCheck", ""}, {"Sea/a.txt", "1"}});
    Publish({{"Sea/a.txt", "2"}});
    std::string list = Files::ReadText(mFolder / "main/files" / mList);
    // Without its last line break the list has another hash and so another name, under which both
    // servers offer it.
    list.pop_back();
    const std::string name = "AssetList." + Digest::Of("MD5", list);
    for (const char *site : {"main/files", "spare/files"}) Files::Write(mFolder / site / name, list);
    Answer(LeadTo(name));
    ASSERT_TRUE(ObbHandle::CheckObb());
    ASSERT_TRUE(Finish());
    EXPECT_EQ(Read("Sea/a.txt"), "2");
    // The list was stored in such a way that the next start knows it as the one in force and asks
    // for nothing.
    EXPECT_FALSE(ObbHandle::CheckObb());
}

TEST_F(Updating, WritesNowhereElse)
{
    const std::string hash(32, 'a');
    // Gives the first path that would leave its folder, or an empty text if there is none.
    const auto strayOf = [](const std::string &aFiles)
    {
        UpdateFiles::AssetList list;
        EXPECT_TRUE(list.Init("1.1.0\n;Bundle\n" + aFiles) && list.Load());
        return UpdateFiles::FindStray(list);
    };
    // From data/res/misc two steps up lead to data, where the preferences lie. The second path
    // begins at the root. The third looks harmless until the hash between its first dots is taken
    // out, which leaves "../preferences".
    const std::string outside = "../../preferences." + hash + ".txt", top = "/preferences." + hash + ".txt",
                      sound = ".." + hash + "./preferences." + hash + ".ogg"; // once its name has lost the hash
    EXPECT_EQ(strayOf("+" + top + " 3\n"), top);
    EXPECT_EQ(strayOf(";misc\n" + outside + " 3\n"), outside);
    EXPECT_EQ(strayOf(";audio\n" + sound + " 3\n"), sound);
    // Two dots inside a name lead nowhere and are allowed.
    EXPECT_EQ(strayOf(";audio\nen/a..b." + hash + ".ogg 3\n"), "");

    Ship({{"OBBCheck", ""}, {"Sea/a.txt", "1"}});
    const std::string list = "1.1.0\n;Bundle\n;misc\n" + outside + " 3\n",
                      name = "AssetList." + Digest::Of("MD5", list);
    // The name fits the list's hash, so the hash can't be what stops it.
    for (const char *site : {"main/files", "spare/files"}) Files::Write(mFolder / site / name, list);
    Answer(LeadTo(name));
    const ExpectedLine failures("would leave its folder");
    ASSERT_TRUE(ObbHandle::CheckObb());
    EXPECT_TRUE(Confirm("text 2"));
}

TEST_F(Updating, AsksThePlayer)
{
    Ship({{"OBBCheck", ""}, {"Sea/a.txt", "1"}});
    // 20,000,000 bytes are a little over 19 MB of 1,048,576 bytes each, hence the 19M that the
    // player is shown.
    Content content{{"Sea/a.txt", "2"}, {"movie/a.mp4", std::string(20'000'000, 'x')}};
    for (int i = 0; i < 150; ++i) content["misc/" + std::to_string(i) + ".txt"] = std::to_string(i);
    Publish(content);
    // The right answer is kept, because the platform first has to give a wrong one.
    const std::string version = LeadTo(mList);
    std::atomic<bool> isDown = true;
    mMain.Instead = mSpare.Instead = [&](const std::string &) -> std::optional<std::string>
    { return isDown ? std::optional(HttpServer::Answer("", "503 Closed")) : std::nullopt; };

    const ExpectedLine failures("503 Closed");
    Answer(R"({ "errornu": "-1" })");
    ASSERT_TRUE(ObbHandle::CheckObb());
    ASSERT_TRUE(Confirm("text 1")) << "there is no version";
    // The version is now known, and the network is one that the player pays for, which matters
    // only once there is a list.
    Answer(version, "4g");
    Platform::initSDK("", Platform::callBack()); // the platform comes to its senses
    ASSERT_TRUE(Confirm("text 2")) << "there is no list";
    // The list was tried three times at each of the two servers before the player was asked.
    EXPECT_EQ(mMain.Asked().size(), 3u);
    EXPECT_EQ(mSpare.Asked().size(), 3u);
    isDown = false;
    ASSERT_TRUE(Confirm("text 3 19M")) << "the player pays for the network";
    // The servers fail again after the list has arrived, so now it is the files that can't be had.
    isDown = true;
    {
        const ExpectedLine passes("download failed");
        ASSERT_TRUE(Confirm("text 11")) << "there are no files";
    }
    const std::regex line("\\[Fatal\\]to retry");
    // 152 files are lacking: 150 small ones, the film and the bundle. The log names no more than a
    // hundred of them at a time.
    EXPECT_EQ(std::distance(std::sregex_iterator(mLines.begin(), mLines.end(), line), {}), 6 * 100)
        << "a game has thousands of files";
    EXPECT_TRUE(Text("Text").starts_with("text 40.00M/s (1K/19M 0%)")) << Text("Text");
    isDown = false;
    // A folder in the place of the preferences' file makes saving them fail, although all files of
    // the update have come.
    fs::remove(mFolder / "data/preferences");
    fs::create_directory(mFolder / "data/preferences");
    {
        const ExpectedLine preferences("preferences are not saved"), end("the update's end");
        ASSERT_TRUE(Confirm("text 11")) << "it can't be remembered for which package the update is";
    }
    // The update doesn't count as complete, so the next try takes it up again.
    EXPECT_FALSE(fs::exists(AssetMgr::ASSET_LIST_FILE_CHECK_PATH));
    fs::remove(mFolder / "data/preferences");
    ASSERT_TRUE(Finish());
    EXPECT_EQ(Read("Sea/a.txt"), "2");
}

TEST_F(Updating, TellsWhyThePlatformHasNotStarted)
{
    Ship({{"OBBCheck", ""}, {"Sea/a.txt", "1"}});
    Publish({{"Sea/a.txt", "2"}});
    // The client must show this text word for word: it asks the player to check the network and
    // try again.
    const std::string good = Files::ReadText(mFolder / "sdk.json"),
                      fault = "尊敬的指挥官，网络检测失败，请检查网络环境后重试";
    for (const bool comesByItself : {false, true})
    {
        const ExpectedLine line("the platform has not started: " + fault);
        // The pattern depends on the spaces in the settings as they were written. If they changed,
        // nothing would be replaced and the platform would start at once.
        Files::Write(mFolder / "sdk.json", std::regex_replace(good, std::regex("\"errornu\": 0 "), "\"errornu\": -1 "));
        ASSERT_TRUE(ObbHandle::CheckObb());
        ASSERT_TRUE(Confirm(fault));
        // The tip is held directly, since the same text comes twice and only its being shown again
        // proves that the retry has run and failed.
        const Ref<SceneObject> tip = SceneObject::Find("ObbLayer")->Get<ObbLayer>()->mTipContent;
        ASSERT_TRUE(RunUntil([&] { return tip->Active(); })) << "it was tried again, in vain";
        Files::Write(mFolder / "sdk.json", good);
        // One round has the platform start without the player, who must not be left with a message
        // to confirm; in the other the player tries again.
        if (comesByItself) Platform::initSDK("", Platform::callBack());
        else ASSERT_TRUE(Confirm(fault));
        ASSERT_TRUE(Finish());
        EXPECT_EQ(Read("Sea/a.txt"), "2");
        // The second round needs an update to look for, or CheckObb would return false.
        fs::remove(AssetMgr::ASSET_LIST_FILE_CHECK_PATH);
        Run(); // until its screen has gone
    }
}

TEST_F(Updating, SendsThePlayerForANewerAppAboveAll)
{
    Ship({{"OBBCheck", ""}, {"Sea/a.txt", "1"}});
    // The answer carries an error and a demand for a new app at once. Confirming the error would
    // lead nowhere, so the demand has to be what is shown.
    Answer(R"({ "errornu": "-1", "base": { "is_force": 1, "package": { "packageUrl": "" } } })");
    ASSERT_TRUE(ObbHandle::CheckObb());
    EXPECT_TRUE(RunUntil([] { return Text("Tip") == "text 9"; }));
}

TEST_F(Updating, LeavesNoFormerVersionBehind)
{
    static std::atomic<bool> isCutOff; // for the servers' threads may be the last to ask
    // A static keeps its value if the test is run again in the same process.
    isCutOff = false;
    // Captures nothing, so it stays valid even when a server's thread calls it after the test's
    // locals are gone.
    mMain.Instead = mSpare.Instead = [](const std::string &aName)
    { return isCutOff && aName.starts_with("ships.") ? std::optional("") : std::nullopt; };
    const Content first{{"OBBCheck", ""}, {"Sea/a.txt", "1"}, {"audio/ahoy.ogg", "1"}};
    Ship(first);
    const fs::path res = mFolder / "data/res";
    // One whole update to the given content, also back to a lower version. A failed ASSERT leaves
    // only this lambda.
    const auto update = [&](const Content &aContent, const std::string &aVersion)
    {
        Publish(aContent, aVersion);
        fs::remove(AssetMgr::ASSET_LIST_FILE_CHECK_PATH);
        ASSERT_TRUE(ObbHandle::CheckObb());
        ASSERT_TRUE(Finish());
    };
    const auto contentOf = [](const std::string &aText)
    {
        // One file of each kind in an edition. Some keep their name and change their text, others
        // are named after the edition and vanish with the next; one has a tab in its name, which
        // the record of brought files has to survive.
        return Content{{"Sea/a.txt", aText},      {"misc/en/tide.txt", aText}, {"movie/tide.txt", aText},
                       {"movie/a\tb.txt", aText}, {"movie/" + aText, aText},   {"sqlite/ships.db", aText},
                       {"audio/ahoy.ogg", aText}, {"audio/" + aText, aText}};
    };
    /// Below those folders, without their hashes.
    const auto files = [&]
    {
        // A multiset keeps duplicates, so a former version beside the present one shows up as the
        // same name twice.
        std::multiset<std::string> names;
        for (const auto &file : fs::recursive_directory_iterator(res))
            if (const std::string name = file.path().lexically_relative(res);
                file.is_regular_file() && file.path().parent_path() != res)
                names.insert(std::regex_replace(name, std::regex("[.][0-9a-f]{32}"), ""));
        return names;
    };
    const auto filesOf = [](const std::string &aText)
    {
        // Just one of each: anything left of another edition would make the comparison fail.
        return std::multiset<std::string>{"audio/" + aText,   "audio/ahoy.ogg", "bundles/assets_gameresources_sea.ab",
                                          "misc/en/tide.txt", "movie/" + aText, "movie/a\tb.txt",
                                          "movie/tide.txt",   "sqlite/ships.db"};
    };

    for (const std::string edition : {"2.a", "3.a"})
    {
        // "2.a" gives the version 1.2.0, and "3.a" gives 1.3.0.
        update(contentOf(edition), "1." + edition.substr(0, 1) + ".0");
        EXPECT_EQ(files(), filesOf(edition));
    }
    // The record's time of writing is taken before an update that brings nothing new.
    const auto recorded = fs::last_write_time(res / ".update_files");
    update(contentOf("3.a"), "1.3.0");
    EXPECT_EQ(fs::last_write_time(res / ".update_files"), recorded) << "many games look for updates at each start";
    update(first, "1.0.0");
    EXPECT_EQ(files(), std::multiset<std::string>()) << "the package has it all";
    EXPECT_EQ(Read("Sea/a.txt") + Read("audio", "ahoy.ogg"), "11");

    // What scripts have written stays, whatever its name.
    update(contentOf("4.a"), "1.4.0");
    const std::string hash = Digest::Of("MD5", "own");
    // Each of these resembles something that an update brings: a sound under a brought name, a
    // film with a hash, a text beside one of the list's, a bundle. None has been recorded with
    // this content, so all must outlive the next update.
    const std::set<std::string> own{"audio/4.a", "movie/own." + hash + ".mp4", "misc/tide.backup.txt",
                                    "bundles/own.ab"};
    for (const std::string &file : own) Files::Write(res / file, "own");
    bool isHotfix = false;
    // The database as the update brought it, under its hashed name. Once a script has changed it,
    // it is the player's, and it stays beside the next edition's.
    const std::string ships = AssetMgr::Instance->GetDBPath("ships.db", isHotfix);
    Files::Write(ships, "changed");
    // ships.db is now expected twice, the changed one and the one of 5.a.
    std::multiset<std::string> left = filesOf("5.a");
    left.insert({"audio/4.a", "movie/own.mp4", "misc/tide.backup.txt", "bundles/own.ab", "sqlite/ships.db"});
    update(contentOf("5.a"), "1.5.0");
    EXPECT_EQ(files(), left);
    EXPECT_EQ(Files::ReadText(ships), "changed");

    // So it does where older clients have kept no record of what they brought.
    fs::remove(res / ".update_files");
    // These two have names from the list in force but other hashes. So even without a record they
    // are known as leftovers, and they are missing from what is expected below.
    Files::Write(res / ("misc/en/tide." + Digest::Of("MD5", "old") + ".txt"), "old");
    Files::Write(res / "bundles/assets_gameresources_sea.00000000000000000000000000000000.ab", "old");
    // A bundle that was added to the list in force after the update. Its list is merged in and
    // written back, and Begin reads it; the next update must not take the bundle for its own and
    // remove it.
    const std::string song = "song." + Digest::Of("MD5", "song") + ".ab";
    UpdateFiles::AssetList songs;
    ASSERT_TRUE(songs.Init("1.0.0\n;Bundle\n+" + song + " 4\nAssets/song.txt\n") && songs.Load());
    const auto merged = ReadList(AssetMgr::ASSET_LIST_HOTFIX_PATH);
    ASSERT_TRUE(merged->MergeAssetList(songs));
    Files::Write(AssetMgr::ASSET_LIST_HOTFIX_PATH, merged->Serialize());
    Files::Write(res / "bundles" / song, "song");
    Begin();
    EXPECT_TRUE(AssetMgr::Instance->AssetExist("Assets/song.txt"));
    left = filesOf("6.a");
    left.insert({"audio/4.a", "movie/own.mp4", "misc/tide.backup.txt", "bundles/own.ab", "sqlite/ships.db"});
    left.insert({"bundles/song.ab", "audio/5.a", "movie/5.a"}); // the list in force doesn't tell them apart
    update(contentOf("6.a"), "1.6.0");
    EXPECT_EQ(files(), left);

    // One that is cut off, and taken back.
    Publish(contentOf("7.a"), "1.7.0");
    fs::remove(AssetMgr::ASSET_LIST_FILE_CHECK_PATH);
    // ships.db never arrives from now on, so the update can't finish while its other files come in
    // as drafts.
    isCutOff = true;
    ASSERT_TRUE(ObbHandle::CheckObb());
    const auto drafts = [&]
    {
        const auto isDraft = [](const fs::path &aFile)
        { return aFile.native().ends_with(UpdateFiles::UPDATE_TEMP_SUFFIX); };
        return std::count_if(fs::recursive_directory_iterator(res), {}, isDraft);
    };
    // More than four drafts prove that the update is well under way when its screen is destroyed,
    // as if the app were closed.
    ASSERT_TRUE(RunUntil([&] { return drafts() > 4; }));
    DestroyNow(SceneObject::Find("ObbLayer"));
    isCutOff = false;
    Begin();
    // The servers go back to the edition in force. Nothing of 7.a may remain, neither drafts nor
    // files already moved into place.
    update(contentOf("6.a"), "1.6.0");
    EXPECT_EQ(files(), left);
    EXPECT_EQ(drafts(), 0);

    // A new app has all that the update brought.
    Content app = contentOf("6.a");
    app["OBBCheck"] = "";
    Ship(app, "1.6.0");
    EXPECT_FALSE(ObbHandle::CheckObb());
    // Erasing by iterator takes out a single entry. Erasing by name would drop both ships.db,
    // though the script's own must stay.
    for (const std::string &file : filesOf("6.a")) left.erase(left.find(file));
    EXPECT_EQ(files(), left);
    EXPECT_EQ(Read("Sea/a.txt") + Read("misc", "en/tide.txt") + Read("audio", "ahoy.ogg") + Read("movie", "6.a"),
              "6.a6.a6.a6.a");
}

TEST_F(Updating, LooksAgainOnceItWasCutOff)
{
    Ship({{"OBBCheck", ""}, {"Sea/a.txt", "1"}});
    Publish({{"Sea/a.txt", "1"}, {"audio/ahoy.ogg", "old"}});
    ASSERT_TRUE(ObbHandle::CheckObb());
    ASSERT_TRUE(Finish());
    EXPECT_FALSE(ObbHandle::CheckObb());

    // The sound has no hash in its name, so old and new share this one path. That is the danger
    // here: a half-done update can replace what the list in force still counts on.
    const fs::path sound = mFolder / "data/res/audio/ahoy.ogg";
    fs::remove(sound); // nobody asks for an update, but this does
    Begin();
    Publish({{"Sea/a.txt", "1"}, {"audio/ahoy.ogg", "new"}, {"misc/tide.txt", "tide"}}, "1.2.0");
    // The new sound is already there as a whole draft, so it can be moved into place without
    // waiting for a server.
    Files::Write(mFolder / "data/res/audio" / ("ahoy." + Digest::Of("MD5", "new") + ".ogg!.update_temp"), "new");
    // tide.txt is held back, which keeps the update from ending after the sound has been replaced.
    mMain.Instead = [](const std::string &aName)
    { return aName.starts_with("tide.") ? std::optional("") : std::nullopt; };
    ASSERT_TRUE(ObbHandle::CheckObb());
    ASSERT_TRUE(RunUntil([&] { return fs::exists(sound) && Files::ReadText(sound) == "new"; }));
    // Cut off between the two: the sound is the new version's and the list in force the old one's.
    DestroyNow(SceneObject::Find("ObbLayer"));
    Begin();
    EXPECT_TRUE(ObbHandle::CheckObb()) << "or the old version would have the new one's sound for good";
}

TEST_F(Updating, MakesRoomAndAsksForWhatIsLacking)
{
    Ship({{"OBBCheck", ""}, {"Sea/a.txt", "1"}});
    Publish({{"Sea/a.txt", "1"}, {"misc/tide.txt", "in force"}});
    ASSERT_TRUE(ObbHandle::CheckObb());
    ASSERT_TRUE(Finish());
    fs::remove(AssetMgr::ASSET_LIST_FILE_CHECK_PATH);

    // An update that was cut off, and one that no disk has room for.
    const fs::path res = mFolder / "data/res";
    // The digest of "old" makes this a file that was brought whole; the 32 letters only have to
    // look like a hash.
    const std::string old = "misc/tide." + Digest::Of("MD5", "old") + ".txt", hash(32, 'a');
    Files::Write(res / old, "old");
    Files::Write(res / ".update_files", old + "\n");
    // Dropping the first five characters, "misc/", gives the draft's name, since drafts of that
    // kind lie directly in data/res.
    Files::Write(res / (old.substr(5) + "!.update_temp"), "ol");
    std::string list = "1.2.0\n;Bundle\n;misc\n";
    // 20,000 files of 2,000,000,000 bytes make 40,000,000,000,000 bytes.
    for (int i = 0; i < 20'000; ++i) list += std::to_string(i) + "." + hash + ".bin 2000000000\n";
    // A draft of the list's first file. It belongs to the wanted update, so it must survive when
    // room is made.
    const std::string begun = "0." + hash + ".bin!.update_temp", name = "AssetList." + Digest::Of("MD5", list);
    Files::Write(res / begun, "wanted");
    for (const char *site : {"main/files", "spare/files"}) Files::Write(mFolder / site / name, list);
    Answer(LeadTo(name));

    // A film that a script has given up.
    const fs::path film = mFolder / "data/Cache/film.mp4", draft = film.string() + ".download";
    const std::string uri = "files/film." + hash + ".mp4";
    Files::Write(mFolder / "main" / uri, std::string(1'000'000, 'x'));
    // The speed is limited so that the download can be caught half-way.
    mMain.SetSpeed(1'000'000);
    Downloader downloader;
    downloader.add_cdn_prefix(mMain.Address(), 1, 1);
    downloader.start();
    downloader.exec_request(uri, film.string(), (mFolder / "data/film.mp4").string(), {}, "", 0);
    ASSERT_TRUE(RunUntil([&] { return downloader.get_progress(uri) > 0.2; }));
    // Stopping the downloader leaves its draft behind, which is then of use to nobody.
    downloader.Dispose();
    ASSERT_TRUE(fs::exists(draft));

    ASSERT_TRUE(ObbHandle::CheckObb());
    // In units of 1,048,576 bytes the total is about 38,146,972, which begins with the expected
    // 38.
    ASSERT_TRUE(RunUntil([] { return Text("Tip").starts_with("text 12 38"); })) << Text("Tip"); // of 40 TB
    EXPECT_FALSE(fs::exists(draft));
    EXPECT_FALSE(fs::exists(res / old));
    EXPECT_FALSE(fs::exists(res / (old.substr(5) + "!.update_temp")));
    EXPECT_TRUE(fs::exists(res / begun));
    EXPECT_EQ(Read("misc", "tide.txt"), "in force");
    // The film and the first update's file are the only ones: the room is checked before any file
    // of the new list is asked for.
    EXPECT_EQ(Fetched(), "film.mp4 tide.txt ") << "nothing is fetched in vain";
}

TEST_F(Updating, ComesAgainWithEveryPackageThatWantsIt)
{
    // The first update is the other kind's: this one goes on from there.
    Content content{{"OBBCheck", ""}, {"OBB800MCheck", ""}, {"Sea/a.txt", "1"}, {"audio/a.ogg", "1"}};
    Ship(content);
    Publish({{"Sea/a.txt", "2"}, {"audio/a.ogg", "2"}});
    ASSERT_TRUE(ObbHandle::CheckObb());
    ASSERT_TRUE(Finish());
    EXPECT_EQ(Read("Sea/a.txt") + Read("audio", "a.ogg"), "22");
    // The package's list is kept beside the update, so that a later start can tell whether the
    // package is still the same.
    EXPECT_EQ(Files::ReadText(mFolder / "data/res/LastAssetList.txt"),
              Files::ReadText(mFolder / "package/AssetList.txt"));
    // With the same package in place there is nothing more to do.
    EXPECT_FALSE(ObbHandle::CheckObb());

    // The new package overtakes the first update: its files say 3, while data/res still has 2 from
    // the old one.
    content["Sea/a.txt"] = content["audio/a.ogg"] = "3";
    Ship(content, "2.0.0");
    // The bundle is newer still, but the sound equals the package's, so the old copy in data/res
    // must not hide it.
    Publish({{"Sea/a.txt", "4"}, {"audio/a.ogg", "3"}}, "2.1.0");
    ASSERT_TRUE(ObbHandle::CheckObb());
    ASSERT_TRUE(Finish());
    EXPECT_EQ(Read("Sea/a.txt") + Read("audio", "a.ogg"), "43") << "the package's own sound is newer than the update's";
    EXPECT_FALSE(ObbHandle::CheckObb());
}
