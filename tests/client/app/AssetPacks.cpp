/*
 * Plays small scripted games whose package has been split into asset packs, and checks their
 * database, their sound and the retry after a missing pack. The fixture builds the content in a
 * folder of its own, Pack makes a package of it, the assetpacks program splits that, and Play
 * starts the result. Each stage reads what the one before has written, so their order matters. The
 * last test runs Game inside the test instead, so that a Player can press its button.
 */
#include "client/app/Game.h"
#include "engine/core/Files.h"
#include "tests/client/app/Player.h"
#include "tests/support/Console.h"
#include "tests/support/Folder.h"
#include "tests/support/Program.h"

#include <algorithm>
#include <gtest/gtest.h>

using namespace Engine;
namespace fs = std::filesystem;

namespace
{
/// A game whose bundles, database and sounds come in asset packs.
class ClientWithPacks : public testing::Test
{
protected:
    ClientWithPacks()
    {
        fs::create_directories(mFolder / "content");
        for (const char *part : {"Assets", "Resources", "audio", "misc"})
            fs::copy(Source("content/") + part, mFolder / "content" / part, fs::copy_options::recursive);
        fs::remove(mFolder / "content/audio/Music_bank.bank"); // it would play by itself
        Files::Write(mFolder / "content/Lua/Init.lua", "");
        std::string settings = Files::ReadText(Source("sdk/settings.json"));
        for (const char *folder : {"packs", "device"})
        {
            const std::string usual = "../" + std::string(folder);
            // Both folders move into the test's own: "../packs" becomes the path of mFolder /
            // "packs". If the settings no longer name one of them, find gives npos and replace
            // throws std::out_of_range, so no test goes on with the usual folders.
            settings.replace(settings.find(usual), usual.size(), mFolder / folder);
        }
        Files::Write(mFolder / "sdk.json", settings);
        setenv("VESPER_SDK", (mFolder / "sdk.json").c_str(), 1);
    }
    // The variable belongs to the whole process and would otherwise name a file of this test's
    // folder to later tests.
    ~ClientWithPacks() override { unsetenv("VESPER_SDK"); }

    // The script stands between the table of empty handlers and the return, so it can replace a
    // handler, or act at once while the module loads.
    void Pack(const std::string &aScript)
    {
        Files::Write(mFolder / "content/Lua/Game/LuaApp.lua",
                     "local function none() end\n"
                     "local app = { onInit = none, onDestroy = none, start = none, update = none }\n" +
                         aScript + "\nreturn app");
        const Outcome outcome = RunProgram("pack", {mFolder / "content", mFolder / "package"});
        EXPECT_EQ(outcome.Status, 0) << outcome.Errors;
    }
    Outcome Play(const std::string &aPackage)
    {
        return RunProgram("vesper", {"--package", mFolder / aPackage, "--data", mFolder / "data", "--headless",
                                     "--size", "64x36", "--frames", "600", "--sound", mFolder / "heard.wav"});
    }
    /// Whether anything was heard.
    bool IsLoud() const
    {
        constexpr long HEADER = 44;
        const Bytes sound = Files::Read(mFolder / "heard.wav");
        // The header is left out, since its own letters, "RIFF" and so on, would count as sound.
        return std::any_of(sound.begin() + HEADER, sound.end(), [](uint8_t aByte) { return aByte != 0; });
    }

    const Folder mFolder;
};

/// By the file that marks its kind.
class ClientWithAnyPacks : public ClientWithPacks, public testing::WithParamInterface<const char *>
{
};
}

TEST_P(ClientWithAnyPacks, PlaysAsAnyOther)
{
    Pack(R"lua(
        local EnvPathString = Quillmark.Framework.Enviornment.EnvPathString
        local db = require("SQLite").open(tostring(EnvPathString("heroes.db").FromPersist), "write")
        db:run("CREATE TABLE hero (name TEXT)")
        db:run("INSERT INTO hero VALUES ('Ada')")
        Engine.Application.Quit())lua");
    const Outcome made = Play("package");
    ASSERT_TRUE(fs::exists(mFolder / "data/heroes.db")) << made.Errors;
    EXPECT_FALSE(IsLoud());
    fs::create_directory(mFolder / "content/sqlite");
    // Moved, not copied: the data folder keeps no heroes.db, so the next game has to get it from
    // its package.
    fs::rename(mFolder / "data/heroes.db", mFolder / "content/sqlite/heroes.db");

    Files::Write(mFolder / "content" / GetParam(), "");
    Pack(R"lua(
        function app.start()
            local path = Quillmark.Framework.AssetManager.AssetMgr.Instance:GetDBPath("heroes.db")
            print(require("SQLite").open(path):row("SELECT name FROM hero").name)
            SoundManager.Instance:PlayAudio("Bell")
        end
        local frames = 0
        function app.update()
            frames = frames + 1
            if frames == 60 then Engine.Application.Quit() end
        end)lua");
    const Outcome packed = RunProgram("assetpacks", {mFolder / "package", mFolder / "packs"});
    ASSERT_EQ(packed.Status, 0) << packed.Errors;
    // The second start finds the data folder as the first has left it, and must print and sound
    // the same.
    for (const char *start : {"the first", "another"})
    {
        const Outcome outcome = Play("packs/package");
        EXPECT_EQ(outcome.Output, "Ada\n") << start;
        EXPECT_EQ(outcome.Errors, "") << start;
        EXPECT_TRUE(IsLoud()) << start;
    }
}
INSTANTIATE_TEST_SUITE_P(, ClientWithAnyPacks, testing::Values("OBBSUBCheck", "AndroidAppBundle"));

TEST_F(ClientWithPacks, LetsThePlayerTryAgain)
{
    Files::Write(mFolder / "content/AndroidAppBundle", "");
    Pack("function app.start() Engine.Application.Quit(7) end");
    const Outcome packed = RunProgram("assetpacks", {mFolder / "package", mFolder / "packs"});
    ASSERT_EQ(packed.Status, 0) << packed.Errors;
    const fs::path pack = mFolder / "packs/respack.zip", away = mFolder / "away.zip";
    fs::rename(pack, away);

    Console::Shown = ELine::WARNING;
    const ExpectedLine missing("an asset pack can't be fetched: " + pack.string());
    const std::string button = "AndroidAppBundleHandle/Panel/Retry";
    const auto mend = [&]
    {
        // The step is repeated until the button shows up. The pack has to be back before the click
        // that follows, or the retry would miss it again.
        if (!Player::Find(button)) return false;
        fs::rename(away, pack);
        return true;
    };
    const Player player({mend, Player::Click(button)});
    fs::create_directory(mFolder / "data");
    const int32_t status =
        Game({.Package = mFolder / "packs/package", .Data = mFolder / "data", .Headless = true, .Frames = 1000}).Run();
    // The number that app.start passes to Quit, so the game has reached its script after the
    // retry.
    EXPECT_EQ(status, 7);
}
