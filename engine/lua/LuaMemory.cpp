/*
 * Serves Lua's allocations from pooled blocks, and resizes those that are and stay too large for
 * the pool with `realloc`.
 */
#include "engine/lua/LuaMemory.h"

#include <algorithm>
#include <cstring>

namespace Engine
{
void *LuaMemory::Change(void *aMemory, void *aBlock, size_t aOldSize, size_t aSize)
{
    auto &blocks = static_cast<LuaMemory *>(aMemory)->mBlocks;
    if (!aBlock) aOldSize = 0; // for a new block, Lua tells there what kind of thing it is for
    if (aSize > blocks.LARGEST && aOldSize > blocks.LARGEST) return std::realloc(aBlock, aSize);
    if (aSize == 0)
    {
        if (aBlock) blocks.Give(aBlock, aOldSize);
        return nullptr;
    }
    // Same step, same block: 20 to 30 bytes stays, 30 to 33 moves.
    if (aBlock && (aSize - 1) / STEP == (aOldSize - 1) / STEP) return aBlock;
    void *block = blocks.Take(aSize);
    if (!block || !aBlock) return block;
    std::memcpy(block, aBlock, std::min(aSize, aOldSize));
    blocks.Give(aBlock, aOldSize);
    return block;
}
}
