#pragma once

#include "client/core/Hook.h"
#include "client/core/Singleton.h"
#include "engine/lua/LuaEnvironment.h"
#include "engine/scene/Routine.h"

#include <memory>
#include <optional>

namespace Quillmark::Framework::LuaIntegration
{
/// The app's one Lua environment: `require` finds the game's sources in it, and the native library's modules.
class LuaGlobalState : public Singleton<LuaGlobalState>
{
public:
    /// Seconds of game time between two collections of garbage, unless much gathers before.
    static constexpr float LUA_GC_INTERVAL = 60;

    using Singleton::Init;
    /// Begins a new environment, in place of any other, and runs these sources in it.
    void Init(const std::vector<std::string> &aInitRequired);
    /// Ends the environment. If a script calls this, the environment lives on until that script returns.
    void Destroy();

    /// None before `Init` and after `Destroy`.
    Engine::LuaEnvironment *LuaEnv() { return mLuaEnv.get(); }
    /// The environment's global table. Without an environment, one in which nothing is found.
    static Engine::LuaTable Globals();
    /// A new table with room for so many named entries. Without an environment it stays empty, whatever is written to
    /// it.
    static Engine::LuaTable NewTable(size_t aRoom = 0);

    using Results = std::vector<Engine::Value>;
    /// Runs a source, each time anew. None if it is missing or fails, which is logged.
    std::optional<Results> Require(const std::string &aFilePath);
    /// Runs a source that returns one table. False if it doesn't.
    bool TryRequireAsLuaTable(const std::string &aLuaPath, Engine::LuaTable &aTable);

    /// The source under a path such as "Game/LuaApp.lua", or none. Whoever serves it logs what is missing.
    static Hook<std::optional<Engine::Bytes>(const std::string &aPath)> LoadLua;

    /// Begins a full collection, at the earliest 301 frames after the last one. It takes about a millisecond a frame;
    /// then the host gives memory back too.
    void ForceGC(bool aCompacting);
    /// Does the rest of the collection at once.
    void FinishGC();
    /// How many full collections there were.
    int32_t fullGCTime = 0;

private:
    /// Each frame.
    void Tick(float aDeltaTime);

    void CloseLeft();

    Engine::Routine Collect(bool aCompacting);
    /// False once nothing is left to do.
    bool CollectSome();

    std::unique_ptr<Engine::LuaEnvironment> mLuaEnv;
    std::vector<std::unique_ptr<Engine::LuaEnvironment>> mLeft; // ended environments in which a script still runs
    double mLastGCTime = 0;
    int32_t mGcTickInterval = 0;
    int32_t mRoundsLeft = 0;                 // full rounds that the collection still has to do
    static constexpr size_t MUCH = 32 << 20; // bytes
    size_t mEnough = 2 * MUCH;               // bytes in use at which a collection begins before its time
};
}
