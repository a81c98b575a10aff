#pragma once

#include "engine/lua/LuaMemory.h"
#include "engine/lua/LuaTable.h"

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

struct lua_State;

namespace Engine
{
/// Compiles a source, which may begin with a byte order mark, and leaves its function on the stack; or why it can't.
bool LoadSource(lua_State *aState, std::string_view aSource, const std::string &aName);

/// A Lua virtual machine in which scripts reach every described class by its full name. Functions and tables that the
/// host keeps outlive it harmlessly. Main thread only.
class LuaEnvironment
{
public:
    LuaEnvironment();
    ~LuaEnvironment();
    LuaEnvironment(const LuaEnvironment &) = delete;

    /// Gives a module's source, or none if it has no such module. It may change the name into the one that errors show.
    using Loader = std::function<std::optional<Bytes>(std::string &aName)>;
    /// Asked by `require`, in the order of adding, before Lua's own ways.
    void AddLoader(Loader aLoader);
    /// A module written in C, for `require`.
    void AddModule(const std::string &aName, int (*aOpener)(lua_State *));

    /// Runs a source and gives its results. Throws `LuaError`.
    std::vector<Value> Run(std::string_view aSource, const std::string &aName);

    /// A script of it has called the host, and will go on when that returns. Until then it must not be ended.
    bool IsRunning() const;

    LuaTable Globals();
    /// With room for so many named entries.
    LuaTable NewTable(size_t aRoom = 0);

    /// Lets go of what the host has dropped since the last call. Once a frame is right.
    void Tick();
    void CollectGarbage();
    /// What scripts hold, in bytes.
    size_t Memory() const;
    /// How many of the host's objects and records. To count them takes a while.
    size_t HostObjects() const;

    lua_State *State() const { return mState; }

private:
    static int Search(lua_State *aState);

    std::unique_ptr<LuaMemory> mMemory;
    lua_State *mState;
    std::vector<Loader> mLoaders;
};
}
