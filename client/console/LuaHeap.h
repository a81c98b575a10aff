#pragma once

#include "client/console/HostHeap.h"
#include "engine/lua/LuaTable.h"

struct lua_State;

namespace Engine
{
class LuaEnvironment;
}

namespace Quillmark::Framework
{
/// What scripts hold, down to the last closure: modules by their names, globals, then what the client keeps of theirs.
/// No script runs meanwhile, nor does Lua collect garbage.
class LuaHeap : public IHeapKind
{
public:
    LuaHeap(HeapWalk &aWalk, HostHeap &aHost, bool aWithDetail) : mWalk(aWalk), mHost(aHost), mWithDetail(aWithDetail)
    {
    }

    /// Things that a walk has seen, without keeping them.
    struct Things
    {
        Engine::LuaTable All;          // weak
        std::vector<uint32_t> Numbers; // the things' numbers, in the same order

        /// The numbers of those that have ended.
        std::vector<uint32_t> Ended() const;
    };

    /// Gives the size of all. Throws `Engine::LuaError` where memory runs out.
    int64_t Walk(Engine::LuaEnvironment &aEnvironment, const Things &aPrevious);
    Things TakeThings() { return std::move(mThings); }

    bool Next() override;

private:
    enum class EStage : uint8_t
    {
        VALUES, // a table's values come first, so that things go by the shortest names
        FUNCTIONS,
        KEYS,
        META,
        END,
    };
    struct Open
    {
        lua_State *State;
        int Type;
        int Place = 0; // on its stack
        bool HasOwnStack = false;
        EStage Stage = EStage::VALUES;
        bool HasMeta = false, HasFunctions = false, HasKeys = false, HasWeakKeys = false, HasWeakValues = false;
        int Count = 0, Level = 0;
    };

    int64_t WalkAll(lua_State *aState);
    /// Begins what is on top of the stack, whose name has been given to the walk, or else takes it from there.
    bool Enter(lua_State *aState);
    bool EnterUserdata(lua_State *aState);
    void LookAtMeta(Open &aTable);
    void TellPlace(lua_State *aState);
    void AddText(lua_State *aState, int aIndex);
    void AppendKey(lua_State *aState, int aIndex);

    bool NextEntry(Open &aTable);
    bool IsWanted(Open &aTable);
    bool NextVariable(Open &aFunction);
    bool NextLocal(Open &aRoutine);

    HeapWalk &mWalk;
    HostHeap &mHost;
    const bool mWithDetail;
    std::vector<Open> mOpen;
    std::unordered_map<uint64_t, std::string> mModules;
    Things mThings;
};
}
