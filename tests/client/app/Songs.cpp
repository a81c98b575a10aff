#include "client/app/VesperApp.h"
#include "client/lua/LuaGlobalState.h"
#include "engine/audio/Mixer.h"
#include "engine/audio/Recording.h"
#include "engine/audio/SoundEngine.h"
#include "engine/ui/Image.h"
#include "engine/ui/Toggle.h"
#include "tests/client/app/Player.h"
#include "tests/client/app/SampleGame.h"
#include "tests/support/Console.h"
#include "tests/support/ContentServer.h"

#include <numeric>

using namespace Engine;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;
namespace fs = std::filesystem;

/// The game with a content network that has no songs yet, and somebody who listens.
class Songs : public SampleGame
{
protected:
    Songs()
    {
        SetPlatform("../../sdk/extras", mServer.Address() + "/site");
        SoundEngine::OnMixed += Bind(this, &Songs::Listen);
    }
    ~Songs() override { SoundEngine::OnMixed -= Bind(this, &Songs::Listen); }

    /// The second one is no music, but its samples lie far above 0, where no other sound's do.
    void BringSongs() const
    {
        fs::copy(Source("sdk/extras/songs"), mSongs);
        const Recording wave(mSongs / "shanty.ogg");
        SoundEngine::OnMixed(std::vector<Sample>(20 * Mixer::RATE, 0.9f));
    }
    void Listen(std::span<const Sample> aSamples)
    {
        const auto add = [](float aSum, const Sample &aSample) { return aSum + aSample.Left; };
        if (!aSamples.empty())
            mLevel = std::accumulate(aSamples.begin(), aSamples.end(), 0.0f, add) / float(aSamples.size());
    }
    Player::Step Hear(bool aIsSecond) const
    {
        return [=, this] { return aIsSecond ? mLevel > 0.3f : std::abs(mLevel) < 0.1f; };
    }

    const fs::path mSongs = fs::path(mFolder / "site") / "songs";
    const bool mHasSite = fs::create_directories(mSongs.parent_path());
    ContentServer mServer{mFolder / "site"};
    float mLevel = 0;
};

constexpr const char *BATTLE = R"lua(
require("Framework.Pages").open("BattlePage", require("Game.Sea").find(2), Quillmark.UI.EUILay.PLOT))lua";

TEST_F(Songs, ComeWhenSomebodyChoosesThem)
{
    const std::string music = "Plot/SettingsPage/Panel/Songs/", songs = music + "Choices/", news = music + "News";
    const auto isChosen = [=](const std::string &aSong) { return Player::Find(songs + aSong)->Get<Toggle>()->IsOn(); };
    const auto hasBegun = [=]
    {
        const float progress = Player::Find(songs + "2/Way")->Get<Image>()->FillAmount();
        return progress > 0.02f && progress < 1;
    };
    size_t given = 0;
    bool isHeardAtSea = false;
    const ExpectedLine fault("it can't be read as a sound"), failed("Load bank shanty err!");
    const auto restart = [&] { return Quillmark::Vesper::VesperApp::Instance()->RestartGame(), true; };
    Player player({
        Player::Wait(60),
        Player::Click("Main/LoginPage/Settings"),
        Player::Wait(30),
        Player::Click(songs + "2"),
        Player::Read(news, "No boat brings the musicians. Are you connected?"),
        [&] { return isChosen("1"); },

        // It goes on coming while another one is heard, and from where it was when the game begins anew.
        [&] { return BringSongs(), mServer.SetSpeed(50'000), true; },
        Player::Click(songs + "2"),
        Player::Read(news, "The musicians are rowing over…"),
        hasBegun,
        Player::Click(songs + "4"),
        Player::Read(news, ""),
        [&] { return isChosen("4") && hasBegun(); },
        Player::Click(songs + "2"),
        Player::Wait(2),
        [&] { return given = mServer.Given(), mServer.SetSpeed(0), restart(); },
        Hear(true),
        [&] { return mServer.Given() - given < fs::file_size(mSongs / "shanty.ogg"); },

        // A damaged one gives way to the harbour's own, and the next choice fetches it anew.
        [&] { return Files::Write(mFolder / "data/songs/shanty.ogg", "no sound"), restart(); },
        Player::Wait(150), // until the last game's music has faded
        Player::Click("Main/LoginPage/Settings"),
        Player::Wait(30),
        [&] { return isChosen("1"); },
        Hear(false),
        Player::Click(songs + "2"),
        Hear(true),

        // Then it stays, without any network.
        [&] { return fs::remove_all(mSongs), restart(); },
        Player::Wait(150), // until the last game's music has faded
        Hear(true),
        Player::Click("Main/LoginPage/Settings"),
        Player::Wait(30),
        Player::Click(songs + "1"),
        Hear(false),

        // It goes on while ships are at sea, and is back after a battle.
        Player::Click(songs + "2"),
        Hear(true),
        Player::Click("Plot/SettingsPage/Panel/Buttons/Back"),
        Player::KnowTheGame(),
        Player::SetSailAs("Ada"),
        Player::ClickEntry("Main/MainPage/obj_SectionRoot/FleetSection/Panel/List", "Evening Star"),
        Player::Wait(150), // until it would have faded
        [&] { return isHeardAtSea = mLevel > 0.3f, true; },
        [] { return LuaGlobalState::Instance().LuaEnv()->Run(BATTLE, "test"), true; },
        [] { return Player::Find("Battle") != nullptr; },
        Hear(false),
        Player::Wait(600),
        Player::Click("Plot/BattlePage/All/Leave"),
        [] { return !Player::Find("Plot/BattlePage"); },
        Player::Wait(150), // until the battle's has faded
        Hear(true),
        [] { return Application::Quit(), true; },
    });
    Play(50'000);
    EXPECT_TRUE(player.IsDone()) << player.Next();
    EXPECT_TRUE(isHeardAtSea);
}
