#pragma once

#include "engine/core/Blocks.h"

namespace Engine
{
/// The memory of one Lua state. Scripts make and drop small things by the ten thousand in a frame: vectors, tables,
/// texts.
class LuaMemory
{
public:
    LuaMemory() = default;
    LuaMemory(const LuaMemory &) = delete;

    /// As Lua wants it, with the memory as the first argument.
    static void *Change(void *aMemory, void *aBlock, size_t aOldSize, size_t aSize);

private:
    static constexpr size_t STEP = 16;

    Blocks<STEP, 256> mBlocks;
};
}
