#include "client/app/VesperApp.h"

#include "client/app/Neighbours.h"
#include "client/config/QMConfig.h"
#include "client/core/LogFile.h"
#include "client/core/Memory.h"
#include "client/lua/LuaGlobalState.h"
#include "client/objects/ParallelTransPlace.h"
#include "engine/core/Describe.h"
#include "engine/core/Device.h"
#include "engine/core/Time.h"
#include "engine/scene/Frame.h"

#include <chrono>

using namespace Engine;
using namespace Quillmark::Framework;
using Quillmark::Config::QMConfig;
using Quillmark::Framework::Config::StartConfig;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;

namespace Quillmark::Vesper
{
static const auto description =
    Describe<VesperApp, Component>("Quillmark.Vesper.VesperApp")
        .Members<&VesperApp::isSceneSimulator, &VesperApp::sceneId, &VesperApp::executeLuaUpdateTime,
                 &VesperApp::releaseMemoryTime>()
        .Members<&VesperApp::InitUtilsConsole, &VesperApp::Init, &VesperApp::SDKInitializationComplete,
                 &VesperApp::RestartGame, &VesperApp::Clear, &VesperApp::MemoryWarningReceived,
                 &VesperApp::ReleaseMemory, &VesperApp::GCCollect, &VesperApp::OnQuit, &VesperApp::GameStartLog,
                 &VesperApp::DispatchToLuaInt, &VesperApp::DispatchToLuaString>()
        .Property<&VesperApp::Instance>()
        .Derived<&VesperApp::isParallelTransPlaceOn, &VesperApp::SetParallelTransPlaceOn>();

namespace
{
/// One step of the start, between two lines that tell how long it took. Should it fail, the others go on.
template <class F>
void Step(const std::string &aName, F &&aStep)
{
    VesperApp::GameStartLog("StartGame " + aName + " start ");
    Guard(aName, aStep);
    VesperApp::GameStartLog("StartGame " + aName + " end ");
}

/// One step of a restart. Should it fail, the others go on: the game must begin anew.
template <class F>
void Finish(const std::string &aName, F &&aStep)
{
    if (Guard(aName, aStep)) Console::Info(aName + " sucess");
}
}

void VesperApp::GameStartLog(const std::string &aText)
{
    using namespace std::chrono;
    const auto now = duration_cast<milliseconds>(system_clock::now().time_since_epoch());
    Console::Info(aText + std::to_string(now.count()));
}

void VesperApp::OnCreate()
{
    LogFile::Start(); // so that it has the lines of the start too
    GameStartLog("StartGame VesperApp Awake start ");
    Step("SimpleProfiler.Init()", Neighbours::InitProfiler);
    Step("AssetMgr.InitOnLaunch()", Neighbours::InitAssetsOnLaunch);
    Step("InitQMConfig()", [this] { InitQMConfig(); });
    InitUtilsConsole(false);
    GameStartLog("StartGame VesperApp Awake end");
    SetParallelTransPlaceOn(false);
}

void VesperApp::InitQMConfig()
{
    Neighbours::InitConfig();
    LogFile::Clean();
    Log::InitNativeLog(QMConfig::StartConf->LogLevel);
    Log::OutputLevel = QMConfig::StartConf->LogLevel;
}

void VesperApp::InitUtilsConsole(bool aForce)
{
    if (aForce || QMConfig::StartConf->EnableConsole) Neighbours::InitConsole();
}

void VesperApp::OnStart()
{
    GameStartLog("StartGame VesperApp Start() start ");
    Console::Info(Device::IsDevelopment() ? "dev包" : "release包");
    Application::OnLowMemory += Bind(this, &VesperApp::MemoryWarningReceived);
    Neighbours::InitLoom();
    if (Neighbours::CheckUpdate()) return GameStartLog("StartGame VesperApp Start() obb update end ");
    Init();
    GameStartLog("StartGame VesperApp Start() end ");
}

void VesperApp::Init()
{
    Stop(mStarting); // a start that was asked for twice still is one
    mStarting = Start(InitImp());
}

Routine VesperApp::InitImp()
{
    co_await NextFrame();
    Step("ResourceManager.AssetManager.instance.Init()", Neighbours::InitInstances);
    Guard("Shortcuts.AddCommonShortcuts", Neighbours::AddShortcuts);
    Step("AssetStatistics.Init()", Neighbours::InitStatistics);
    Guard("InputInterface.Init", Neighbours::InitInput);
    Step("InitLua()", [this] { InitLua(); });
    Step("NetworkMgr.Instance.Init()", Neighbours::InitNetwork);
    Step("InitSound()", [this] { InitSound(); });
    Step("InitForEditor()", [] {});
    Guard("QuillMarkSDKManager.InitSDK",
          [this]
          {
              const bool hasPlatform = bool(Neighbours::InitSDK);
              Neighbours::InitSDK();
              if (!hasPlatform) SDKInitializationComplete(); // there is none to wait for
          });
    mInited = true;
}

void VesperApp::InitSound()
{
    for (const char *bank : {"SFX_bank", "Setting_bank", "Music_bank", "C_tongyong_bank"})
        Neighbours::PreLoadSounds(bank);
    Neighbours::PlayMusic("Play_music");
}

void VesperApp::InitLua()
{
    GameStartLog("StartGame startConf.LuaRequired strat ");
    LuaGlobalState::Instance().Init(StartConfig::LuaRequired());
    GameStartLog("StartGame startConf.LuaRequired end ");
    BindLuaApp(isSceneSimulator ? StartConfig::LuaAppSceneFile : StartConfig::LuaAppFile);
    GameStartLog("StartGame is returns end ");
}

void VesperApp::BindLuaApp(const std::string &aFile)
{
    GameStartLog("StartGame startConf.luaFile strat ");
    const auto results = LuaGlobalState::Instance().Require(aFile);
    GameStartLog("StartGame startConf.luaFile end ");
    GameStartLog("StartGame is returns start ");
    if (!results || results->size() != 1)
    {
        Log::Fatal("The App Lua Source File[Game/LuaApp.lua] has something error ?");
        if (results) Console::Warn(aFile + " must return one table, with the application's functions");
        return;
    }
    mLuaAppTable = {};
    if (!results->front().To(TypeOf<LuaTable>(), &mLuaAppTable) || !mLuaAppTable)
        return Log::Fatal("The App Lua Source File[Game/LuaApp.lua] return value has something error ?");

    const auto onInit = mLuaAppTable.Get<LuaIntegration::ActionObject>("onInit");
    const auto onDestroy = mLuaAppTable.Get<LuaIntegration::ActionVoid>("onDestroy");
    mLuaFuncStart = mLuaAppTable.Get<LuaIntegration::ActionVoid>("start");
    mLuaAppUpdate = mLuaAppTable.Get<LuaIntegration::LuaEnvUpdate>("update");
    mLuaAppLateUpdate = mLuaAppTable.Get<LuaIntegration::LuaEnvUpdate>("lateUpdate");
    mLuaFuncDispatchToLuaInt = mLuaAppTable.Get<LuaIntegration::ActionStringInt>("dispatchToLuaInt");
    mLuaFuncDispatchToLuaString = mLuaAppTable.Get<LuaIntegration::ActionString2>("dispatchToLuaString");

    if (onInit && onDestroy && mLuaFuncStart) onInit(this);
    else
    {
        Log::Fatal("The App Lua Source File[{0}] function has something error ?");
        Console::Warn(aFile + " must have the functions onInit, onDestroy and start");
    }
    if (!mLuaAppUpdate) Log::Warn("LuaApp must have function '{0}' !");
    if (isSceneSimulator) mLuaAppTable.Get<LuaIntegration::ActionString>("SceneSimu")(sceneId);
}

void VesperApp::SDKInitializationComplete()
{
    const auto start = std::exchange(mLuaFuncStart, nullptr); // the platform may say so more than once
    Guard("LuaApp.start", start);
}

void VesperApp::OnUpdate()
{
    if (!mInited) return;
    Neighbours::UpdateInput();
    // What the platform has to tell is for scripts: while there are none, it waits.
    if (LuaGlobalState::Instance().LuaEnv()) Neighbours::TickSDK();
    LuaUpdate();
    Neighbours::UpdateVideo();
    ++mReleaseTickInterval;
    Neighbours::UpdateConsole();
}

void VesperApp::LuaUpdate()
{
    const bool isTimed = Neighbours::ShowsMemory();
    const double begin = isTimed ? Time::Real() : 0;
    mLuaAppUpdate(Time::Delta());
    if (isTimed) executeLuaUpdateTime = int32_t((Time::Real() - begin) * 1000);
    ParallelTransPlace::doPlace();
}

void VesperApp::OnLateUpdate()
{
    if (!mInited) return;
    ParallelTransPlace::LateUpdate(); // first, for a script's error ends this call
    mLuaAppLateUpdate(Time::Delta());
}

void VesperApp::OnPause(bool aPaused)
{
    GameStartLog(aPaused ? "Application will pause" : "Application resumed");
    DispatchToLuaInt(aPaused ? "event_application_onpause" : "event_application_resumed", 0);
}

void VesperApp::DispatchToLuaInt(const std::string &aEventName, int32_t aValue)
{
    mLuaFuncDispatchToLuaInt(aEventName, aValue);
}

void VesperApp::DispatchToLuaString(const std::string &aEventName, const std::string &aValue)
{
    mLuaFuncDispatchToLuaString(aEventName, aValue);
}

void VesperApp::OnQuit()
{
    Clear();
    Neighbours::ReleaseAssets(); // what is left would outlive all that it uses
    SetParallelTransPlaceOn(false);
}

bool VesperApp::isParallelTransPlaceOn() const { return ParallelTransPlace::isInited(); }

void VesperApp::SetParallelTransPlaceOn(bool aOn)
{
    if (aOn) ParallelTransPlace::Init();
    else ParallelTransPlace::Destroy();
}

void VesperApp::MemoryWarningReceived()
{
    Log::Info("MemoryWarningReceived");
    ReleaseMemory(true);
}

void VesperApp::ReleaseMemory(bool aCompacting)
{
    constexpr int32_t FRAMES_BETWEEN = 300;
    if (mReleaseTickInterval <= FRAMES_BETWEEN || (Neighbours::MayClearPools && !Neighbours::MayClearPools())) return;
    ++releaseMemoryTime;
    RealReleaseMemory(aCompacting);
    mReleaseTickInterval = 0;
}

void VesperApp::RealReleaseMemory(bool aCompacting)
{
    LuaGlobalState::Instance().ForceGC(aCompacting);
    Neighbours::CollectAssets();
    Neighbours::UnloadUnused();
}

void VesperApp::GCCollect(bool aCompacting) { Start(CollectMemory(aCompacting)); }

void VesperApp::Clear()
{
    Neighbours::ClearLuaInput();
    Neighbours::ClearInput();
    Neighbours::ShutdownNetwork();
    Neighbours::StopMusic();
    Neighbours::DestroyInstances();
    CloseLua();
}

void VesperApp::CloseLua()
{
    mLuaFuncStart = nullptr;
    mLuaAppUpdate = nullptr;
    mLuaAppLateUpdate = nullptr;
    mLuaFuncDispatchToLuaInt = nullptr;
    mLuaFuncDispatchToLuaString = nullptr;
    RealReleaseMemory(false);
    LuaGlobalState::Instance().Destroy();
}

void VesperApp::RestartGame()
{
    if (std::exchange(mRestarting, true)) return;
    Console::Info("RestartGame");
    Guard("NetLogic.Cleanup", Neighbours::CleanupSockets);
    Start(E_RestartGame());
}

Routine VesperApp::E_RestartGame()
{
    Console::Info("E_RestartGame");
    co_await NextFrame();
    if (Neighbours::ResetAssets) Neighbours::ResetAssets(Bind(this, &VesperApp::OnAssetsReset));
    else OnAssetsReset();
}

void VesperApp::OnAssetsReset()
{
    mRestarting = false;
    Console::Info("AssetMgr.Instance.Reset() sucess");
    if (mInited)
    {
        Finish("Clear", [this] { Clear(); });
        Finish("UIItemManager.Ins.Reset()", Neighbours::ResetPages);
        Finish("releaseAssetReference", Neighbours::ReleaseAssets);
        Finish("UnloadUnusedAssets", Neighbours::UnloadUnused);
    }
    Guard("AssetMgr.Init", Neighbours::InitAssets);
    Init();
    releaseMemoryTime = 0;
}
}
