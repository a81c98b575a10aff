/*
 * Holds the actions behind the debug panel's buttons: reports, profiling of scripts, log level,
 * resolution and scenes. Most act at once. The profiler's runs on as a coroutine over several
 * frames and then halts the game by setting Time::Scale to 0, which ResumeExecution or the next
 * profiling sets back to 1.
 */
#include "client/console/Shortcuts.h"

#include "client/assets/AssetMgr.h"
#include "client/config/QMConfig.h"
#include "client/console/HeapDumper.h"
#include "client/console/UtilsConsole.h"
#include "client/console/commands/RuntimeConsole.h"
#include "client/core/IApp.h"
#include "client/core/Log.h"
#include "client/core/MainLoop.h"
#include "client/lua/Callbacks.h"
#include "client/lua/LuaGlobalState.h"
#include "engine/assets/AssetBundle.h"
#include "engine/coding/ParseNumber.h"
#include "engine/core/Console.h"
#include "engine/core/Time.h"
#include "engine/render/Surface.h"
#include "engine/scene/Scene.h"

using namespace Engine;
using Quillmark::AssetManager::AssetReferencePtr;
using Quillmark::Config::QMConfig;
using Quillmark::Framework::AssetManager::AssetMgr;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;
using Quillmark::RuntimeConsoleLite::RuntimeConsole;
using Quillmark::Tools::UtilsConsole;

namespace Quillmark::Framework
{

namespace
{
constexpr const char *PROFILER = "luaprof";

/// The profiler of the scripts that run. None, with a warning, if they have no such thing.
LuaTable FindProfiler()
{
    LuaTable profiler;
    try
    {
        LuaEnvironment *scripts = LuaGlobalState::Instance().LuaEnv();
        if (!scripts) throw std::runtime_error("there are no scripts");
        const std::vector<Value> results = scripts->Run("return (require 'luaprof')", PROFILER);
        // A result of another type is only warned about, and the caller gets an empty table, which
        // it must test for.
        if (!results.front().To(TypeOf<LuaTable>(), &profiler) || !profiler)
            Log::Warn(std::string("invalid profiler in: ") + PROFILER);
    }
    catch (const std::exception &error)
    {
        Log::Warn(std::string("not found profiler in: ") + PROFILER + ": " + error.what());
    }
    return profiler;
}

// Takes the table by value, as the coroutine outlives the call that starts it.
Routine ProfileNextFrames(LuaTable aProfiler, int32_t aCount)
{
    const auto start = aProfiler.Get<LuaIntegration::ActionVoid>("start"),
               stop = aProfiler.Get<LuaIntegration::ActionVoid>("stop");
    const auto report = aProfiler.Get<LuaIntegration::FuncString>("report");
    // All three are checked before anything starts, so that a profiler which could not be stopped
    // is never set going.
    if (!start || !stop || !report)
    {
        Log::Warn(std::string(PROFILER) + " needs the functions start, stop and report");
        co_return;
    }
    // Measures from the end of one frame to the end of another. With a count of 1, that is from
    // the end of this frame to the end of the next, so exactly one whole frame.
    co_await EndOfFrame();
    start();
    for (int32_t frame = 0; frame < aCount; ++frame) co_await NextFrame();
    co_await EndOfFrame();
    if (!aProfiler) co_return; // the game was restarted
    stop();
    Console::Info("Lua profiler: \n" + report());
    if (aCount == 1)
        Console::Info("That was one frame. If only some are slow, write 300 into the panel's field first: so many "
                      "are measured.");
    Console::Info("The game stands still until ResumeExecution, or a higher speed.");
    Time::Scale = 0;
    RuntimeConsole::SetVisible(true);
}
}

void Shortcuts::AddCommonShortcuts()
{
    const Color yellow(1, 0.92156863f, 0.015686275f);
    // Fits an action without parameters to the panel's callback, which also brings the field's
    // text and the button.
    const auto add = [](const char *aLabel, void (*aAction)())
    {
        UtilsConsole::AddShortcut(
            aLabel, [aAction](const std::string &, Button *) { aAction(); }, false, false);
    };

    const auto warn = [](const std::string &, Button *) { IApp::Current().MemoryWarningReceived(); };
    UtilsConsole::AddShortcut("MemoryWarning\n(打印Vardo对象)", warn, yellow, false, false);
    add("资源使用统计",
        []
        {
            ReportAssetUsage();
            RuntimeConsole::SetVisible(true); // it shows the report
        });
    add("开启资源内存显示", [] { UtilsConsole::Instance()->ToggleMemory(); });
    add("HeapDump",
        []
        {
            HeapDumper::Create(true);
            RuntimeConsole::SetVisible(true);
        });
}

void Shortcuts::LuaProfilerFrame(const std::string &aParams, Button *)
{
    // An earlier report may have left the game halted; the frames to be measured should run at
    // normal speed.
    Time::Scale = 1;
    MainLoop *loop = MainLoop::Instance();
    const LuaTable profiler = FindProfiler();
    // "300" measures 300 frames. Text without a number, 0 and negative numbers all give 1.
    if (profiler && loop)
        loop->Start(ProfileNextFrames(profiler, std::max(ParseNumber<int32_t>(aParams).value_or(1), 1)));
}

void Shortcuts::ResumeExecution(const std::string &, Button *) { Time::Scale = 1; }

void Shortcuts::ChangeLogLevel(const std::string &aParams, Button *aButton)
{
    const auto number = ParseNumber<int32_t>(aParams);
    for (int32_t level = 0; level <= int32_t(Log::LogLevel::None); ++level)
    {
        // A name or a number will do, but the last level, None, goes by its name alone. Text that
        // fits no level changes nothing.
        if (aParams != Log::LEVELS[level] && (number != level || level == int32_t(Log::LogLevel::None))) continue;
        // Also for the next game, whose start may be what one looks for.
        QMConfig::ChosenLogLevel = Log::LogLevel(level);
        Log::OutputLevel = Log::LogLevel(level);
        Console::Enabled = true; // a game that began with "None" has switched it off
        // The button may be null or have no label; the level is set all the same.
        Label *label = aButton ? aButton->Owner().GetBelow<Label>() : nullptr;
        if (label) label->SetText("LogLevel:" + std::string(Log::LEVELS[level]));
    }
}

void Shortcuts::SetResolution(const std::string &aParams, Button *)
{
    constexpr const char *BORDERS = " x,";
    // "1280x720" has its border at 4 and the height from 5 on. Without a border the whole text is
    // the width.
    const size_t border = std::min(aParams.find_first_of(BORDERS), aParams.size());
    // Kept within the text, as substr throws its own exception for a start beyond the end.
    const size_t begin = std::min(border + 1, aParams.size());
    const auto width = ParseNumber<int32_t>(aParams.substr(0, border)),
               height = ParseNumber<int32_t>(aParams.substr(begin, aParams.find_first_of(BORDERS, begin) - begin));
    // An empty optional compares as less than 0, so this also catches a side that is missing or no
    // number. "1280 x 720" fails too, since nothing stands between its first two borders.
    if (width <= 0 || height <= 0) throw std::invalid_argument("\"" + aParams + "\" is no resolution such as 1280x720");
    if (Surface *surface = Surface::Current()) surface->FillScreen(*width, *height);
}

void Shortcuts::ShortcutLoadScene(const std::string &aParams, Button *)
{
    static AssetReferencePtr current; // the scene's pictures are there as long as somebody holds it
    // Fetched before anything is left, so if this throws, the current scene and its pictures stay
    // as they are.
    const AssetReferencePtr next = AssetMgr::Instance->LoadSceneAssetSync(aParams, 0);
    Scene::OnLeave = nullptr; // the game ends: its scripts know nothing of that scene
    AssetBundle::LoadScene(aParams);
    // Only now are the previous scene's assets let go, so what both scenes use is held throughout.
    current = next;
}

void Shortcuts::ReportAssetUsage() { AssetMgr::Instance->ReportAssetsUsage(); }
}
