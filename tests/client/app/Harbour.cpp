/*
 * Plays the game from its first scene and checks what can be seen of it: ships and buildings in
 * the harbour, the fading first picture, a restart and a reopened scene. The tests hand a Player
 * its steps and then call Play, during which the steps run in order. A condition that returns
 * false is asked again, so conditions serve as waits. Two tests also look at the pictures as they
 * are drawn.
 */
#include "client/lua/LuaGlobalState.h"
#include "client/ui/widgets/VesperAppBgTrans.h"
#include "engine/assets/AssetBundle.h"
#include "engine/render/Surface.h"
#include "engine/scene/Scene.h"
#include "engine/ui/CanvasGroup.h"
#include "tests/client/app/Player.h"
#include "tests/client/app/SampleGame.h"

#include <algorithm>

using namespace Engine;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;

namespace
{
/// Whether it is switched on, and in view.
bool IsSeen(const std::string &aThing)
{
    const SceneObject *object = Player::Find("Harbour/" + aThing);
    if (!object) return false;
    const auto *camera = Player::Find("Start/Camera")->Get<Camera>();
    // The view runs from 0 to 1 both ways, and what is tested is the object's position alone: with
    // x = 1.02 it counts as unseen, even if part of it still reaches into the picture.
    const Vector3 place = camera->WorldToViewport(object->Transform().Position());
    return place.x > 0 && place.x < 1 && place.y > 0 && place.y < 1;
}

Player::Step Do(const std::string &aScript)
{
    // Copies the script, since the step runs long after the argument is gone. It returns true at
    // once, so the script runs a single time.
    return [=]
    {
        // Company is local to each script. What a later step needs has to be a global, as flagship
        // is in the harbour test.
        LuaGlobalState::Instance().LuaEnv()->Run("local Company = require('Game.Company') " + aScript, "test");
        return true;
    };
}
}

TEST_F(SampleGame, ShowsWhatTheCompanyHasInItsHarbour)
{
    const std::string flagship = "Berth/eveningStar", other = "Lane/teacup";
    const std::vector<std::string> buildings{"Islands/lamp", "Islands/dock", "Islands/warehouse"};
    Player player({
        Player::KnowTheGame(),
        Player::SetSailAs("Ada"),
        [] { return Player::Find("Main/MainPage") != nullptr; },
        [=] { return IsSeen(flagship) && !IsSeen(other) && std::ranges::none_of(buildings, IsSeen); },
        Do("Company.earn(60000) for _, offer in ipairs(Company.yard) do for _, work in ipairs(offer.works) do\n"
           "    if work.part == 'forHarbour' or work.name == 'teacup' then Company.build(work) end end end"),
        [=] { return std::ranges::all_of(buildings, IsSeen); },
        Do("for _, ship in ipairs(Company.ships) do if ship.name == 'teacup' then Company.send(ship) end end"),
        [=] { return IsSeen(other) && IsSeen(flagship); },
        [=] { return !IsSeen(other); }, // she has passed
        Do("flagship = require('Framework.Tables').Ship[1] Company.send(flagship) flagship.left = 1000"),
        [=] { return !Player::Find("Harbour/" + flagship); },
        [] { return Surface::Current()->Resize(300, 72), true; }, // nobody waits beyond the edge
        Player::Wait(2),
        [=]
        {
            // Checked once, after the wait. Returned as a condition it would be asked again until
            // it held, and a ship that was seen at first would go unnoticed.
            EXPECT_FALSE(IsSeen(flagship));
            return true;
        },
        Do("Company.land(flagship)"),
        [=] { return IsSeen(flagship); },
        [] { return Application::Quit(), true; },
    });
    Play(4000);
    EXPECT_TRUE(player.IsDone()) << player.Next();
}

TEST_F(SampleGame, ShowsNoEdgesWhileItsFirstPictureFades)
{
    // 160 * 7 / 8 = 140, so the loop below compares each of the rows 138 to 141 with the one after
    // it, in column 86.
    constexpr int32_t WIDTH = 90, HEIGHT = 160, EDGE = HEIGHT * 7 / 8; // up to which it reaches
    int32_t sharpest = 0, fading = 0;
    const auto look = [&]
    {
        const SceneObject *loading = Player::Find("Loading");
        if (!loading || !loading->IsActiveInScene() || loading->Get<CanvasGroup>()->Alpha > 0.9f) return;
        ++fading;
        const Picture picture = Surface::Current()->Read();
        for (int32_t row = EDGE - 2; row < EDGE + 2; ++row)
            sharpest = std::max(sharpest, std::abs(picture.At(WIDTH - 4, row).r - picture.At(WIDTH - 4, row + 1).r));
    };
    // Kept under a name because On and Off have to be given the same delegate.
    const Delegate<void()> watch = look;
    Frame::On(EPhase::DRAWN, watch);
    Play(60, WIDTH, HEIGHT);
    // The delegate refers to locals of this test, so it has to be off before they go.
    Frame::Off(EPhase::DRAWN, watch);
    // At least 11 looks are needed: sharpest starts at 0, so the next line would hold even if no
    // picture had been examined.
    EXPECT_GT(fading, 10);
    EXPECT_LT(sharpest, 12);
}

TEST_F(SampleGame, IsNeverBlankWhileItBeginsAnew)
{
    int32_t blank = 0;
    const auto look = [&]
    {
        const Picture picture = Surface::Current()->Read();
        // Adds 1 for a picture whose pixels all equal its first one.
        blank += std::ranges::all_of(picture.Pixels(), [&](const Pixel &aPixel) { return aPixel == picture.At(0, 0); });
    };
    const Delegate<void()> watch = look;
    // Hooked up before Play, so that the pictures of the first start count as well as those after
    // leaving.
    Frame::On(EPhase::DRAWN, watch);
    Player player({
        Player::KnowTheGame(),
        Player::SetSailAs("Ada"),
        Player::Click("Main/MainPage/Top/Settings"),
        Player::Wait(30),
        Player::Click("Plot/SettingsPage/Panel/Buttons/Leave"),
        Player::Wait(30),
        Player::Click("Attention/PopupPage/Panel/Buttons/1"),
        [] { return Player::Find("Main/LoginPage") != nullptr; },
        Player::Wait(40),
        [] { return Application::Quit(), true; },
    });
    Play(1000);
    Frame::Off(EPhase::DRAWN, watch);
    EXPECT_TRUE(player.IsDone()) << player.Next();
    EXPECT_EQ(blank, 0);
}

TEST_F(SampleGame, ShowsItselfWhenItsFirstSceneIsOpenedOnceMore)
{
    using Quillmark::Vesper::VesperAppBgTrans;
    const auto loads = [] { return FindFirst<VesperAppBgTrans>() != nullptr; };
    // After the second LoadScene, loads has to come before !loads(): the latter is still true from
    // the round before and would let the player pass before loading had begun.
    const Player player({
        [] { return Player::Find("Main/LoginPage") != nullptr; },
        [] { return AssetBundle::LoadScene("Resources/start.scene"), true; }, // amid loading
        [=] { return !loads(); },
        Do("require('UI.FilmPage').open()"), // which hears nothing of the end: all that it could call has ended
        [] { return Player::Find("Plot/FilmPage") != nullptr; },
        Do("Engine.AssetBundle.LoadScene('Resources/start.scene')"),
        loads,
        [=] { return !loads(); },
        [] { return Player::Find("Main/LoginPage") != nullptr; },
        [] { return Application::Quit(), true; },
    });
    Play(1000);
    EXPECT_TRUE(player.IsDone()) << player.Next();
}
