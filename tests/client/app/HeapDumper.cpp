/*
 * Lets a Lua table grow between two heap reports and checks that the later one names it, both
 * among the sums and among the new objects.
 */
#include "client/console/HeapDumper.h"

#include "client/lua/LuaGlobalState.h"
#include "engine/scene/Frame.h"
#include "tests/client/app/Player.h"
#include "tests/client/app/SampleGame.h"

using namespace Engine;
using Quillmark::Framework::HeapDumper;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;

TEST_F(SampleGame, NamesALeakInItsSecondReport)
{
    const auto run = [](const char *aScript)
    { return [=] { return LuaGlobalState::Instance().LuaEnv()->Run(aScript, "test"), true; }; };
    const auto report = [] { return HeapDumper::Create(true), true; };
    // The empty table is there before the first report, so what the second finds is its growth by
    // 3000 entries.
    Player player({[] { return Player::Find("Main/LoginPage") != nullptr; }, Player::Wait(30),
                   run("require('Game.Company').visits = {}"), report,
                   run("for i = 1, 3000 do table.insert(require('Game.Company').visits, { at = i }) end"), report,
                   [] { return Application::Quit(), true; }});
    Play(1000);
    ASSERT_TRUE(player.IsDone());

    std::string latest; // both may have been written in the same second, and so to the same file
    // A directory is listed in no particular order, hence the greatest name.
    for (const auto &file : std::filesystem::directory_iterator(mFolder / "data/Log"))
        if (file.path().filename().string().starts_with("hostenv_heap_"))
            latest = std::max(latest, file.path().string());
    const std::string text = Files::ReadText(latest);
    const size_t sums = text.find("\nassembly:") + 1, first = text.find('\n', sums) + 1;
    // Looks at just the first line below the heading, so the leak has to lead the sums.
    EXPECT_NE(text.substr(first, text.find('\n', first) - first).find("][Lua]Game.Company.visits [+"), text.npos);
    // Without the heading the search would start at npos and find nothing, which fails too.
    EXPECT_NE(text.find("[Lua]Game.Company.visits[3000] [] ", text.find("----new:")), text.npos);
}
