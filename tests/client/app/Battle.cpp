/*
 * Fights the battle for the last lair of the sample game and checks how it ends and what it leaves
 * behind. A Player is made with its steps before Play runs the game, and goes on once a step
 * returns true, so the lambdas look for objects only when their turn comes. Begin wins the other
 * lairs by script and opens the battle page; TakeChest waits for the chest and sets time back to
 * its normal pace. What the steps note in locals is checked after Play.
 */
#include "client/app/VesperApp.h"
#include "client/lua/LuaGlobalState.h"
#include "client/ui/widgets/LifebarMesh.h"
#include "client/world/battle/BattleManager.h"
#include "engine/core/Time.h"
#include "engine/render/Light.h"
#include "engine/render/SceneLight.h"
#include "tests/client/app/Player.h"
#include "tests/client/app/SampleGame.h"

using namespace Engine;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;
using Quillmark::Framework::UI::LifebarMesh;

namespace
{
// The result lets a step end with this call.
bool Run(const std::string &aScript)
{
    LuaGlobalState::Instance().LuaEnv()->Run(aScript, "test");
    return true;
}
/// For the last lair of all.
Player::Step Begin()
{
    return []
    {
        // Ports 2 to #ports - 1 are won first: with five ports these are 2, 3 and 4, and the
        // battle is for the fifth.
        return Run(R"lua(
            local ports = require("Game.Sea").ports
            for i = 2, #ports - 1 do require("Game.Chart").win(ports[i]) end
            require("Framework.Pages").open("BattlePage", ports[#ports], Quillmark.UI.EUILay.PLOT)
        )lua");
    };
}
/// What the pirates leave, once the battle is out of sight.
Player::Step TakeChest()
{
    // In the first step && changes the pace only once the page is there, and the comma makes the
    // step true whatever was assigned.
    return Player::InTurn({
        [] { return Player::Find("Plot/ChestPage") && (Time::Scale = 1, true); },
        Player::Wait(60),
        Player::Click("Plot/ChestPage/Panel/Take"),
        Player::Wait(60),
    });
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
    std::string word;
    std::vector<float> lives; // of the captain's three ships, and of the pirates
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
            const SceneObject *page = Player::Find("Plot/BattlePage/All");
            // Without a battle the step ends; with a battle but no page it goes on waiting. So the
            // values noted in the last call remain for the checks. The step before has waited for
            // the battle, or this one could end before it began.
            if (!battle || !page) return !battle;
            sunk = std::max(sunk, battle->dieEnemyCount);
            word = page->GetBelow<Label>(true)->Text();
            // Filled anew in each call, so that the bars of one moment remain, not those of the
            // whole battle.
            lives.clear();
            for (const auto *bar : page->GetAllBelow<LifebarMesh>(true)) lives.push_back(bar->mBloodValue);
            return false;
        },
        TakeChest(),
        Player::Click("Plot/RankPage/Panel/Leave"),
        Player::Wait(180), // until it has told how many coins there were
        note,
        Begin(), // at once
        Player::Wait(90),
        [] { return Player::Find("Battle") && !Player::Find("Main/MainPage"); },
        Player::Click("Plot/BattlePage/All/Leave"),
        TakeChest(),
        note,
        [] { return Application::Quit(), true; },
    });
    Play(1200); // the second battle would take longer by itself
    // It has to stop here if the player got stuck, as after[1] exists only once the second note
    // has run.
    ASSERT_TRUE(player.IsDone());
    EXPECT_EQ(sunk, 4);
    EXPECT_EQ(word, "The sea is ours!");
    ASSERT_EQ(lives.size(), 7);
    // Seven bars are three ships and four pirates: 0 to 2 must have life left and 3 to 6 none,
    // which agrees with the four sunk.
    for (size_t i = 0; i < lives.size(); ++i) EXPECT_EQ(lives[i] > 0, i < 3) << "ship " << i << " has " << lives[i];
    EXPECT_EQ(after[0], after[1]);
    // Equality would also hold if both battles left the same trace, so the text itself is checked
    // too.
    EXPECT_NE(after[0].find("cameras: Harbour Start UIBaseRoot, lights: 1, a sky, the fleet"), std::string::npos)
        << after[0];
}

TEST_F(SampleGame, ShowsHowItsStoryEndsAlsoToWhoSkipsTheLastBattle)
{
    const std::string page = "Plot/BattlePage/All/";
    // The Leave during the fireworks must not close the battle: if it did, the search for them
    // after 150 frames would never succeed, and the player would not be done.
    Player player({
        Player::KnowTheGame(),
        Player::SetSailAs("Ada"),
        [] { return Player::Find("Main/MainPage") != nullptr; },
        []
        {
            // With :: because testing::Test has a Run of its own, which would be found first in
            // here. The script asks before each win, so isLast must not turn true until all the
            // others are won.
            return ::Run(R"lua(
                local Chart, ports = require("Game.Chart"), require("Game.Sea").ports
                local last = ports[#ports]
                for i = 2, #ports - 1 do
                    assert(not Chart.isLast(last), "it isn't")
                    Chart.win(ports[i])
                end
                assert(Chart.isLast(last), "it is")
            )lua");
        },
        Begin(),
        [] { return Player::Find("Battle") != nullptr; },
        Player::Click(page + "Leave"), // before the pirates have arrived
        Player::Read(page + "Word/Text", "The sea is ours!"),
        [] { return Player::Find("Battle/Fireworks") && !Player::Find("Battle/Pirates"); },
        Player::Click(page + "Leave"), // does nothing yet
        Player::Wait(150),
        [] { return Player::Find("Battle/Fireworks") != nullptr; },
        Player::Click(page + "Leave"),
        TakeChest(),
        [] { return Application::Quit(), true; },
    });
    Play(900);
    EXPECT_TRUE(player.IsDone()) << player.Next();
}

TEST_F(SampleGame, RestartsAmidABattle)
{
    // After the restart the battle must be gone and the main camera must hang below Start again;
    // otherwise a step stays false until the frames run out.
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
    EXPECT_TRUE(player.IsDone()) << player.Next();
}
