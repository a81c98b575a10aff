/*
 * Takes packages whose larger part has moved into a store's asset pack and checks how the app gets
 * at it. Ship builds the package, splits it, and restarts the app over what is left. An empty mark
 * file in the package chooses the way: with OBBSUBCheck the archive is read in place and CheckObb
 * returns false, with AndroidAppBundle CheckObb returns true and a screen fetches the archive,
 * copies it to data/res and then starts the app. The store's behaviour comes from sdk.json, which
 * Set rewrites. The last test joins the packs with an update from the servers.
 */
#include "Updating.h"

#include "client/assets/AssetMgr.h"
#include "client/assets/manager/BundleFileStream.h"
#include "client/config/QMConfig.h"
#include "client/core/IApp.h"
#include "client/files/FileUtils.h"
#include "client/sdk/SdkEntry.h"
#include "client/update/AndroidAppBundleHandle.h"
#include "client/update/AndroidAppBundleHandleSub.h"
#include "client/update/AssetPack.h"
#include "client/update/ObbHandle.h"
#include "engine/assets/Resources.h"
#include "engine/assets/TextAsset.h"
#include "engine/core/Files.h"
#include "engine/core/Json.h"
#include "engine/scene/Scene.h"
#include "tests/support/Console.h"
#include "tests/support/Zip.h"
#include "tools/pack/AssetPacks.h"

#include <algorithm>
#include <nlohmann/json.hpp>
#include <regex>
#include <set>

using namespace Engine;
using namespace Quillmark::Game;
using Quillmark::AssetManager::BundleFileStream;
using Quillmark::Config::QMConfig;
using Quillmark::Framework::FileUtils;
using Quillmark::Framework::AssetManager::AssetMgr;
namespace fs = std::filesystem;

namespace
{
/// Only what is needed: how the game's own looks is for others to see.
const char *SCREEN = R"({ "rect": {}, "components": [{ "type": "Engine.Canvas" }, {
        "type": "Quillmark.Game.AndroidAppBundleHandle", "mSlider": "@Progress", "mText": "@Text",
        "mText_Percent": "@Percent", "mButton": "@Retry" }],
    "children": [{ "name": "Progress", "rect": {}, "components": [{ "type": "Engine.Slider" }] },
        { "name": "Text", "rect": {}, "components": [{ "type": "Engine.Label" }] },
        { "name": "Percent", "rect": {}, "components": [{ "type": "Engine.Label" }] },
        { "name": "Retry", "active": false, "rect": {}, "components": [{ "type": "Engine.Button" }] }] })";

// Makes an array of objects with an id and a value, the same for the debug and the release file.
// The PADHintInfo texts are what the screen shows, and the tests tell its states apart by them:
// "allowed?" asks for leave, "failed" offers another try, "fetching" goes with the progress.
std::string Config()
{
    Json entries = Json::array();
    for (const auto &[id, value] :
         std::initializer_list<std::pair<const char *, const char *>>{{"TargetFramerate", "60"},
                                                                      {"EnableConsole", "0"},
                                                                      {"LogLevel", "Debug"},
                                                                      {"WriteInterval", "1"},
                                                                      {"OutputToConsole", "1"},
                                                                      {"OutputLevel", "Debug"},
                                                                      {"NativeLogLevel", "Debug"},
                                                                      {"UploadLevel", "Fatal"},
                                                                      {"UploadInterval", "1"},
                                                                      {"LogServerUrl", ""},
                                                                      {"VersionType", ""},
                                                                      {"CleanInterval", "1"},
                                                                      {"HostEnvLogLevel", "Log"},
                                                                      {"PADHintInfo1", "allowed?"},
                                                                      {"PADHintInfo2", "failed"},
                                                                      {"PADHintInfo3", "fetching"},
                                                                      {"PADHintInfo4", "sounds"},
                                                                      {"PADHintInfo5", "meta"}})
        entries.push_back({{"id", id}, {"value", value}});
    return entries.dump();
}

/// A player's device, and a store with the asset packs of a package.
class AssetPacks : public Shop, Quillmark::IApp
{
protected:
    // AssetPackPath is static and would carry one test's mounted archive into the next, so it is
    // emptied before anything starts. The variable VESPER_SDK names the settings file that Set
    // writes.
    AssetPacks()
    {
        Console::Shown = ELine::WARNING;
        setenv("VESPER_SDK", (mFolder / "sdk.json").c_str(), 1);
        AndroidAppBundleHandleSub::AssetPackPath.clear();
        Enter(*this);
        Set();
    }
    // The scene ends first, while the resources are still open and this object is still the app
    // that its parts may call.
    ~AssetPacks() override
    {
        Scene::EndAll();
        Resources::Close();
        Leave(*this);
        unsetenv("VESPER_SDK");
    }

    // Counts rather than flags, so that Starts can tell one start from two.
    void Init() override { ++mStarts; }

    /// Gives the store's settings other values.
    void Set(const Json &aChanges = Json::object())
    {
        // Each call begins with the two folders alone, so settings don't add up: after a call with
        // "fails", one with "waitsForWifi" no longer has "fails", and one without arguments puts
        // the store in order.
        Json packs{{"store", mFolder / "store"}, {"device", mFolder / "device"}};
        packs.update(aChanges);
        Files::Write(mFolder / "sdk.json", Json{{"packs", packs}}.dump());
    }
    /// Puts the packs into the store and starts the app, with what is left of the package.
    void Ship(const std::string &aMark, Content aContent, const std::string &aVersion = "1.0.0")
    {
        // The content is a copy, so the mark, the screen and the settings can be added without
        // touching the caller's.
        aContent[aMark] = "";
        aContent["Resources/AndroidAppBundleHandle.objtpl"] = SCREEN;
        aContent["misc/app_config_debug.json"] = aContent["misc/app_config_release.json"] = Config();
        Pack(aContent, aVersion);
        // The tool leaves the reduced package in store/package. It takes the full one's place,
        // which must be removed first, since a folder can't be renamed onto one that has files in
        // it.
        MakeAssetPacks(mFolder / "package", mFolder / "store");
        fs::remove_all(mFolder / "package");
        fs::rename(mFolder / "store/package", mFolder / "package");
        Restart();
    }
    // Begins anew over the files as they lie there, so a test that alters the package by hand can
    // call this alone. A failed ASSERT leaves only this helper, not the test.
    void Restart()
    {
        Begin();
        QMConfig::Init();
        const auto stream = std::make_shared<BundleFileStream>();
        ASSERT_TRUE(stream->OpenFile("resources", true, true, false));
        // What an earlier start opened is closed before the new stream takes over.
        Resources::Close();
        Resources::Open(stream);
    }

    // The screen must exist: once the app has started it is destroyed, and the reference would
    // point at nothing.
    static AndroidAppBundleHandle &Screen() { return *AndroidAppBundleHandle::Instance(); }
    static std::string Shown() { return Screen().mText->Text() + " " + Screen().mText_Percent->Text(); }
    /// Frames until the game starts, just once.
    bool Starts()
    {
        // The counter is set back to 0 whatever it was, so each call judges the starts since the
        // last one; two of them make it false.
        return RunUntil([&] { return mStarts > 0; }) && std::exchange(mStarts, 0) == 1;
    }
    /// Until the player can try again, who then does.
    static bool Retry(const std::string &aText)
    {
        // Both the button and the text are awaited, because the text of an earlier state could
        // still be there. The handler is then called directly, without a touch.
        const auto isAsked = [&] { return Screen().mButton->Owner().Active() && Screen().mText->Text() == aText; };
        if (!RunUntil(isAsked)) return false;
        Screen().OnBtnStartDownLoadHandler();
        Run();
        return true;
    }
    std::string Copied(const std::string &aFile) const { return Files::ReadText(mFolder / "data/res" / aFile); }

    /// What lies in the folders there, without hashes.
    std::string Copies() const
    {
        // The set sorts the names and merges those that differ only by hash: meta/a.<32 hex
        // digits>.txt becomes meta/a.txt. Files directly in data/res, such as marks and lists,
        // have no parent path here and are left out.
        std::set<std::string> names;
        for (const auto &file : fs::recursive_directory_iterator(mFolder / "data/res"))
            if (const fs::path name = file.path().lexically_relative(mFolder / "data/res");
                file.is_regular_file() && name.has_parent_path())
                names.insert(std::regex_replace(name.string(), std::regex("[.][0-9a-f]{32}"), ""));
        std::string text;
        for (const std::string &name : names) text += name + " ";
        return text;
    }

    int mStarts = 0;
};
}

TEST_F(AssetPacks, AreReadInPlace)
{
    Ship("OBBSUBCheck", {{"Port/gate.txt", "open"},
                         {"audio/en/ahoy.ogg", "ahoy"},
                         {"movie/start.mp4", "curtain"},
                         {"sqlite/Manifest_DB.json", "[]"},
                         {"meta/a.txt", "a"}});
    // A stale copy on the device must not win over the archive as long as the package's own list
    // is in force.
    Files::Write(mFolder / "data/res/audio/en/ahoy.ogg", "of another version");
    EXPECT_FALSE(ObbHandle::CheckObb()) << "nobody has to wait";
    const AssetMgr &assets = *AssetMgr::Instance;
    const auto *text = AssetMgr::GetAssetTextAsset("Port/gate.txt", nullptr);
    ASSERT_TRUE(text);
    EXPECT_EQ(text->text(), "open");
    // Begins as true so that the false below proves that GetDBPath has written it.
    bool isHotfix = true;
    const std::string list = assets.GetDBPath("Manifest_DB.json", isHotfix);
    EXPECT_TRUE(
        list.starts_with("jar:file://" + (mFolder / "device/respack.zip").string() + "!/assets/assetpack/sqlite"))
        << list;
    EXPECT_FALSE(isHotfix);
    EXPECT_EQ(FileUtils::LoadFile(list), "[]");
    EXPECT_EQ(FileUtils::LoadFile(assets.GetVideoPath("start.mp4")), "curtain");
    for (const auto &[type, name, content] : {std::array{"audio", "en/ahoy.ogg", "ahoy"},
                                              {"movie", "start.mp4", "curtain"},
                                              {"sqlite", "Manifest_DB.json", "[]"},
                                              {"meta", "a.txt", "a"}}) // the last one stays in the package
        EXPECT_EQ(FileUtils::LoadFile(assets.GetResPath(name, type, true, isHotfix)), content);

    // This list names the sound itself, so the lookup turns from the archive to the copy in
    // data/res, found under its name without the middle part: en/ahoy.7.ogg is read as
    // en/ahoy.ogg.
    const auto own = std::make_shared<UpdateFiles::AssetList>(); // of a game that fetches sounds by itself
    ASSERT_TRUE(own->Init("1.1.0\n;Bundle\n;audio\nen/ahoy.7.ogg 3\n") && own->Load());
    AssetMgr::Instance->SetCurAssetList(own);
    EXPECT_EQ(FileUtils::LoadFile(assets.GetResPath("en/ahoy.ogg", "audio", true, isHotfix)), "of another version");

    // With the switch off, the check must leave the path alone. The path is emptied first, or the
    // one from the start would still be in it.
    AssetMgr::UseOBBSub = false;
    AndroidAppBundleHandleSub::AssetPackPath.clear();
    AndroidAppBundleHandleSub::CheckObbPath();
    EXPECT_EQ(AndroidAppBundleHandleSub::AssetPackPath, "");
}

TEST_F(AssetPacks, DontHoldUpTheStartWhenTheyFail)
{
    Ship("OBBSUBCheck", {{"a.txt", "a"}});
    const fs::path archive = mFolder / "store/respack.zip";
    // Runs one failing start: the fault is logged, CheckObb makes nobody wait, and no path is set.
    // The device's folder is removed at the end so that nothing fetched in one case helps the
    // next.
    const auto fails = [&](const std::string &aFault)
    {
        const ExpectedLine line(aFault);
        EXPECT_FALSE(ObbHandle::CheckObb());
        EXPECT_EQ(AndroidAppBundleHandleSub::AssetPackPath, "") << aFault;
        fs::remove_all(mFolder / "device");
    };
    Set({{"fails", "no network"}});
    fails("no network");
    Set({{"waitsForWifi", true}});
    fails("the store waits for Wi-Fi");
    // The archive comes in pieces of one byte and Mount is given no time, so it has to give up
    // with an empty path.
    Set({{"piece", 1}});
    {
        const ExpectedLine line("it takes too long to come");
        EXPECT_EQ(AssetPack("respack").Mount(0), "");
    }
    // The store is in order again; from here on it is the archive that is wrong, first without its
    // list, then not a zip at all, then gone.
    Set();
    WriteZip(archive, {{"assets/assetpack/a.txt", {}}});
    fails("has no AssetList.txt");
    Files::Write(archive, "no archive");
    fails("it is no zip archive");
    fs::remove(archive);
    fails("respack.zip: No such file or directory");
}

TEST_F(AssetPacks, AreFetchedAndUnpackedOnce)
{
    Ship("AndroidAppBundle", {{"Port/gate.txt", "open"},
                              {"audio/en/ahoy.ogg", "ahoy"},
                              {"audio/sea.ogg", std::string(3 << 20, '~')},
                              {"meta/a.txt", "a"}});
    // Pieces of 1 MB against a sound of 3 MB make the progress predictable: about a third, two
    // thirds, then all.
    Set({{"piece", 1 << 20}});
    ASSERT_TRUE(ObbHandle::CheckObb());
    // A true from CheckObb means that the screen has taken over and will start the app later.
    EXPECT_EQ(mStarts, 0);
    // The first value above one half is that after two pieces. The archive is slightly larger than
    // the sound, for it holds small files and headers too, hence 66.64% and not 66.67%.
    ASSERT_TRUE(RunUntil([] { return Screen().mSlider->Value() > 0.5f; }));
    EXPECT_EQ(Shown(), "fetching (10.00M/s 2.00MB/3.00MB) 66.64%");
    ASSERT_TRUE(Starts());
    Run();
    EXPECT_FALSE(SceneObject::Find("AndroidAppBundleHandle"));
    EXPECT_EQ(Copied("audio/en/ahoy.ogg"), "ahoy");
    EXPECT_EQ(Copied("audio/sea.ogg").size(), 3u << 20);
    EXPECT_EQ(FileUtils::LoadFile(AssetMgr::Instance->GetMetaPath("a.txt")), "a");
    const auto *text = AssetMgr::GetAssetTextAsset("Port/gate.txt", nullptr);
    ASSERT_TRUE(text);
    EXPECT_EQ(text->text(), "open");
    const int64_t size = AssetPack(AssetMgr::ASSETPACK_RES).Size();
    EXPECT_GT(size, 3 << 20);
    EXPECT_THROW(SDK::TakeText(size), std::invalid_argument) << "it is no address of a text";

    // Nothing is left to fetch, so the start happens within CheckObb itself, though it still
    // returns true. The counter is read without running a frame, where Starts would also accept a
    // later start.
    ASSERT_TRUE(ObbHandle::CheckObb());
    EXPECT_EQ(std::exchange(mStarts, 0), 1) << "at once";
    Run();
    // A single missing file is enough to have the pack copied again.
    fs::remove(mFolder / "data/res/audio/sea.ogg");
    ASSERT_TRUE(ObbHandle::CheckObb());
    ASSERT_TRUE(Starts());
    EXPECT_EQ(Copied("audio/sea.ogg").size(), 3u << 20) << "lost and found";

    // No list knows this file, so the change of version must spare it, while sea.ogg and
    // meta/a.txt, which the new version lacks, have to go.
    Files::Write(mFolder / "data/res/audio/own.ogg", "of a script");
    Ship("AndroidAppBundle", {{"audio/en/ahoy.ogg", "land ho"}, {"meta/b.txt", "b"}}, "1.1.0");
    ASSERT_TRUE(ObbHandle::CheckObb());
    ASSERT_TRUE(Starts());
    EXPECT_EQ(Copied("audio/en/ahoy.ogg"), "land ho") << "another version's";
    EXPECT_EQ(Copies(), "audio/en/ahoy.ogg audio/own.ogg meta/b.txt ");
}

TEST_F(AssetPacks, LeaveNothingOfACopyThatWasCutOff)
{
    Ship("AndroidAppBundle", {{"audio/ahoy.ogg", "ahoy"}, {"meta/sea.txt", "waves"}});
    const fs::path archive = mFolder / "store/respack.zip";
    std::string damaged = Files::ReadText(archive);
    // The pack's files are stored uncompressed, so the text can be found in the archive. One other
    // letter keeps all sizes and offsets valid, and only the checksum no longer fits.
    damaged[damaged.find("waves")] = 'W';
    Files::Write(archive, damaged);
    {
        const ExpectedLine line("is damaged");
        ASSERT_TRUE(ObbHandle::CheckObb());
        ASSERT_TRUE(RunUntil([] { return Screen().mButton->Owner().Active(); }));
    }
    // The sound was copied before the damaged file was reached, so the copy stops half-way.
    EXPECT_EQ(Copies(), "audio/ahoy.ogg ");
    // The app ends here with the copy unfinished. The next version must still find and remove what
    // that copy left.
    DestroyNow(&Screen().Owner());
    Ship("AndroidAppBundle", {{"audio/other.ogg", "other"}}, "1.1.0");
    ASSERT_TRUE(ObbHandle::CheckObb());
    ASSERT_TRUE(Starts());
    EXPECT_EQ(Copies(), "audio/other.ogg ");
}

TEST_F(AssetPacks, WaitForThePlayerWhenTheyFail)
{
    Ship("AndroidAppBundle", {{"audio/sea.ogg", "waves"}, {"meta/a.txt", "a"}});
    // The mark in data/res appears once the whole copy has succeeded, so its absence means that
    // the work is to be done again.
    const fs::path archive = mFolder / "store/respack.zip", mark = mFolder / "data/res/AndroidAppBundle";
    const Bytes whole = Files::Read(archive);

    // These four faults come up one after the other below, and all of them belong to one wait of
    // the same screen.
    const ExpectedLine offline("no network"), missing("has no assets/assetpack/"), packed("it must be stored"),
        damaged("is damaged");
    Set({{"fails", "no network"}});
    ASSERT_TRUE(ObbHandle::CheckObb());
    Run();
    // The first failure is answered with a retry, but now the store waits for Wi-Fi and the player
    // refuses mobile data, so the button has to stay.
    Set({{"waitsForWifi", true}, {"allowsMobileData", false}});
    ASSERT_TRUE(Retry("failed"));
    EXPECT_TRUE(Screen().mButton->Owner().Active());
    // Leave is now given. What arrives is an archive with nothing but an empty list, so fetching
    // succeeds and copying fails.
    Set({{"waitsForWifi", true}});
    WriteZip(archive, {{"assets/assetpack/AssetList.txt", {}}});
    ASSERT_TRUE(Retry("allowed?"));

    // Waits for the failure before, then puts another archive straight into the device's folder
    // and tries again. The fetched pack is used as it lies there, so the store's archive no longer
    // matters.
    const auto replace = [&](const Bytes &aArchive)
    {
        ASSERT_TRUE(RunUntil([] { return Screen().mButton->Owner().Active(); }));
        EXPECT_FALSE(fs::exists(mark));
        Files::Write(mFolder / "device/respack.zip", aArchive);
        ASSERT_TRUE(Retry("failed"));
    };
    // A thousand equal bytes are written compressed, while the copy takes only stored files.
    WriteZip(mFolder / "packed.zip", {{"assets/assetpack/audio/sea.ogg", Bytes(1000, '~')}});
    replace(Files::Read(mFolder / "packed.zip"));
    Bytes other = whole;
    // As long as the sound's five letters stand uncompressed in the archive, the search finds
    // them; changing one breaks the checksum.
    const std::string_view sound = "waves";
    *std::search(other.begin(), other.end(), sound.begin(), sound.end()) = 'W';
    replace(other);
    replace(whole);
    ASSERT_TRUE(Starts());
    EXPECT_EQ(Copied("audio/sea.ogg"), "waves");
    EXPECT_TRUE(fs::exists(mark));
}

TEST_F(AssetPacks, CantWriteElsewhere)
{
    Ship("AndroidAppBundle", {{"audio/sea.ogg", "waves"}});
    std::string list = Files::ReadText(mFolder / "package/AssetList.txt");
    // Three steps up from data/res/audio lead to the test's own folder, outside data. The hash
    // that follows the dot stays, so the line remains well formed.
    list.replace(list.find("sea."), 4, "../../../sea.");
    Files::Write(mFolder / "package/AssetList.txt", list);
    Restart();
    const ExpectedLine line("would leave its folder");
    ASSERT_TRUE(ObbHandle::CheckObb());
    ASSERT_TRUE(RunUntil([] { return Screen().mButton->Owner().Active(); }));
    // The name is refused before the first file is written, so not even the folder is made.
    EXPECT_FALSE(fs::exists(mFolder / "data/res/audio"));
}

TEST_F(Updating, LeavesTheRestToAssetPacks)
{
    // Both marks are there: the package has asset packs and also looks for updates.
    Content content{
        {"OBBCheck", ""},           {"AndroidAppBundle", ""}, {"Resources/AndroidAppBundleHandle.objtpl", SCREEN},
        {"Port/gate.txt", "old"},   {"Sea/buoy.txt", "same"}, {"audio/ahoy.ogg", "old"},
        {"audio/waves.ogg", "same"}};
    Ship(content);
    MakeAssetPacks(mFolder / "package", mFolder / "store");
    // The package loses what the pack now brings, so bundles and sounds have to come from the
    // store.
    for (const char *gone : {"bundles", "audio"}) fs::remove_all(mFolder / "package" / gone);
    // This fixture's settings have no such texts, which the screen reports.
    const ExpectedLine noTexts("PADHintInfo");
    const auto play = [&](const std::string &aVersion)
    {
        Publish(content, aVersion);
        // The settings already tell where the update is, so the packs are added to them and the
        // rest is kept.
        Json settings = ParseJson(Files::ReadText(mFolder / "sdk.json"));
        settings["packs"] = {{"store", mFolder / "store"}, {"device", mFolder / "device"}};
        Files::Write(mFolder / "sdk.json", settings.dump());
        // Without this file CheckObb looks for an update again, even if the one before is
        // complete.
        fs::remove(AssetMgr::ASSET_LIST_FILE_CHECK_PATH);
        ASSERT_TRUE(ObbHandle::CheckObb());
        ASSERT_TRUE(RunUntil([&] { return std::exchange(mHasStarted, false); }));
        EXPECT_FALSE(mHasRestarted);
    };
    play("1.0.0");
    const fs::path waves = mFolder / "data/res/audio/waves.ogg";
    // The time of writing shows whether the second round touches a sound that did not change.
    const auto copied = fs::last_write_time(waves);
    content["Port/gate.txt"] = content["audio/ahoy.ogg"] = "new";
    play("1.1.0");
    EXPECT_EQ(Read("Port/gate.txt") + Read("Sea/buoy.txt"), "newsame");
    EXPECT_EQ(Read("audio", "ahoy.ogg") + Read("audio", "waves.ogg"), "newsame");
    EXPECT_EQ(fs::last_write_time(waves), copied) << "it need not be copied anew";
}
