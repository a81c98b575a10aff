#include "client/app/Player.h"
#include "client/app/SampleGame.h"
#include "client/app/VesperApp.h"
#include "client/lua/LuaGlobalState.h"
#include "client/world/battle/BattleManager.h"
#include "engine/core/Time.h"
#include "engine/render/Light.h"
#include "engine/render/SceneLight.h"

using namespace Engine;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;

namespace
{
bool Run(const std::string &aScript)
{
    LuaGlobalState::Instance().LuaEnv()->Run(aScript, "test");
    return true;
}
Player::Step Begin()
{
    return [] { return Run("won = won or 0; require('Game.Battle').begin(function() won = won + 1 end)"); };
}
/// Until so many battles have been won.
Player::Step Win(int32_t aCount)
{
    return [=] { return LuaGlobalState::Globals().Get<int32_t>("won") == aCount && !Player::Find("Plot/BattlePage"); };
}
/// All that a battle changes, and what there is besides.
std::string Surroundings()
{
    std::string found = std::to_string(Objects::Count()) + " objects, cameras:";
    for (const Camera *camera : Camera::Active()) found += " " + camera->Transform().Parent()->Name();
    found += ", lights: " + std::to_string(Light::Active().size());
    if (SceneLight::Values().Skybox) found += ", a sky";
    if (Player::Find("Main/MainPage/obj_SectionRoot/FleetSection")) found += ", the fleet";
    return found;
}
}

TEST_F(SampleGame, FightsAtSeaAndLeavesNoTrace)
{
    std::vector<std::string> after;
    const auto note = [&] { return after.push_back(Surroundings()), true; };
    int32_t sunk = 0;
    Player player({
        Player::KnowTheGame(),
        Player::SetSailAs("Ada"),
        [] { return Player::Find("Main/MainPage/obj_SectionRoot/FleetSection") != nullptr; },
        Player::Wait(60),
        Begin(),
        [] { return Player::Find("Battle") && (Time::Scale = 15, true); },
        [&]
        {
            const BattleManager *battle = BattleManager::Instance();
            if (battle) sunk = std::max(sunk, battle->dieEnemyCount);
            return !battle;
        },
        Win(1),
        [] { return Time::Scale = 1, true; },
        Player::Wait(60),
        note,
        Begin(), // at once
        Begin(), // twice, as impatient players do
        Player::Wait(90),
        [] { return Player::Find("Battle") && !Player::Find("Main/MainPage"); },
        Player::Click("Plot/BattlePage/Leave"),
        Win(2),
        Player::Wait(60),
        note,
        [] { return Application::Quit(), true; },
    });
    Play(1200); // the second battle would take longer by itself
    ASSERT_TRUE(player.IsDone());
    EXPECT_EQ(sunk, 4);
    EXPECT_EQ(after[0], after[1]);
    EXPECT_NE(after[0].find("cameras: Harbour Start UIBaseRoot, lights: 1, a sky, the fleet"), std::string::npos)
        << after[0];
}

TEST_F(SampleGame, RestartsAmidABattle)
{
    Player player({
        Player::KnowTheGame(),
        Player::SetSailAs("Ada"),
        [] { return Player::Find("Main/MainPage/obj_SectionRoot/FleetSection") != nullptr; },
        Begin(),
        [] { return Player::Find("Battle") != nullptr; },
        Player::Wait(100),
        [] { return Quillmark::Vesper::VesperApp::Instance()->RestartGame(), true; },
        [] { return Player::Find("Main/LoginPage") != nullptr; },
        [] { return !Player::Find("Battle") && Camera::Main()->Transform().Parent()->Name() == "Start"; },
        [] { return Application::Quit(), true; },
    });
    Play(2000);
    EXPECT_TRUE(player.IsDone());
}
