#pragma once

#include "client/core/IApp.h"
#include "client/core/SingletonMono.h"
#include "client/lua/Callbacks.h"
#include "engine/scene/Routine.h"

namespace Quillmark::Vesper
{
/// What runs a game: starts the client's parts and the scripts, calls both every frame, and ends them. The loaded
/// scenes have one host, whichever class it is of.
class AppHost : public Framework::SingletonMono<AppHost>, public IApp
{
public:
    /// The host, or none: asking for it never makes one.
    static AppHost *Instance() { return Existing(); }

    /// Whether this is the scene simulator, which runs another application module; that gets the scene's id.
    bool isSceneSimulator = false;
    std::string sceneId;

    /// Opens the package and reads its settings. A second host in the scenes stays off, unless the first one is left
    /// over from those before.
    void OnCreate() override;
    /// `Init`, once what has to come in asset packs is there.
    void OnStart() override;
    void OnUpdate() override;
    void OnLateUpdate() override;
    void OnQuit() override;
    void OnLowMemory() override { MemoryWarningReceived(); }
    void OnDestroy() override { Leave(*this); }

    /// Opens the debug panel, if the start settings want it or it is forced.
    void InitUtilsConsole(bool aForce);
    /// Ends input, network, music, instances and scripts, with what these have set for the whole game. Scripts may
    /// begin the next one by themselves then: by `Init`, or by a scene with a host.
    void Clear();

    /// Calls the script's function for events; nothing while there is none.
    void DispatchToLuaInt(const std::string &aEventName, int32_t aValue);
    void DispatchToLuaString(const std::string &aEventName, const std::string &aValue) override;
    void MemoryWarningReceived() override;

    /// Writes a line to the console with the time, in milliseconds since 1970.
    static void GameStartLog(const std::string &aText);

    /// Milliseconds that the scripts' last update took. Measured only while the debug panel shows what the game costs.
    int32_t executeLuaUpdateTime = 0;
    /// How often memory was given back since the game started.
    int32_t releaseMemoryTime = 0;
    int32_t LuaUpdateTime() const override { return executeLuaUpdateTime; }
    int32_t MemoryReleases() const override { return releaseMemoryTime; }

protected:
    /// Starts the client's parts, and the scripts among them.
    void BeginParts();
    void BeginScripts();
    /// The graphics card gets what the game's list names, if there is one: `Engine::ProgramList`.
    static void PreparePrograms();
    /// The game begins, once for each start of the scripts.
    void BeginGame();
    /// Ends all of it, and closes the pages.
    virtual void EndGame();
    /// `Init` for a host that stays: the old game's scripts may have switched it off.
    void BeginAgain();
    void RealReleaseMemory(bool aCompacting);

    Engine::LuaTable mLuaAppTable;
    int64_t mStarting = 0; // the routine that starts the game: a start that was asked for twice still is one
    bool mInited = false;  // started: its parts and scripts are called in each frame

private:
    /// Lets the game go on in whatever scene its scripts open, unless that has a host of its own.
    void OutliveScene();
    bool mHasOutlivedScene = false;
    void UpdateScripts();
    void BindLuaApp(const std::string &aFile);
    void CloseLua();

    Framework::LuaIntegration::ActionVoid mLuaFuncStart;
    Framework::LuaIntegration::LuaEnvUpdate mLuaAppUpdate, mLuaAppLateUpdate;
    Framework::LuaIntegration::ActionStringInt mLuaFuncDispatchToLuaInt;
    Framework::LuaIntegration::ActionString2 mLuaFuncDispatchToLuaString;
};
}
