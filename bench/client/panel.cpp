#include "client/app/VesperApp.h"
#include "client/console/UtilsConsole.h"
#include "client/lua/LuaGlobalState.h"
#include "engine/core/Console.h"
#include "support/Frames.h"
#include "support/SampleGame.h"
#include "tests/client/app/Player.h"

using namespace Engine;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;
using Quillmark::Tools::UtilsConsole;
using Quillmark::Vesper::VesperApp;

namespace
{
/// Frames of the sample in turn: without the debug panel, with its entry alone, and while it shows what the game costs.
/// The last one may take 0.3 ms more than the first. Submission doesn't count: the software card draws pixels in it.
class InTurn
{
public:
    explicit InTurn(const char *aWork) : mWork(aWork) {}

    bool operator()()
    {
        constexpr int64_t FRAMES = 12, SETTLING = 4, ROUNDS = 10; // each state lasts so many frames
        const int64_t state = mFrame / FRAMES % 3, frame = mFrame % FRAMES;
        const FrameCost &cost = FrameCost::Last;
        if (frame >= SETTLING) mTimes[state].push_back((cost.Work - cost.Submission) * 1000);
        if (frame == 0) Change(state);
        FrameCost::IsTimed = true;
        if (++mFrame < FRAMES * 3 * ROUNDS) return false;
        const double none = Median(mTimes[0]), entry = Median(mTimes[1]), all = Median(mTimes[2]);
        std::printf(
            "%s: %zu objects; a frame without the panel takes %.3f ms, its entry %.3f ms more, all figures %.3f "
            "ms more (aim 0.3)\n",
            mWork, Objects::Count(), none, entry - none, all - none);
        return true;
    }

private:
    static void Change(int64_t aState)
    {
        UtilsConsole *panel = UtilsConsole::Instance();
        if (aState == 0 && panel) DestroyNow(&panel->Owner());
        if (aState == 1) VesperApp::Instance()->InitUtilsConsole(true);
        if (aState == 2) panel->ToggleMemory();
    }

    const char *mWork;
    int64_t mFrame = 0;
    std::vector<double> mTimes[3];
};

/// Scripts hold nine more for each that there is.
bool AddObjects()
{
    LuaGlobalState::Instance().LuaEnv()->Run("held = {}  for i = 1, " + std::to_string(Objects::Count() * 9 / 2) +
                                                 " do held[i] = Engine.SceneObject('held') end",
                                             "objects");
    return true;
}
}

int main()
{
    Console::Shown = ELine::WARNING;
    SampleGame game({}, 10'000);
    const Player player({Player::KnowTheGame(), Player::SetSailAs("Ada"), Player::Wait(60), InTurn("the sample"),
                         AddObjects, InTurn("ten times as many objects"),
                         []
                         {
                             Application::Quit();
                             return true;
                         }});
    game.Run();
    return player.IsDone() ? EXIT_SUCCESS : EXIT_FAILURE;
}
