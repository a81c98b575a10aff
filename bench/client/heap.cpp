/*
 * Times HeapDumper's report against a bare walk, first over about 100,000 engine objects and then
 * over a million Lua tables. Both walks remember what they have seen, as the objects and tables
 * may refer to each other. The objects are destroyed and swept before the tables are made, so that
 * the second report is not burdened with them.
 */
#include "client/console/HeapDumper.h"
#include "client/lua/LuaGlobalState.h"
#include "engine/core/Describe.h"
#include "engine/lua/LuaEnvironment.h"
#include "engine/lua/LuaLink.h"
#include "engine/scene/SceneObject.h"
#include "support/Compare.h"

#include <limits>
#include <malloc.h>
#include <unordered_set>

using namespace Engine;
using namespace Quillmark::Framework;
using LuaIntegration::LuaGlobalState;

namespace Sample
{
struct Sailor : Component
{
    std::string Rank = "able seaman";
    std::vector<Ref<Sailor>> Friends;
};
static const auto description = Describe<Sailor, Component>("Sample.Sailor").Members<&Sailor::Rank, &Sailor::Friends>();
}

namespace
{
/// Each once, by what refers to it.
size_t WalkObjects()
{
    std::unordered_set<const Object *> seen;
    // A stack of its own in place of recursion, so long chains of friends cannot exhaust the call
    // stack.
    std::vector<const Object *> open;
    size_t letters = 0;
    for (const Object *root : Objects::All())
    {
        open.push_back(root);
        while (!open.empty())
        {
            const Object *object = open.back();
            open.pop_back();
            // An object is entered as seen before its class is asked, so others than sailors are
            // counted too but not followed. This check also ends cycles: the first sailor is its
            // own friend.
            if (!seen.insert(object).second || !object->Is(ClassOf<Sample::Sailor>())) continue;
            const auto &sailor = *static_cast<const Sample::Sailor *>(object);
            letters += sailor.Rank.size();
            // The friends must still exist, and they do, as main destroys the sailors only after
            // this comparison.
            for (const Ref<Sample::Sailor> &other : sailor.Friends) open.push_back(other.Get());
        }
    }
    return seen.size() + letters;
}

// Expects the table on top of the Lua stack and leaves it there. For crates it gives 3,000,000: a
// million entries, each a table with two of its own.
size_t WalkTables(lua_State *aState, std::unordered_set<const void *> &aSeen)
{
    size_t entries = 0;
    // Popping one value leaves the key on top, which lua_next needs to find the next entry.
    for (lua_pushnil(aState); lua_next(aState, -2); lua_pop(aState, 1))
    {
        ++entries;
        if (lua_type(aState, -1) == LUA_TTABLE && aSeen.insert(lua_topointer(aState, -1)).second)
            entries += WalkTables(aState, aSeen);
    }
    return entries;
}

bool CompareWith(const char *aWork, const std::function<void()> &aWalk)
{
    // The text is only measured and not written anywhere, so the time is that of making the
    // report.
    const auto report = [] { HeapDumper::Write(true, [](std::string_view aText) { Keep(aText.size()); }); };
    return Compare({aWork, report, "a bare walk over them", aWalk, 3.5});
}
}

int main()
{
    // Both have their memory from earlier rounds: new pages can take longer than either walk.
    mallopt(M_MMAP_MAX, 0);
    // Together with the line above, this makes malloc take large blocks from the heap too and hand
    // none of its freed top back to the system.
    mallopt(M_TRIM_THRESHOLD, std::numeric_limits<int>::max());
    LuaGlobalState::LoadLua = [](const std::string &) { return Bytes(); };
    LuaGlobalState::Instance().Init(std::vector<std::string>());

    std::vector<Ref<Sample::Sailor>> sailors;
    // 33,333 sailors with three objects each are 99,999.
    for (int i = 0; i < 33333; ++i) // each with its object and its transform
    {
        sailors.push_back(SceneObject::Make("Sailor " + std::to_string(i))->Add<Sample::Sailor>());
        // Each sailor becomes the friend of the one at half its index, 10 of 5 for example, which
        // links them all into a tree under the first.
        sailors[size_t(i) / 2]->Friends.push_back(sailors.back());
    }
    bool reached = CompareWith("a report of 100,000 objects", [] { Keep(WalkObjects()); });
    for (const auto &sailor : sailors) DestroyNow(&sailor->Owner());
    Objects::Sweep();

    auto &environment = *LuaGlobalState::Instance().LuaEnv();
    environment.Run("crates = {} for i = 1, 1000000 do crates[i] = { i, name = 'tea' } end", "bench");
    reached &= CompareWith("a report of 1,000,000 Lua tables",
                           [&]
                           {
                               lua_State *state = environment.State();
                               const LuaStack stack(state);
                               lua_getglobal(state, "crates");
                               // A set kept from an earlier round would have every crate in it
                               // already, and the walk would not enter them.
                               std::unordered_set<const void *> seen;
                               Keep(WalkTables(state, seen));
                           });
    // Turned round because an exit status of 0 means success.
    return !reached;
}
