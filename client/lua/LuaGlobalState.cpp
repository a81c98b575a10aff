#include "client/lua/LuaGlobalState.h"

#include "client/ciphers/Encrypt.h"
#include "client/core/Log.h"
#include "client/core/MainLoop.h"
#include "client/core/Memory.h"
#include "client/lua/NativeModules.h"
#include "engine/core/AsText.h"
#include "engine/core/MainThread.h"
#include "engine/core/Time.h"
#include "engine/scene/GameEnd.h"

#include <algorithm>
#include <lua.hpp>
#include <utility>

using namespace Engine;

namespace Quillmark::Framework::LuaIntegration
{
Hook<std::optional<Bytes>(const std::string &)> LuaGlobalState::LoadLua{"AssetMgr.LoadLua"};
static const bool registered = (GameEnd::On<&LuaGlobalState::Destroy>(EGameEnd::SCRIPTS), true);

void LuaGlobalState::Init(const std::vector<std::string> &aInitRequired)
{
    Destroy();
    LuaFunction::OnClosed = [] { Log::Fatal("Lua State is null"); };
    mLuaEnv = std::make_unique<LuaEnvironment>();

    // Scripts choose by these what fits the device. This client stands where the phone's does.
    LuaTable globals = mLuaEnv->Globals();
    globals.Set("HOSTENV_EDITOR", false);
    globals.Set("HOSTENV_DEBUG", false);
    globals.Set("HOSTENV_ANDROID", true);
    globals.Set("HOSTENV_IOS", false);
    globals.Set("GetLoadLuaStat", false);

    mLuaEnv->AddLoader(
        [](std::string &aName)
        {
            std::ranges::replace(aName, '.', '/');
            aName += ".lua";
            return LoadLua(aName);
        });
    AddNativeModules(*mLuaEnv);
    MainLoop::OnUpdateEvent += Bind(this, &LuaGlobalState::Tick); // before the sources, which may end the environment
    for (const std::string &path : aInitRequired) Require(path);
}

void LuaGlobalState::Destroy()
{
    if (mLuaEnv)
    {
        MainLoop::OnUpdateEvent -= Bind(this, &LuaGlobalState::Tick);
        mLeft.push_back(std::move(mLuaEnv));
        mRoundsLeft = 0;
    }
    CloseLeft();
    Encrypt::FreeMemory();
}

void LuaGlobalState::CloseLeft()
{
    auto left = std::exchange(mLeft, {}); // as others end with this list, their scripts may leave more
    for (auto &environment : left)
        if (environment->IsRunning()) mLeft.push_back(std::move(environment));
    if (!mLeft.empty()) MainThread::Post([this] { CloseLeft(); });
}

LuaTable LuaGlobalState::Globals()
{
    LuaEnvironment *environment = Instance().LuaEnv();
    return environment ? environment->Globals() : LuaTable();
}

LuaTable LuaGlobalState::NewTable(size_t aRoom)
{
    LuaEnvironment *environment = Instance().LuaEnv();
    return environment ? environment->NewTable(aRoom) : LuaTable();
}

std::optional<LuaGlobalState::Results> LuaGlobalState::Require(const std::string &aFilePath)
{
    try
    {
        const std::optional<Bytes> source = mLuaEnv ? LoadLua(aFilePath) : std::nullopt;
        if (!source) return std::nullopt;
        return mLuaEnv->Run(AsText(*source), aFilePath);
    }
    catch (const std::exception &error)
    {
        Log::Warn("a Lua source failed: " + std::string(error.what()));
        return std::nullopt;
    }
}

bool LuaGlobalState::TryRequireAsLuaTable(const std::string &aLuaPath, LuaTable &aTable)
{
    Log::Assert(!aLuaPath.empty(), "empty lua path");
    aTable = {};
    const std::optional<Results> results = Require(aLuaPath);
    if (!results || results->size() != 1) return false;
    if (results->front().To(TypeOf<LuaTable>(), &aTable) && aTable) return true;
    Log::Fatal(aLuaPath + " is expected to return a table!");
    return false;
}

void LuaGlobalState::ForceGC(bool aCompacting)
{
    constexpr int32_t FRAMES_BETWEEN = 300;
    if (!mLuaEnv || mGcTickInterval <= FRAMES_BETWEEN || mRoundsLeft > 0) return;
    ++fullGCTime;
    mGcTickInterval = 0;
    mRoundsLeft = 2; // the one that Lua may be amid spares what was dropped since it began
    if (MainLoop *loop = MainLoop::Instance()) loop->Start(Collect(aCompacting));
    else FinishGC();
}

Routine LuaGlobalState::Collect(bool aCompacting)
{
    while (CollectSome()) co_await NextFrame();
    if (mLuaEnv) mEnough = 2 * mLuaEnv->Memory() + MUCH;
    co_await CollectMemory(aCompacting);
}

bool LuaGlobalState::CollectSome()
{
    constexpr double LONGEST = 0.001; // seconds
    if (mRoundsLeft == 0) return false;
    mLuaEnv->Tick();
    lua_State *state = mLuaEnv->State();
    if (lua_gc(state, LUA_GCINC, 0, 0, 0) == LUA_GCGEN) // a script has chosen the way that knows no rounds
    {
        lua_gc(state, LUA_GCGEN, 0, 0); // choosing it again begins with a full collection
        mRoundsLeft = 0;
    }
    // A script's finalizer may end the environment, which then lives on until the next frame.
    for (const double begin = Time::Real(); mRoundsLeft > 0 && Time::Real() - begin < LONGEST;)
        if (lua_gc(state, LUA_GCSTEP, 0) > 0 && mRoundsLeft > 0) --mRoundsLeft;
    return mRoundsLeft > 0;
}

void LuaGlobalState::FinishGC()
{
    if (std::exchange(mRoundsLeft, 0) > 0) mLuaEnv->CollectGarbage();
}

void LuaGlobalState::Tick(float)
{
    ++mGcTickInterval;
    if (mLuaEnv) mLuaEnv->Tick(); // another handler may have ended it in this frame
    // Lua takes garbage with a finalizer for things in use, and lets ever more of it gather.
    const bool isTooMuch = mLuaEnv && mLuaEnv->Memory() > mEnough;
    if (!isTooMuch && Time::Now() - mLastGCTime <= LUA_GC_INTERVAL) return;
    ForceGC(false);
    mLastGCTime = Time::Now();
}
}
