/*
 * Takes the game from the start of the app to a restart in place. `OnStart` either leaves the
 * field to an update or calls `Init`, whose routine begins the parts a frame later and then has
 * the SDK get ready; `SDKInitializationComplete` begins the game itself. A restart goes in stages:
 * sockets at once, the reset of the assets from the main thread's queue, the rest when that reset
 * calls back. `mRestarting` spans all of them.
 */
#include "client/app/VesperApp.h"

#include "client/assets/AssetMgr.h"
#include "client/assets/instances/AssetManager.h"
#include "client/core/LogFile.h"
#include "client/core/Memory.h"
#include "client/net/legacy/NetLogic.h"
#include "client/objects/ParallelTransPlace.h"
#include "client/sdk/QuillMarkSDKManager.h"
#include "client/sdk/SDKLoom.h"
#include "client/update/ObbHandle.h"
#include "engine/core/Describe.h"
#include "engine/core/Device.h"
#include "engine/core/MainThread.h"

using namespace Engine;
using namespace Quillmark::Framework;
using Quillmark::Framework::AssetManager::AssetMgr;
using Quillmark::Game::ObbHandle;
using Quillmark::Net::NetLogic;
using SDK::QuillMarkSDKManager;
using Instances = ResourceManager::AssetManager;

namespace Quillmark::Vesper
{
static const auto description =
    Describe<VesperApp, AppHost>("Quillmark.Vesper.VesperApp")
        .Members<&VesperApp::Init, &VesperApp::SDKInitializationComplete, &VesperApp::GCCollect>()
        .Property<&VesperApp::Instance>()
        .Derived<&VesperApp::isParallelTransPlaceOn, &VesperApp::SetParallelTransPlaceOn>();

void VesperApp::OnStart()
{
    GameStartLog("StartGame VesperApp Start() start ");
    Console::Info(Device::IsDevelopment() ? "dev包" : "release包");
    SDKLoom::Initialize();
    // On this path `Init` is not called. The update ends in `RestartGame`, and `OnAssetsReset`
    // then finds `mInited` unset and has no game to end.
    if (ObbHandle::CheckObb())
    {
        const bool hasPacks = AssetMgr::UseABB || AssetMgr::UseOBBSub; // the packs' bundles may still be on their way
        if (!hasPacks) PreparePrograms();
        return GameStartLog("StartGame VesperApp Start() obb update end ");
    }
    Init();
    GameStartLog("StartGame VesperApp Start() end ");
}

void VesperApp::Init()
{
    // A start that is still waiting is dropped, so two calls within a frame don't begin the parts
    // twice.
    Stop(mStarting);
    mStarting = Start(InitImp());
}

Routine VesperApp::InitImp()
{
    co_await NextFrame();
    BeginParts();
    Guard("QuillMarkSDKManager.InitSDK", &QuillMarkSDKManager::InitSDK);
    // Says that the parts have begun, not that the SDK is ready; that is reported later through
    // `SDKInitializationComplete`.
    mInited = true;
}

void VesperApp::OnUpdate()
{
    // Adds 1 a frame once the parts have begun and 0 before, so no memory is released through
    // `ReleaseMemory` during the start.
    mReleaseTickInterval += mInited;
    AppHost::OnUpdate();
}

void VesperApp::OnPause(bool aPaused)
{
    GameStartLog(aPaused ? "Application will pause" : "Application resumed");
    if (aPaused) LogFile::FlushToFile(); // the system may end what is paused, without a word
    DispatchToLuaInt(aPaused ? "event_application_onpause" : "event_application_resumed", 0);
}

bool VesperApp::isParallelTransPlaceOn() const { return ParallelTransPlace::isInited(); }

void VesperApp::SetParallelTransPlaceOn(bool aOn)
{
    if (aOn) ParallelTransPlace::Init();
    else ParallelTransPlace::Destroy();
}

void VesperApp::ReleaseMemory(bool aCompacting)
{
    constexpr int32_t FRAMES_BETWEEN = 300;
    // A request that comes too early is forgotten, and the counter runs on: 300 is refused, 301
    // passes. The counter is tested first, so the instances aren't asked before the parts have
    // begun. While `autoClearPool` is off the count keeps growing, and the first request after it
    // is switched on may pass at once.
    if (mReleaseTickInterval <= FRAMES_BETWEEN || !Instances::instance()->autoClearPool) return;
    ++releaseMemoryTime;
    RealReleaseMemory(aCompacting);
    mReleaseTickInterval = 0;
}

// Looks at neither `autoClearPool` nor the frame counter: each call starts a routine of its own.
void VesperApp::GCCollect(bool aCompacting) { Start(CollectMemory(aCompacting)); }

void VesperApp::RestartGame()
{
    // Tests and sets the flag in one step. Further requests return here until `OnAssetsReset`
    // clears it.
    if (std::exchange(mRestarting, true)) return;
    Console::Info("RestartGame");
    Guard("NetLogic.Cleanup", &NetLogic::Cleanup);
    // Scripts could stop a routine, or switch its object off.
    MainThread::Post(Delegate<void()>(Bind(this, &VesperApp::E_RestartGame)));
}

void VesperApp::E_RestartGame()
{
    Console::Info("E_RestartGame");
    AssetMgr::Instance->Reset(Bind(this, &VesperApp::OnAssetsReset));
}

void VesperApp::OnAssetsReset()
{
    Console::Info("AssetMgr.Instance.Reset() sucess");
    // Unset if the restart comes from an update that ran before the first `Init`.
    if (mInited) EndGame();
    // Builds the provider and chooses the asset list anew, so it has to follow the end of the old
    // game and precede the new one, which then sees the files an update has brought.
    Guard("AssetMgr.Init", [] { AssetMgr::Instance->Init(); });
    BeginAgain();
    releaseMemoryTime = 0;
    mRestarting = false; // last, for what the old game's scripts still do may ask for a restart too
}
}
