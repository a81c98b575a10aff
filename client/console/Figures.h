#pragma once

#include "engine/render/FrameCost.h"

#include <span>
#include <string>

namespace Quillmark::Tools
{
/// What the game keeps and costs at a moment, in numbers.
struct Figures
{
    /// The figures of this moment. Some that take a while to count are up to a second old.
    static Figures Now();

    /// The last whole frame.
    Engine::FrameCost Frame;

    // How many there are.
    int64_t Pooled = 0;     // copies of templates that wait for their next use
    int64_t Copies = 0;     // living ones that keep their template loaded
    int64_t HeldByLua = 0;  // objects of the host that Lua refers to
    int64_t Pages = 0;      // with their sections
    int64_t PageAssets = 0; // loads that pages hold
    int64_t Assets = 0, Bundles = 0;
    int64_t Placed = -1; // transforms that scripts have moved together; -1 while each is moved by itself
    bool PoolsEmptyThemselves = true;
    /// What the game has waited for since this list was last emptied.
    std::span<const std::string> SyncLoads;

    // In bytes.
    int64_t Allocated = 0, Reserved = 0;    // of the heap, in which Lua's memory is too
    int64_t Resident = 0, MostResident = 0; // the whole program in the machine's memory: now, and at most so far
    int64_t Lua = 0;

    int32_t Collections = 0; // of all garbage in Lua
    int32_t LuaTime = 0;     // milliseconds of the scripts' last update
    int32_t Releases = 0;    // how often the app has given memory back
};
}
