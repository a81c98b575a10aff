#include "client/app/Game.h"
#include "client/app/Player.h"
#include "client/net/GameServer.h"
#include "engine/audio/SoundEngine.h"
#include "engine/core/Files.h"
#include "engine/core/Preferences.h"
#include "engine/core/Time.h"
#include "engine/render/StoredPicture.h"
#include "engine/ui/InputField.h"
#include "protocol/Codec.h"
#include "protocol/messages/session.pb.h"
#include "support/Console.h"
#include "support/Folder.h"
#include "support/Program.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace
{
/// The game that comes with the client, packed.
class SampleGame : public testing::Test
{
protected:
    SampleGame()
    {
        Console::Shown = ELine::WARNING;
        const Outcome outcome = RunProgram("pack", {Source("content"), mFolder / "package"});
        EXPECT_EQ(outcome.Status, 0) << outcome.Errors; // a slow machine tells how far it is
    }

    const Folder mFolder;
};
}

TEST_F(SampleGame, LooksLikeItsPicture)
{
    RunProgram("vesper", {"--package", mFolder / "package", "--data", mFolder / "data", "--headless", "--frames", "60",
                          "--picture", mFolder / "last.png"});
    ExpectStored(Picture::Read(Files::Read(mFolder / "last.png"), "last.png"), "docs/sample.png");
}

TEST_F(SampleGame, IsPlayedThroughAllItsPages)
{
    const std::string login = "Main/LoginPage/Panel/",
                      ships = "Main/MainPage/obj_SectionRoot/FleetSection/Panel/List/View/Rows/";
    float loudest = 0;
    bool hasAsked = false, isMute = false;
    Player player({
        Player::Click(login + "Sail"), // without a name
        Player::Wait(2),
        [&] { return hasAsked = Player::Find(login + "Captain")->Get<InputField>()->IsWriting(); },
        Player::Write("郑和"),
        Player::Wait(2),
        Player::Click(login + "Sail"),
        Player::Read("Main/MainPage/Top/Captain", "郑和"),
        Player::Wait(60),
        Player::Click(ships + "1"),
        Player::Wait(5),
        Player::Click("Attention/PopupPage/Panel/Buttons/1"),
        Player::Read(ships + "1/About", "At sea  航行中"),
        [] { return Time::Scale = 10, true; },
        Player::Read("Main/MainPage/Top/Coins/Number", "85"),
        [] { return Time::Scale = 1, true; },
        Player::Click("Main/MainPage/Bottom/Yard"),
        Player::Read("Main/MainPage/obj_SectionRoot/YardSection/Panel/Title",
                     "The yard  <size=19><color=#c9b8f0>船坞</color></size>"),
        Player::Click("Main/MainPage/Top/Settings"),
        Player::Wait(5),
        Player::Click("Plot/SettingsPage/Panel/Leave"), // the game begins anew
        [&] { return !Player::Find("Main/MainPage") && Player::Find(login + "Sail"); },
        [&] { return isMute = loudest < 0.01f, true; },
        Player::Wait(30),
        [] { return Application::Quit(), true; },
    });
    const Delegate<void(std::span<const Sample>)> listen = [&](std::span<const Sample> aSamples)
    {
        for (const Sample &sample : aSamples) loudest = std::max(loudest, sample.Left);
    };
    SoundEngine::OnMixed += listen;
    std::filesystem::create_directories(mFolder / "data");
    Game({.Package = mFolder / "package",
          .Data = mFolder / "data",
          .Headless = true,
          .Width = 320,
          .Height = 180,
          .Frames = 5000})
        .Run();
    SoundEngine::OnMixed -= listen;
    EXPECT_TRUE(player.IsDone());
    EXPECT_TRUE(hasAsked);
    EXPECT_FALSE(isMute);
    EXPECT_EQ(Preferences::GetText("captain"), "郑和");
}

TEST_F(SampleGame, LogsInWhereThereIsAServer)
{
    std::string pid;
    GameServer server(
        [&](GameServer::Client &aClient, const GameServer::Message &aMessage)
        {
            if (aMessage.Flags & 6) return; // a ping or pong
            pb::TRequest request;
            Protocol::Decode(aMessage.Payload, request);
            pb::TArgLogin login;
            Protocol::Decode(request.args(), login);
            pid = login.pid();
            pb::TResponse response;
            response.set_method(request.method());
            response.set_callbackhandler(request.callbackhandler());
            response.set_ret(Protocol::Encode(pb::TRetLogin()));
            aClient.Send(Protocol::Encode(response));
        });
    std::string settings = Files::ReadText(Source("sdk/settings.json"));
    const std::string first = R"("serverID": "game1001", "name")";
    settings.replace(settings.find(first), 0,
                     R"("host": "127.0.0.1", "port": )" + std::to_string(server.Port()) + ", ");
    Files::Write(mFolder / "sdk.json", settings);
    setenv("VESPER_SDK", (mFolder / "sdk.json").c_str(), 1);

    std::filesystem::create_directories(mFolder / "data");
    Player player({
        Player::Click("Main/LoginPage/Panel/Captain"),
        Player::Wait(2),
        Player::Write("Ada"),
        Player::Wait(2),
        Player::Click("Main/LoginPage/Panel/Sail"),
        Player::Read("Main/MainPage/Top/Captain", "Ada"),
        [] { return Application::Quit(), true; },
    });
    Game({.Package = mFolder / "package",
          .Data = mFolder / "data",
          .Headless = true,
          .Width = 320,
          .Height = 180,
          .Frames = 20'000})
        .Run();
    EXPECT_TRUE(player.IsDone());
    EXPECT_EQ(pid, "10001");
}
