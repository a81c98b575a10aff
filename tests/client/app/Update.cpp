#include "client/app/Game.h"
#include "client/app/Player.h"
#include "engine/core/Files.h"
#include "support/Console.h"
#include "support/ContentServer.h"
#include "support/Folder.h"
#include "support/Program.h"

#include <gtest/gtest.h>
#include <random>
#include <regex>
#include <set>

using namespace Engine;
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
        for (const char *part : {"Assets", "Lua", "Resources", "audio", "misc"})
            fs::copy(ROOT "/content" / fs::path(part), mFolder / "content" / part, fs::copy_options::recursive);
        Write("OBBCheck", "");
    }

    void Write(const std::string &aFile, const std::string &aText) { Files::Write(mFolder / "content" / aFile, aText); }
    void Pack(const std::string &aPackage)
    {
        const Outcome outcome = RunProgram("pack", {mFolder / "content", mFolder / aPackage});
        EXPECT_EQ(outcome.Status, 0) << outcome.Errors;
    }
    /// On the server, to which the platform leads from now on.
    void Publish(const std::string &aPackage, const std::string &aNetwork = "wifi")
    {
        const Outcome outcome = RunProgram("publish", {mFolder / aPackage, mFolder / "our updates"});
        EXPECT_EQ(outcome.Status, 0) << outcome.Errors;
        std::string answer = outcome.Output.substr(outcome.Output.find("\"getVersionInfo\""));
        answer = std::regex_replace(answer, std::regex("http://127.0.0.1:8000"), mServer.Address());
        std::string settings = Files::ReadText(ROOT "/sdk/settings.json");
        settings = std::regex_replace(settings, std::regex("\"getVersionInfo\": \\[.*\\],\n"), answer);
        settings =
            std::regex_replace(settings, std::regex("\"Network\": \"wifi\""), "\"Network\": \"" + aNetwork + "\"");
        Files::Write(mFolder / "sdk.json", settings);
        setenv("VESPER_SDK", (mFolder / "sdk.json").c_str(), 1);
    }
    Outcome Run(const std::string &aPackage, std::chrono::milliseconds aPatience = std::chrono::minutes(2))
    {
        return RunProgram("vesper",
                          {"--package", mFolder / aPackage, "--data", mFolder / "data", "--headless", "--size", "64x36",
                           "--frames", "1000000"},
                          aPatience);
    }

    /// Files of the update that the client has already: fetched, or in their places.
    std::set<std::string> Whole() const
    {
        std::set<std::string> names;
        const fs::path device = mFolder / "data/res";
        for (const auto &file : fs::directory_iterator(mFolder / "our updates"))
        {
            const std::string name = file.path().filename(),
                              plain = std::regex_replace(name, std::regex("\\.\\w{32}"), "");
            for (const std::string &copy : {name + "!.update_temp", "audio/" + name + "!.update_temp",
                                            "bundles/" + name, "misc/" + name, "audio/" + plain})
                if (std::error_code error; fs::file_size(device / copy, error) == file.file_size()) names.insert(name);
        }
        return names;
    }

    const Folder mFolder;
    ContentServer mServer{(fs::create_directory(mFolder / "our updates"), mFolder / "our updates")};
};

#ifdef __SANITIZE_ADDRESS__
constexpr int KILLS = 20; // it starts ten times slower
#else
constexpr int KILLS = 100;
#endif
}

TEST_F(ClientUpdate, ShowsTheNewPageOnceThePlayerAgrees)
{
    Pack("old");
    const std::string page = "Assets/GameResources/UI/Objtpls/LoginPage.objtpl";
    std::string text = Files::ReadText(mFolder / "content" / page);
    const std::string title = "Choose a harbour";
    text.replace(text.find(title), title.size(), "Where to, captain?");
    Write(page, text);
    Write("package.json", R"({ "version": "1.1.0" })");
    Pack("new");
    Publish("new", "4g");

    fs::create_directory(mFolder / "data");
    const std::string heading = "Main/LoginPage/Panel/Heading",
                      rest = "  <size=19><color=#c9b8f0>选择港口</color></size>";
    Player player({
        Player::Click("ObbLayer/Panel/Tip/Confirm"), // for it isn't Wi-Fi
        Player::Read(heading, "Where to, captain?" + rest),
        [] { return Application::Quit(), true; },
    });
    Game({.Package = mFolder / "old",
          .Data = mFolder / "data",
          .Headless = true,
          .Width = 320,
          .Height = 180,
          .Frames = 20'000})
        .Run();
    EXPECT_TRUE(player.IsDone());
    EXPECT_FALSE(Player::Find("ObbLayer"));
}

TEST_F(ClientUpdate, OutlivesItsEndAtAnyMoment)
{
    Write("Lua/Game/LuaApp.lua", R"lua(
        local AssetMgr = Quillmark.Framework.AssetManager.AssetMgr
        local function read(type, name)
            return Quillmark.Framework.FileUtils.LoadFile((AssetMgr.Instance:GetResPath(name, type, true)))
        end
        local function start()
            print("edition:", require("Edition.edition"), read("misc", "edition.txt"), read("audio", "edition.ogg"),
                AssetMgr.GetAssetTextAsset("edition.txt").text)
            Engine.Application.Quit()
        end
        return { onInit = function() end, onDestroy = function() end, update = function() end, start = start })lua");
    const auto edit = [&](const std::string &aEdition)
    {
        Write("Lua/Edition/edition.lua", "return '" + aEdition + "'");
        for (const char *file : {"misc/edition.txt", "audio/edition.ogg", "Assets/GameResources/edition.txt"})
            Write(file, aEdition);
    };
    edit("old");
    Pack("old");
    edit("new");
    std::mt19937 random(1);
    for (int i = 0; i < 60; ++i)
        Write("misc/" + std::to_string(i) + ".txt", std::string(random() % 50'000, char('a' + i % 26)));
    Write("package.json", R"({ "version": "1.1.0" })");
    Pack("new");
    Publish("new");
    mServer.SetSpeed(500'000);

    const auto begin = std::chrono::steady_clock::now();
    const std::string rightLine = "edition:\tnew\tnew\tnew\tnew\n";
    const Outcome undisturbed = Run("old");
    ASSERT_EQ(undisturbed.Output, rightLine) << undisturbed.Errors;
    const auto time = std::chrono::duration_cast<std::chrono::milliseconds>(std::chrono::steady_clock::now() - begin);

    for (int kills = 0; kills < KILLS;)
    {
        fs::remove_all(mFolder / "data");
        for (bool hasRun = false; !hasRun;)
        {
            const std::set<std::string> whole = Whole();
            const size_t asked = mServer.Asked().size();
            const Outcome outcome = Run("old", time * (30 + random() % 70) / 100); // it starts first
            kills += outcome.Status == -1 && mServer.Asked().size() > asked;
            hasRun = outcome.Status == 0;
            EXPECT_TRUE(outcome.Output == rightLine || (outcome.Output.empty() && !hasRun)) << outcome.Output;
            EXPECT_EQ(outcome.Errors, "");
            const std::vector<std::string> names = mServer.Asked();
            for (size_t i = asked; i < names.size(); ++i) EXPECT_FALSE(whole.contains(names[i])) << names[i];
        }
    }
}
