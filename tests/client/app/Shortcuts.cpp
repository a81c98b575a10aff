#include "client/console/Shortcuts.h"

#include "client/app/Player.h"
#include "client/app/SampleGame.h"
#include "client/app/VesperApp.h"
#include "client/console/UtilsConsole.h"
#include "client/core/Log.h"
#include "client/lua/LuaGlobalState.h"
#include "engine/core/Time.h"
#include "engine/render/Screen.h"
#include "support/Console.h"

using namespace Engine;
using Quillmark::Framework::Log;
using Quillmark::Framework::Shortcuts;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;
using Quillmark::Vesper::VesperApp;

namespace
{
class ShortcutButtons : public SampleGame
{
protected:
    ShortcutButtons() { Console::OnLine += mListener; }
    ~ShortcutButtons() override { Console::OnLine -= mListener; }

    static Player::Step Do(std::function<void()> aWork)
    {
        return [=] { return aWork(), true; };
    }
    static Player::Step Run(const std::string &aScript)
    {
        return Do([=] { LuaGlobalState::Instance().LuaEnv()->Run(aScript, "Game/Gulls.lua"); });
    }
    /// A finger on the panel's button, then until the log has such a line.
    Player::Step Press(const std::string &aLabel, const std::string &aLine)
    {
        return [=, this, isPressed = false]() mutable
        {
            if (isPressed) return Heard(aLine) != nullptr;
            for (const auto *label : Player::Find("UtilsConsole/content/shortcuts")->GetAllBelow<Label>())
                if (label->Text() == aLabel)
                {
                    mLines.clear();
                    const auto corners = label->Owner().MakeRect().Corners();
                    Player::Tap(Vector2(corners[0] + corners[2]) * 0.5f);
                    isPressed = true;
                }
            return false;
        };
    }
    const std::string *Heard(const std::string &aPart) const
    {
        const auto found = std::ranges::find_if(mLines, [&](const std::string &aLine)
                                                { return aLine.find(aPart) != std::string::npos; });
        return found == mLines.end() ? nullptr : &*found;
    }

    std::vector<std::string> mLines;

private:
    const Delegate<void(const std::string &, const std::string &, ELine)> mListener =
        [this](const std::string &aText, const std::string &, ELine) { mLines.push_back(aText); };
};
}

TEST_F(ShortcutButtons, FindASlowScriptByItsName)
{
    std::string report;
    float speed = -1;
    Player player({
        Player::Wait(60),
        Run(R"lua(local Day = require("Game.Day")
                  local update = Day.update
                  local function countGulls() for _ = 1, 1000000 do end end
                  function Day.update() countGulls() update() end)lua"),
        Do([] { VesperApp::Instance()->InitUtilsConsole(true); }),
        Do([] { Quillmark::Tools::UtilsConsole::Instance()->Toggle(true); }),
        Player::Wait(3),
        Press("LuaProfilerFrame", "Lua profiler"),
        Do([&] { report = *Heard("Lua profiler"); }),
        Do([&] { speed = std::exchange(Time::Scale, 1); }),
    });
    Play(2000);
    EXPECT_TRUE(player.IsDone());
    EXPECT_EQ(report, "");
    EXPECT_EQ(speed, 0);
}
