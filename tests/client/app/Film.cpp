/*
 * Plays the film of the sample game from start to end in several ways: left alone under a click,
 * skipped, closed with the escape key while time is halted, then damaged, and finally deleted. The
 * steps run in order and share the film file, the sound settings and the time scale, so a step
 * relies on what those before it have set. A listener on the mixer measures how loud the music is.
 */
#include "engine/audio/SoundEngine.h"
#include "engine/core/Time.h"
#include "engine/render/Screen.h"
#include "engine/video/MovieImage.h"
#include "tests/client/app/Player.h"
#include "tests/client/app/SampleGame.h"
#include "tests/support/Console.h"

using namespace Engine;

TEST_F(SampleGame, ShowsItsFilmAgain)
{
    // A danger width of 9 on the left gives the screen a notch, which the film's picture has to
    // ignore.
    SetPlatform("\"leftDangerWidth\": 0", "\"leftDangerWidth\": 9");
    const ExpectedLine refusal("can't play"), toScripts("PlayMediaError"); // of the damaged one, and of none
    const std::string film = "Plot/FilmPage";
    const std::filesystem::path file = std::filesystem::directory_iterator(mFolder / "package/movie")->path();
    const auto seesHarbour = [] { return Player::Find("Start/Camera")->Get<Camera>()->Enabled(); };
    // Each call copies the four unused steps into a new step with its own counter, so that a later
    // film starts again from the first click. Once it has returned true it must not be called
    // again, as the counter is then past the last step.
    const auto begin = [&, steps = std::vector{Player::Click("Main/LoginPage/Settings"), Player::Wait(30),
                                               Player::Click("Plot/SettingsPage/Panel/Story"),
                                               Player::Step([=] { return Player::Find(film) != nullptr; })}]
    {
        return [=, next = size_t(0)]() mutable
        {
            if (steps[next]()) ++next;
            return next == steps.size();
        };
    };
    const auto isOver = [=] { return !Player::Find(film) && seesHarbour(); };
    float loudest = 0;
    // It has a name so that the same delegate can be taken off again, which must happen before the
    // test returns: it writes to a local variable.
    const Delegate<void(std::span<const Sample>)> listener = [&](std::span<const Sample> aSamples)
    {
        for (const Sample &sample : aSamples) loudest = std::max(loudest, std::abs(sample.Left));
    };
    SoundEngine::OnMixed += listener;
    // The peak is set back first, so that only the wait that follows counts.
    const auto hear = [&] { return Player::InTurn({[&] { return loudest = 0, true; }, Player::Wait(60)}); };
    Player player({
        Player::Wait(60),
        [] { return SoundEngine::SetParameter("Sound_Volume", 0), SoundEngine::MuteMusic(true), true; },
        begin(),
        [&]
        {
            const MoviePlayer *movie = Player::Find(film + "/Picture")->Get<MovieImage>()->Player();
            return movie && movie->Size() == Vector2(1280, 720) && !seesHarbour();
        },
        [&]
        {
            const auto corners = Player::Find(film + "/Picture")->MakeRect().Corners();
            const Camera *camera = Canvas::CameraAt(*Player::Find(film));
            EXPECT_NEAR(ScreenPoint::FromWorld(corners[0], camera).x, 0, 0.5) << "it doesn't reach below the notch";
            EXPECT_NEAR(ScreenPoint::FromWorld(corners[2], camera).x, Screen::Width(), 0.5);
            return true;
        },
        Player::Click(film), // an idle finger
        Player::Wait(40),
        [=]
        {
            EXPECT_FALSE(isOver());
            return true;
        },
        Player::Click(film + "/Skip"),
        Player::Wait(40), // it fades away
        [=]
        {
            EXPECT_TRUE(isOver());
            return true;
        },
        hear(),
        [&]
        {
            EXPECT_EQ(loudest, 0) << "the player wants no music";
            return SoundEngine::MuteMusic(false), true;
        },
        hear(),
        [&]
        {
            EXPECT_GT(loudest, 0.01);
            return Time::Scale = 0, true; // a halted game has films too
        },
        begin(),
        [=] { return !seesHarbour(); }, // for it fills the screen
        [] { return Input::Tell(Stroke{.Key = EKey::ESCAPE}), Input::ReleaseKey(EKey::ESCAPE), true; },
        isOver,
        [] { return Time::Scale = 1, true; },
        [&] { return std::filesystem::resize_file(file, 20000), true; }, // damaged
        begin(),
        isOver,
        [&] { return std::filesystem::remove(file); },
        begin(),
        isOver,
        [] { return Application::Quit(), true; },
    });
    Play(1100); // less than the film takes twice
    SoundEngine::OnMixed -= listener;
    EXPECT_TRUE(player.IsDone()) << player.Next();
}
