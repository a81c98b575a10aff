/*
 * Runs the pack program over a content folder, publishes the package and compares the doubts that
 * come back with those expected. The tests share one helper, which adds a file to the content and
 * then does both steps. Content and updates stay on disk between its calls, so each call builds on
 * what earlier ones wrote and published, and their order matters.
 */
#include "tools/pack/Publish.h"
#include "engine/core/Files.h"
#include "tests/support/Folder.h"
#include "tests/support/Program.h"

#include <gtest/gtest.h>

using namespace Engine;
namespace fs = std::filesystem;

namespace
{
/// Changes a file, packs and publishes. Gives the doubts, a line each.
std::string PublishWith(const Folder &aFolder, const std::string &aFile, const std::string &aText)
{
    Files::Write(aFolder / "content" / aFile, aText);
    const Outcome outcome = RunProgram("pack", {aFolder / "content", aFolder / "package"});
    EXPECT_EQ(outcome.Status, 0) << outcome.Errors;
    std::string doubts;
    // Each doubt ends its line, so an empty string means that there was none.
    for (const std::string &doubt : Publish(aFolder / "package", aFolder / "updates").Doubts) doubts += doubt + "\n";
    return doubts;
}
}

TEST(Publish, TellsWhatMayHaveBeenForgotten)
{
    const Folder folder;
    const auto publish = [&](const std::string &aFile, const std::string &aText)
    { return PublishWith(folder, aFile, aText); };
    EXPECT_NE(publish("Resources/start.scene", "{}").find("no file OBBCheck"), std::string::npos);
    const std::string ask = "FileUtils.DeleteFile(AssetMgr.ASSET_LIST_FILE_CHECK_PATH)";
    publish("OBBCheck", "");
    // The second text has the call behind Lua's comment mark, where it must not count as asking.
    for (const std::string &text : {std::string("print(1)"), "-- " + ask})
        EXPECT_NE(publish("Lua/Init.lua", text).find("none of its scripts asks for updates"), std::string::npos)
            << text;
    // With the earlier updates gone, the next one is the first again. So the new script raises no
    // doubt, though the version is still 1.0.0.
    fs::remove_all(folder / "updates");
    EXPECT_EQ(publish("Lua/Game/Server.lua", "function onNewVersion() " + ask + " end"), "");
    EXPECT_EQ(publish("OBBCheck", ""), "") << "the same once more";
    // No package.json is written before the next line, so 1.0.0 is what a package has without one.
    EXPECT_NE(publish("misc/tide.txt", "high").find("version 1.0.0 was there before"), std::string::npos);
    EXPECT_EQ(publish("package.json", R"({ "version": "1.0.1" })"), "");

    for (const char *place : {"package", "package/updates"})
        EXPECT_THROW(Publish(folder / "package", folder / place), std::runtime_error) << place;
    EXPECT_THROW(Publish(folder / "content", folder / "updates"), std::runtime_error);
    fs::remove_all(folder / "package/bundles"); // they are in an asset pack
    EXPECT_TRUE(Publish(folder / "package", folder / "updates").Doubts.empty()) << "all is there already";
}

TEST(Publish, KeepsTheKeyThatClientsHave)
{
    const Folder folder;
    Files::Write(folder / "content/OBBCheck", "");
    PublishWith(folder, "Lua/Init.lua", "print('.obbCheck')");
    const auto files = [&]
    { return std::distance(fs::directory_iterator(folder / "updates"), fs::directory_iterator()); };
    const auto before = files();
    // The last call below needs a new version, or its changed script would raise a doubt.
    Files::Write(folder / "content/package.json", R"({ "version": "1.0.1" })");
    EXPECT_THROW(PublishWith(folder, "cipher.key", "7"), std::runtime_error);
    EXPECT_EQ(files(), before);
    // The failed attempt must not have used up 1.0.1, or the next call would tell that this
    // version was there before.
    fs::remove(folder / "content/cipher.key");
    EXPECT_EQ(PublishWith(folder, "Lua/Init.lua", "print('res/.obbCheck')"), "");
}

TEST(Publish, TellsWhatNoUpdateBrings)
{
    const Folder folder;
    Files::Write(folder / "content/Resources/start.scene", "{}");
    Files::Write(folder / "content/cipher.key", "7");
    Files::Write(folder / "content/Lua/Init.lua", "print('.obbCheck')");
    const std::string note = "no update brings these changes, but only a newer app: ";
    // Rows build on each other, and each is compared with the version just before it: the second
    // change of meta/ranks.txt no longer tells of "a b.txt".
    const struct
    {
        std::string File, Text, Doubts;
    } cases[] = {
        {"OBBCheck", "", ""}, // the first version
        {"OBBCheck", "", ""},
        {"Resources/a b.txt", "new", note + "Resources/a b.txt\n"},
        {"meta/ranks.txt", "1", note + "meta/ranks.txt\n"},
        {"meta/ranks.txt", "2", note + "meta/ranks.txt\n"},
        {"notes.txt", "new", note + "notes.txt\n"},
        {"misc/tide.txt", "high", ""},
    };
    int version = 0;
    for (const auto &[file, text, doubts] : cases)
    {
        // A version for each row, 1.0.1 to 1.0.7, keeps out the doubt about one that was there
        // before.
        Files::Write(folder / "content/package.json", "{ \"version\": \"1.0." + std::to_string(++version) + "\" }");
        EXPECT_EQ(PublishWith(folder, file, text), doubts) << version;
    }
    EXPECT_EQ(Files::ReadText(folder / "updates/AppFiles.txt").find("cipher"), std::string::npos) << "all can read it";
}
