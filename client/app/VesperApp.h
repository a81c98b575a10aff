#pragma once

#include "client/core/SingletonMono.h"
#include "client/lua/Callbacks.h"
#include "engine/scene/Routine.h"

namespace Quillmark::Vesper
{
/// The app's main object, on a scene object of the first scene: starts everything in its order, calls the game's
/// application module every frame, gives memory back, and restarts the game in place.
class VesperApp : public Framework::SingletonMono<VesperApp>
{
public:
    /// The app host of the loaded scenes, or none: asking for it never makes one.
    static VesperApp *Instance() { return Existing(); }

    /// Of the scene simulator: it runs another application module, which gets the scene's id.
    bool isSceneSimulator = false;
    std::string sceneId;

    void OnCreate() override;
    void OnStart() override;
    void OnUpdate() override;
    void OnLateUpdate() override;
    void OnPause(bool aPaused) override;
    void OnQuit() override;
    void OnLowMemory() override { MemoryWarningReceived(); }

    /// Starts the game, from the next frame on.
    void Init();
    /// Opens the debug panel, if the start settings want it or it is forced.
    void InitUtilsConsole(bool aForce);
    /// The platform is ready: the game begins.
    void SDKInitializationComplete();

    /// Ends the game and starts it anew, without leaving the app.
    void RestartGame();
    /// Ends input, network, music, instances and scripts.
    void Clear();

    /// Calls the script's function for events; nothing while there is none.
    void DispatchToLuaInt(const std::string &aEventName, int32_t aValue);
    void DispatchToLuaString(const std::string &aEventName, const std::string &aValue);

    void MemoryWarningReceived();
    /// Gives memory back, at the earliest 301 frames after the last time.
    void ReleaseMemory(bool aCompacting);
    void GCCollect(bool aCompacting);

    /// A line in the console with the time, in milliseconds since 1970.
    static void GameStartLog(const std::string &aText);

    /// Whether what scripts write by `ParallelTransPlace` is placed in one go after their update.
    bool isParallelTransPlaceOn() const;
    void SetParallelTransPlaceOn(bool aOn);

    /// Milliseconds that the scripts' last update took. Measured only while the debug panel shows what the game costs.
    int32_t executeLuaUpdateTime = 0;
    /// How often memory was given back since the game started.
    int32_t releaseMemoryTime = 0;

private:
    void InitQMConfig();
    Engine::Routine InitImp();
    void InitLua();
    void BindLuaApp(const std::string &aFile);
    void InitSound();
    void UpdateScripts();
    void RealReleaseMemory(bool aCompacting);
    Engine::Routine E_RestartGame();
    Engine::Routine BeginAnew();
    void OnAssetsReset();
    void CloseLua();

    Engine::LuaTable mLuaAppTable;
    Framework::LuaIntegration::ActionVoid mLuaFuncStart;
    Framework::LuaIntegration::LuaEnvUpdate mLuaAppUpdate, mLuaAppLateUpdate;
    Framework::LuaIntegration::ActionStringInt mLuaFuncDispatchToLuaInt;
    Framework::LuaIntegration::ActionString2 mLuaFuncDispatchToLuaString;

    bool mInited = false;
    bool mRestarting = false;
    int64_t mStarting = 0; // the routine
    int32_t mReleaseTickInterval = 0;
};
}
