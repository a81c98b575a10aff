#include "engine/render/Screen.h"
#include "engine/video/MovieImage.h"
#include "tests/client/app/Player.h"
#include "tests/client/app/SampleGame.h"
#include "tests/support/Console.h"

using namespace Engine;

TEST_F(SampleGame, ShowsItsFilmAgain)
{
    SetPlatform("\"leftDangerWidth\": 0", "\"leftDangerWidth\": 9");
    const ExpectedLine refusal("can't play"), toScripts("PlayMediaError"); // of the damaged one, and of none
    const std::string film = "Plot/FilmPage";
    const std::filesystem::path file = std::filesystem::directory_iterator(mFolder / "package/movie")->path();
    const auto seesHarbour = [] { return Player::Find("Start/Camera")->Get<Camera>()->Enabled(); };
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
    Player player({
        Player::Wait(60),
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
        begin(),
        Player::Wait(30),
        [] { return Input::Tell(Stroke{.Key = EKey::ESCAPE}), Input::ReleaseKey(EKey::ESCAPE), true; },
        isOver,
        [&] { return std::filesystem::resize_file(file, 20000), true; }, // damaged
        begin(),
        isOver,
        [&] { return std::filesystem::remove(file); },
        begin(),
        isOver,
        [] { return Application::Quit(), true; },
    });
    Play(1100); // less than the film takes twice
    EXPECT_TRUE(player.IsDone()) << player.Next();
}
