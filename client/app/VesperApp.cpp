#include "client/app/VesperApp.h"

#include "client/assets/AssetMgr.h"
#include "client/assets/AssetStatistics.h"
#include "client/assets/instances/AssetManager.h"
#include "client/audio/AudioMgr.h"
#include "client/audio/SoundFiles.h"
#include "client/audio/SoundManager.h"
#include "client/config/QMConfig.h"
#include "client/config/tables/SQLiteHelper.h"
#include "client/console/UtilsConsole.h"
#include "client/core/LogFile.h"
#include "client/core/Memory.h"
#include "client/lua/LuaGlobalState.h"
#include "client/net/NetworkMgr.h"
#include "client/net/legacy/NetLogic.h"
#include "client/objects/ParallelTransPlace.h"
#include "client/sdk/Platform.h"
#include "client/sdk/QuillMarkSDKManager.h"
#include "client/sdk/SDKLoom.h"
#include "client/ui/backdrops/ScreenCaptureAgent.h"
#include "client/ui/input/InputInterface.h"
#include "client/ui/input/LuaInputHelper.h"
#include "client/ui/pages/UIItemManager.h"
#include "client/update/ObbHandle.h"
#include "client/video/VideoPlayManager.h"
#include "client/world/effects/GroundMesh.h"
#include "client/world/fog/MistyLogic.h"
#include "client/world/sea/SeaPlane.h"
#include "engine/assets/ScriptAssets.h"
#include "engine/core/Describe.h"
#include "engine/core/Device.h"
#include "engine/core/Time.h"
#include "engine/scene/Frame.h"
#include "engine/ui/EventSystem.h"

#include <chrono>

using namespace Engine;
using namespace Quillmark::Framework;
using Quillmark::AssetTool::AssetStatistics;
using Quillmark::Config::QMConfig;
using Quillmark::ExRendering::SeaPlane;
using Quillmark::Framework::AssetManager::AssetMgr;
using Quillmark::Framework::Config::StartConfig;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;
using Quillmark::Framework::Net::NetworkMgr;
using Quillmark::Game::ObbHandle;
using Quillmark::Game::Shared::AudioMgr;
using Quillmark::GD::Video::VideoPlayManager;
using Quillmark::Net::NetLogic;
using Quillmark::Tools::UtilsConsole;
using Quillmark::UI::UIItemManager;
using SDK::QuillMarkSDKManager;
using Instances = ResourceManager::AssetManager;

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
    Step("SimpleProfiler.Init()", [] {}); // there is none, but who measures the start relies on the lines
    Step("AssetMgr.InitOnLaunch()", &AssetMgr::InitOnLaunch);
    Step("InitQMConfig()", [this] { InitQMConfig(); });
    InitUtilsConsole(false);
    GameStartLog("StartGame VesperApp Awake end");
    SetParallelTransPlaceOn(false);
}

void VesperApp::InitQMConfig()
{
    QMConfig::Init();
    LogFile::Clean();
    Log::InitNativeLog(QMConfig::StartConf->LogLevel);
    Log::OutputLevel = QMConfig::StartConf->LogLevel;
}

void VesperApp::InitUtilsConsole(bool aForce)
{
    if (aForce || QMConfig::StartConf->EnableConsole) UtilsConsole::Init([] {});
}

void VesperApp::OnStart()
{
    GameStartLog("StartGame VesperApp Start() start ");
    Console::Info(Device::IsDevelopment() ? "dev包" : "release包");
    SDKLoom::Initialize();
    if (ObbHandle::CheckObb()) return GameStartLog("StartGame VesperApp Start() obb update end ");
    Init();
    GameStartLog("StartGame VesperApp Start() end ");
}

void VesperApp::Init()
{
    Time::Scale = 1; // whatever the game before this one has left
    Stop(mStarting); // a start that was asked for twice still is one
    mStarting = Start(InitImp());
}

Routine VesperApp::InitImp()
{
    co_await NextFrame();
    Step("ResourceManager.AssetManager.instance.Init()", [] { Instances::instance()->Init(); });
    Step("AssetStatistics.Init()", &AssetStatistics::Init);
    InputInterface::Instance().Init();
    InputInterface::Instance().SetEnable(true);
    Step("InitLua()", [this] { InitLua(); });
    Step("NetworkMgr.Instance.Init()", [] { NetworkMgr::Instance().Init(); });
    Step("InitSound()", [this] { InitSound(); });
    Step("InitForEditor()", [] {});
    Guard("QuillMarkSDKManager.InitSDK", &QuillMarkSDKManager::InitSDK);
    mInited = true;
}

void VesperApp::InitSound()
{
    AudioMgr::Instance().Init();
    for (const std::string bank : {"SFX_bank", "Setting_bank", "Music_bank", "C_tongyong_bank"})
        if (SoundFiles::Has(bank + ".bank")) SoundManager::Instance().PreLoad(bank); // a game need not have them all
    if (SoundEngine::HasEvent("Play_music")) SoundManager::Instance().PlayMusic("Play_music");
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
    InputInterface::Instance().Update();
    // What the platform has to tell is for scripts: while there are none, it waits.
    if (LuaGlobalState::Instance().LuaEnv()) QuillMarkSDKManager::TickLoop();
    UpdateScripts();
    ParallelTransPlace::doPlace();
    VideoPlayManager::GetInstance()->Update();
    ++mReleaseTickInterval;
    if (UtilsConsole *panel = UtilsConsole::Instance()) panel->frameUpdate();
}

void VesperApp::UpdateScripts()
{
    const UtilsConsole *panel = UtilsConsole::Instance();
    if (!panel || !panel->showMemory) return mLuaAppUpdate(Time::Delta());
    const double begin = Time::Real();
    mLuaAppUpdate(Time::Delta());
    executeLuaUpdateTime = int32_t((Time::Real() - begin) * 1000);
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
    if (aPaused) LogFile::FlushToFile(); // the system may end what is paused, without a word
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
    AssetMgr::releaseAssetReference(); // what is left would outlive all that it uses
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
    if (mReleaseTickInterval <= FRAMES_BETWEEN || !Instances::instance()->autoClearPool) return;
    ++releaseMemoryTime;
    RealReleaseMemory(aCompacting);
    mReleaseTickInterval = 0;
}

void VesperApp::RealReleaseMemory(bool aCompacting)
{
    LuaGlobalState::Instance().ForceGC(aCompacting);
    AssetMgr::Instance->GC();
}

void VesperApp::GCCollect(bool aCompacting) { Start(CollectMemory(aCompacting)); }

void VesperApp::Clear()
{
    if (EventSystem *events = EventSystem::Current()) events->Select(nullptr); // scripts hear of what is being written
    GD::Lua::LuaInputHelper::Clear();
    InputInterface::Instance().Clear();
    NetworkMgr::Instance().Shutdown();
    NetLogic::Cleanup(); // scripts may have connected once more while a restart was on its way
    if (SoundEngine::HasBanks()) SoundManager::Instance().UnLoadAll(); // the next game may have others, by an update
    AudioMgr::Instance().OnDestory();
    QuillMarkSDKManager::QuitVoice();
    VideoPlayManager::GetInstance()->Clear();
    VideoPlayManager::GetInstance()->Update(); // their players too, before the scripts that hear of them
    Game::Adventure::MistyLogic::Instance().Dispose();
    Instances::DestroyInstance();
    GroundMesh::Clear();
    if (SeaPlane *sea = SeaPlane::Existing()) sea->Reset(); // the next game's sea moves
    if (ScreenCaptureAgent *photos = ScreenCaptureAgent::Existing()) photos->Clear();
    CloseLua();
    Quillmark::Tools::SQLiteHelper::CloseAllDB(); // and other tables
}

void VesperApp::CloseLua()
{
    mLuaFuncStart = nullptr;
    mLuaAppUpdate = nullptr;
    mLuaAppLateUpdate = nullptr;
    mLuaFuncDispatchToLuaInt = nullptr;
    mLuaFuncDispatchToLuaString = nullptr;
    RealReleaseMemory(false);
    Platform::EndDownloads();
    LuaGlobalState::Instance().Destroy();
    ScriptAssets::End();
    if (UtilsConsole *panel = UtilsConsole::Instance()) panel->RemoveDeadShortcuts();
}

void VesperApp::RestartGame()
{
    if (std::exchange(mRestarting, true)) return;
    Console::Info("RestartGame");
    Guard("NetLogic.Cleanup", &NetLogic::Cleanup);
    Start(E_RestartGame());
}

Routine VesperApp::E_RestartGame()
{
    Console::Info("E_RestartGame");
    co_await NextFrame();
    AssetMgr::Instance->Reset(Bind(this, &VesperApp::OnAssetsReset));
}

void VesperApp::OnAssetsReset()
{
    Console::Info("AssetMgr.Instance.Reset() sucess");
    if (mInited)
    {
        Finish("Clear", [this] { Clear(); });
        Finish("UIItemManager.Ins.Reset()", [] { UIItemManager::Instance().Reset(); });
        Finish("releaseAssetReference", &AssetMgr::releaseAssetReference);
        Finish("UnloadUnusedAssets", [] { AssetMgr::Instance->GC(); });
    }
    Start(BeginAnew());
}

Routine VesperApp::BeginAnew()
{
    co_await EndOfFrame(); // until then, the old game's sky tells shaders how it looks
    ShaderValues::Global = {};
    Guard("AssetMgr.Init", [] { AssetMgr::Instance->Init(); });
    Init();
    releaseMemoryTime = 0;
    mRestarting = false; // only now, for what the old game's scripts still do may ask for a restart too
}
}
