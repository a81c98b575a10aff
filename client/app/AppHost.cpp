/*
 * Carries a game from its start to its end. Creating the host prepares console, assets and
 * settings; `OnStart` goes on to `Init` unless asset packs are still awaited, and `BeginParts`
 * with `BeginScripts` brings up the services and binds the functions of the scripts' application
 * table. Once `mInited` is set, the frame methods pass control to those functions. `Clear` ends
 * the parts in stages of `GameEnd`, and `CloseLua` in it drops the bound functions before the
 * scripts' own stage runs.
 */
#include "client/app/AppHost.h"

#include "client/assets/AssetMgr.h"
#include "client/assets/AssetStatistics.h"
#include "client/assets/instances/AssetManager.h"
#include "client/audio/AudioMgr.h"
#include "client/audio/SoundFiles.h"
#include "client/audio/SoundManager.h"
#include "client/config/QMConfig.h"
#include "client/console/Shortcuts.h"
#include "client/console/SimpleProfiler.h"
#include "client/console/UtilsConsole.h"
#include "client/console/commands/RuntimeConsole.h"
#include "client/core/LogFile.h"
#include "client/lua/LuaGlobalState.h"
#include "client/net/NetworkMgr.h"
#include "client/objects/ParallelTransPlace.h"
#include "client/sdk/Downloader.h"
#include "client/sdk/QuillMarkSDKManager.h"
#include "client/sdk/SDKLoom.h"
#include "client/ui/input/InputInterface.h"
#include "client/update/ObbHandle.h"
#include "client/video/VideoPlayManager.h"
#include "engine/core/Describe.h"
#include "engine/core/Time.h"
#include "engine/render/ShaderValues.h"
#include "engine/scene/GameEnd.h"
#include "engine/scene/Scene.h"

#include <chrono>

using namespace Engine;
using namespace Quillmark::Framework;
using Assets::Scripts::Vesper::Framework::Util::SimpleProfiler;
using Quillmark::AssetTool::AssetStatistics;
using Quillmark::Config::QMConfig;
using Quillmark::Framework::AssetManager::AssetMgr;
using Quillmark::Framework::Config::StartConfig;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;
using Quillmark::Framework::Net::NetworkMgr;
using Quillmark::Game::ObbHandle;
using Quillmark::Game::Shared::AudioMgr;
using Quillmark::GD::Video::VideoPlayManager;
using Quillmark::Tools::UtilsConsole;
using SDK::QuillMarkSDKManager;
using Instances = ResourceManager::AssetManager;

namespace Quillmark::Vesper
{
static const auto description =
    Describe<AppHost, Component>("Quillmark.Vesper.AppHost")
        .Members<&AppHost::isSceneSimulator, &AppHost::sceneId, &AppHost::InitUtilsConsole,
                 &AppHost::executeLuaUpdateTime, &AppHost::releaseMemoryTime, &AppHost::RestartGame, &AppHost::Clear,
                 &AppHost::DispatchToLuaInt, &AppHost::DispatchToLuaString, &AppHost::MemoryWarningReceived,
                 &AppHost::ReleaseMemory, &AppHost::OnQuit, &AppHost::GameStartLog>()
        .Property<&AppHost::Instance>();

namespace
{
/// One step of the start, between two lines that tell how long it took. Should it fail, the others go on.
template <class F>
void Step(const std::string &aName, F &&aStep)
{
    AppHost::GameStartLog("StartGame " + aName + " start ");
    Guard(aName, aStep);
    // Comes after a failure too, as the result of `Guard` is not looked at: an end line does not
    // prove that the step worked.
    AppHost::GameStartLog("StartGame " + aName + " end ");
}

/// One step of a restart. Should it fail, the others go on: the game must begin anew.
template <class F>
void Finish(const std::string &aName, F &&aStep)
{
    // Unlike in `Step`, the line is written only on success, so a missing one points to the step
    // that failed.
    if (Guard(aName, aStep)) Console::Info(aName + " sucess");
}

void InitAssets()
{
    if (!AssetMgr::Instance) AssetMgr::InitOnLaunch(); // the manager stays through all scenes
}

/// The usual ones, and those that find a slow script.
void AddShortcuts()
{
    Shortcuts::AddCommonShortcuts();
    UtilsConsole::AddShortcut("LuaProfilerFrame", &Shortcuts::LuaProfilerFrame, false, false);
    UtilsConsole::AddShortcut("ResumeExecution", &Shortcuts::ResumeExecution, false, false);
}

void InitSound()
{
    AudioMgr::Instance().Init();
    for (const std::string bank : {"SFX_bank", "Setting_bank", "Music_bank", "C_tongyong_bank"})
        if (SoundFiles::Has(bank + ".bank")) SoundManager::Instance().PreLoad(bank); // games need not have all banks
    // Looked for after the preloads. A game without this event starts with no music from here.
    if (SoundEngine::HasEvent("Play_music")) SoundManager::Instance().PlayMusic("Play_music");
}
}

void AppHost::GameStartLog(const std::string &aText)
{
    using namespace std::chrono;
    // The text needs its own space at the end, since the number follows directly: "Awake end "
    // becomes "Awake end 1700000000000". It is the system's clock, so a difference of two lines is
    // wrong if the clock was set in between.
    const auto now = duration_cast<milliseconds>(system_clock::now().time_since_epoch());
    Console::Info(aText + std::to_string(now.count()));
}

void AppHost::OnCreate()
{
    // Three cases. A host that belongs to the loaded scenes wins, and this one stays off. One that
    // has only outlived its scene is ended and destroyed, and this one takes over. With no host
    // but a script environment still there, this one ends the old game in its place.
    if (AppHost *first = Instance(); first && first != this)
    {
        if (!first->mHasOutlivedScene)
        {
            Log::Warn('"' + Name() + "\" has a second app host, which stays off");
            // Returns before `Enter`, so the first host is left as it was.
            return SetEnabled(false);
        }
        // Called on the old host, as it is that one's bound functions that have to be dropped, and
        // before its object is destroyed.
        first->EndGame();
        DestroyNow(&first->Owner());
        Instance(); // found while there is no other host: the next scene may bring one before anybody asks
    }
    else if (AssetMgr::Instance && LuaGlobalState::Instance().LuaEnv()) EndGame(); // only its host has ended
    ShaderValues::BeginAnew(); // its scene is seen before the game begins
    Enter(*this);
    // So that both have the lines of the start too.
    LogFile::Start();
    Guard("the developer's console", &RuntimeConsoleLite::RuntimeConsole::Init);
    const std::string name(Type().ShortName());
    GameStartLog("StartGame " + name + " Awake start ");
    Step("SimpleProfiler.Init()", &SimpleProfiler::Init);
    Step("AssetMgr.InitOnLaunch()", &InitAssets);
    Step("InitQMConfig()", &QMConfig::InitApp);
    // After the settings, because it reads `StartConf`. A new host is not started yet, so the
    // shortcuts wait for `BeginScripts`.
    InitUtilsConsole(false);
    GameStartLog("StartGame " + name + " Awake end");
}

void AppHost::OnStart()
{
    // If `CheckPacks` says yes, the start is put off until the packs are there, and nothing more
    // happens here.
    if (!ObbHandle::CheckPacks()) Init();
}

void AppHost::OutliveScene()
{
    // Before the check below, so that movies hear of the change of scene even if the host is
    // persistent already.
    if (const auto movies = VideoPlayManager::Existing()) movies->LeaveScene();
    if (Owner().Scene() == &Scene::Persistent()) return; // its scripts have put it there, and want no other host
    Owner().Persist();
    // Set only for a host that was moved here. `OnCreate` reads it to decide whether the next
    // scene's host replaces this one or stays off.
    mHasOutlivedScene = true;
}

void AppHost::InitUtilsConsole(bool aForce)
{
    // When forced, the settings are not even read.
    if (aForce || QMConfig::StartConf->EnableConsole) UtilsConsole::Init([] {});
    if (mInited) AddShortcuts(); // else the game's start adds them
}

void AppHost::BeginParts()
{
    AssetMgr::Instance->GC(); // what the last game has shown ended with the frame before
    SDKLoom::Initialize();
    Downloader::RemoveOldDrafts(7);
    InputInterface::Instance().Init();
    InputInterface::Instance().SetEnable(true);
    // Scripts come before network and sound, so their `onInit` runs before either was initialised
    // for this start. Their `start` is only kept here, for `BeginGame`.
    BeginScripts();
    Step("NetworkMgr.Instance.Init()", [] { NetworkMgr::Instance().Init(); });
    Step("InitSound()", &InitSound);
    Step("InitForEditor()", [] {}); // empty, but who measures the start relies on the lines
}

void AppHost::BeginScripts()
{
    // Tied to the scripts' life: `CloseLua` takes it away again, so without scripts a host ends
    // with its scene.
    Scene::OnLeave = Bind(this, &AppHost::OutliveScene);
    Step("ResourceManager.AssetManager.instance.Init()", [] { Instances::instance()->Init(); });
    AddShortcuts();
    Step("AssetStatistics.Init()", &AssetStatistics::Init);
    Step("InitLua()",
         [this]
         {
             GameStartLog("StartGame startConf.LuaRequired strat ");
             // Has to be done before the module is bound, as `BindLuaApp` requires the file from
             // this environment. If it throws, the binding is skipped and the rest of the start
             // goes on.
             LuaGlobalState::Instance().Init(StartConfig::LuaRequired());
             GameStartLog("StartGame startConf.LuaRequired end ");
             BindLuaApp(isSceneSimulator ? StartConfig::LuaAppSceneFile : StartConfig::LuaAppFile);
             GameStartLog("StartGame is returns end ");
         });
}

void AppHost::BindLuaApp(const std::string &aFile)
{
    GameStartLog("StartGame startConf.luaFile strat ");
    const auto results = LuaGlobalState::Instance().Require(aFile);
    GameStartLog("StartGame startConf.luaFile end ");
    GameStartLog("StartGame is returns start ");
    // The module must return exactly one value. With two, the size is 2 and nothing is bound; with
    // no result at all, the hint below is left out too.
    if (!results || results->size() != 1)
    {
        Log::Fatal("The App Lua Source File[Game/LuaApp.lua] has something error ?");
        if (results) Console::Warn(aFile + " must return one table, with the application's functions");
        return;
    }
    // Emptied first, so that a failed conversion can't leave the table of an earlier game.
    mLuaAppTable = {};
    if (!results->front().To(TypeOf<LuaTable>(), &mLuaAppTable) || !mLuaAppTable)
        return Log::Fatal("The App Lua Source File[Game/LuaApp.lua] return value has something error ?");

    const auto onInit = mLuaAppTable.Get<LuaIntegration::ActionObject>("onInit");
    // Only checked for here, not kept in a member.
    const auto onDestroy = mLuaAppTable.Get<LuaIntegration::ActionVoid>("onDestroy");
    mLuaFuncStart = mLuaAppTable.Get<LuaIntegration::ActionVoid>("start");
    mLuaAppUpdate = mLuaAppTable.Get<LuaIntegration::LuaEnvUpdate>("update");
    mLuaAppLateUpdate = mLuaAppTable.Get<LuaIntegration::LuaEnvUpdate>("lateUpdate");
    mLuaFuncDispatchToLuaInt = mLuaAppTable.Get<LuaIntegration::ActionStringInt>("dispatchToLuaInt");
    mLuaFuncDispatchToLuaString = mLuaAppTable.Get<LuaIntegration::ActionString2>("dispatchToLuaString");

    // `onInit` is called only if all three are there. Whatever was found stays bound in either
    // case, so `update` may run without it.
    if (onInit && onDestroy && mLuaFuncStart) onInit(this);
    else
    {
        Log::Fatal("The App Lua Source File[{0}] function has something error ?");
        Console::Warn(aFile + " must have the functions onInit, onDestroy and start");
    }
    if (!mLuaAppUpdate) Log::Warn("LuaApp must have function '{0}' !");
    // Comes after `onInit`, so the simulator's module can prepare itself before it gets the scene.
    if (isSceneSimulator) mLuaAppTable.Get<LuaIntegration::ActionString>("SceneSimu")(sceneId);
}

void AppHost::PreparePrograms()
{
    const std::string list = "Programs/list.asset";
    if (!AssetMgr::Instance->AssetExist(list)) return;
    // No callback is given, as nothing here waits for the list, and the low priority lets other
    // loads go first.
    AssetMgr::Instance->LoadAssetAsync(list, nullptr, Framework::AssetManager::AssetLoadPriority::Low);
}

void AppHost::BeginGame()
{
    // It is taken out before the call, so even a `start` that leads back here finds it empty.
    const auto start = std::exchange(mLuaFuncStart, nullptr); // the platform may say so more than once
    Guard("LuaApp.start", start);
    CallLater(&PreparePrograms, 0.25); // by then the first page is there
}

void AppHost::OnUpdate()
{
    if (!mInited) return;
    // Before the scripts, so that their update sees this frame's input.
    InputInterface::Instance().Update();
    // What the platform has to tell is for scripts: while there are none, it waits.
    if (LuaGlobalState::Instance().LuaEnv()) QuillMarkSDKManager::TickLoop();
    Guard("LuaApp.update", [this] { UpdateScripts(); }); // what it has placed before an error still shows
    // After the scripts, so that what they have asked to place is placed in the same frame.
    ParallelTransPlace::doPlace();
    VideoPlayManager::GetInstance()->Update();
}

void AppHost::UpdateScripts()
{
    const UtilsConsole *panel = UtilsConsole::Instance();
    // Without the panel the clock isn't read, and `executeLuaUpdateTime` keeps its last value.
    if (!panel || !panel->showMemory) return mLuaAppUpdate(Time::Delta());
    const double begin = Time::Real();
    mLuaAppUpdate(Time::Delta());
    // Cut to whole milliseconds: 0.0125 seconds give 12. An error in the update skips this line,
    // and the older value stays.
    executeLuaUpdateTime = int32_t((Time::Real() - begin) * 1000);
}

void AppHost::OnLateUpdate()
{
    if (!mInited) return;
    ParallelTransPlace::LateUpdate(); // before the scripts, whose error ends this call
    mLuaAppLateUpdate(Time::Delta());
}

void AppHost::DispatchToLuaInt(const std::string &aEventName, int32_t aValue)
{
    mLuaFuncDispatchToLuaInt(aEventName, aValue);
}

void AppHost::DispatchToLuaString(const std::string &aEventName, const std::string &aValue)
{
    mLuaFuncDispatchToLuaString(aEventName, aValue);
}

void AppHost::MemoryWarningReceived()
{
    Log::Info("MemoryWarningReceived");
    ReleaseMemory(true);
    LuaGlobalState::Instance().FinishGC(); // the system ends apps that take long to free memory
}

void AppHost::RealReleaseMemory(bool aCompacting)
{
    // Scripts first: their dead objects may still hold assets, which the collection below could
    // not free otherwise.
    LuaGlobalState::Instance().ForceGC(aCompacting);
    AssetMgr::Instance->GC();
}

void AppHost::EndGame()
{
    // The order matters. Scripts end before the pages close, and the references are released
    // before the last collection, which can free only what nobody refers to. Each step is guarded
    // by itself, so a failing one doesn't keep the later ones from running.
    Finish("Clear", [this] { Clear(); });
    Finish("UIItemManager.Ins.Reset()", [] { GameEnd::Run(EGameEnd::PAGES); });
    Finish("releaseAssetReference", &AssetMgr::releaseAssetReference);
    Finish("UnloadUnusedAssets", [] { AssetMgr::Instance->GC(); });
}

void AppHost::BeginAgain()
{
    // The component and its object can be switched off separately, so both are switched on before
    // `Init`.
    SetEnabled(true);
    Owner().SetActive(true);
    Init();
}

void AppHost::Clear()
{
    // These stages run while the scripts' environment still exists and their functions are bound;
    // those from `SCRIPTS` to `SETTINGS` follow in `CloseLua`.
    GameEnd::Run(EGameEnd::TOLD, EGameEnd::COPIES);
    CloseLua();
}

void AppHost::CloseLua()
{
    // First of all, so that leaving a scene no longer makes this host persistent.
    Scene::OnLeave = nullptr;
    // The functions belong to the environment that the `SCRIPTS` stage ends, so they must be let
    // go before it. Frames that still come find them empty.
    mLuaFuncStart = nullptr;
    mLuaAppUpdate = nullptr;
    mLuaAppLateUpdate = nullptr;
    mLuaFuncDispatchToLuaInt = nullptr;
    mLuaFuncDispatchToLuaString = nullptr;
    RealReleaseMemory(false);
    // The last of these stages puts game-wide values back, such as the standard font.
    GameEnd::Run(EGameEnd::SCRIPTS, EGameEnd::SETTINGS);
}

void AppHost::OnQuit()
{
    // Shorter than `EndGame`: the `PAGES` stage is left out, and no collection follows the
    // release.
    Clear();
    AssetMgr::releaseAssetReference(); // assets that stay would outlive what they use
}
}
