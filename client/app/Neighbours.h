#pragma once

#include "client/core/Hook.h"

namespace Quillmark::Vesper
{
/// What the app host starts, drives and ends in the client's other parts. Each part serves its own.
struct Neighbours
{
    using Step = Hook<void()>;

    // when the app starts
    static inline Step InitProfiler{"SimpleProfiler.Init"};
    static inline Step InitAssetsOnLaunch{"AssetMgr.InitOnLaunch"};
    static inline Step InitConfig{"QMConfig.Init"};
    /// Opens it, unless it is open.
    static inline Step InitConsole{"UtilsConsole.Init"};
    static inline Step InitLoom{"SDKLoom.Initialize"};
    /// True if an update has taken over: it calls `VesperApp::RestartGame` in the end.
    static inline Hook<bool()> CheckUpdate{"ObbHandle.CheckObb"};

    // when the game starts, and again at each restart
    static inline Step InitInstances{"ResourceManager.AssetManager.Init"};
    static inline Step AddShortcuts{"Shortcuts.AddCommonShortcuts"};
    static inline Step InitStatistics{"AssetStatistics.Init"};
    /// Switches it on too.
    static inline Step InitInput{"InputInterface.Init"};
    static inline Step InitNetwork{"NetworkMgr.Init"};
    static inline Hook<void(const char *aBank)> PreLoadSounds{"SoundManager.PreLoad"};
    static inline Hook<void(const char *aMusic)> PlayMusic{"SoundManager.PlayMusic"};
    /// Calls `VesperApp::SDKInitializationComplete` once it is ready.
    static inline Step InitSDK{"QuillMarkSDKManager.InitSDK"};

    // every frame
    static inline Step UpdateInput{"InputInterface.Update"};
    static inline Step TickSDK{"QuillMarkSDKManager.TickLoop"};
    static inline Step UpdateVideo{"VideoPlayManager.Update"};
    static inline Step UpdateConsole{"UtilsConsole.frameUpdate"};
    static inline Hook<bool()> ShowsMemory{"UtilsConsole.showMemory"};

    // memory
    static inline Hook<bool()> MayClearPools{"ResourceManager.AssetManager.autoClearPool"};
    static inline Step CollectAssets{"AssetMgr.GC"};
    static inline Step UnloadUnused{"the unloading of unused assets"};

    // when the game ends or restarts
    static inline Step ClearLuaInput{"LuaInputHelper.Clear"};
    static inline Step ClearInput{"InputInterface.Clear"};
    static inline Step ShutdownNetwork{"NetworkMgr.Shutdown"};
    static inline Step StopMusic{"SoundManager.StopAllMusic"};
    static inline Step DestroyInstances{"ResourceManager.AssetManager.DestroyInstance"};
    static inline Step CleanupSockets{"NetLogic.Cleanup"};
    /// Calls back once no load runs any more.
    static inline Hook<void(const Engine::Delegate<void()> &aDone)> ResetAssets{"AssetMgr.Reset"};
    static inline Step ResetPages{"UIItemManager.Reset"};
    static inline Step ReleaseAssets{"AssetMgr.releaseAssetReference"};
    static inline Step InitAssets{"AssetMgr.Init"};
};
}
