#include "engine/lua/LuaMemory.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <utility>

namespace Engine
{
void *LuaMemory::Change(void *aMemory, void *aBlock, size_t aOldSize, size_t aSize)
{
#ifdef __SANITIZE_ADDRESS__ // which sees misuse only where each thing has memory of its own
    if (aSize) return std::realloc(aBlock, aSize);
    std::free(aBlock);
    return nullptr;
#endif
    auto &memory = *static_cast<LuaMemory *>(aMemory);
    if (!aBlock) aOldSize = 0; // else it tells the kind
    if (aSize > LARGEST && aOldSize > LARGEST) return std::realloc(aBlock, aSize);
    if (aSize == 0)
    {
        if (aBlock) memory.Give(aBlock, aOldSize);
        return nullptr;
    }
    if (aBlock && (aSize - 1) / STEP == (aOldSize - 1) / STEP) return aBlock;
    void *block = memory.Take(aSize);
    if (!block || !aBlock) return block;
    std::memcpy(block, aBlock, std::min(aSize, aOldSize));
    memory.Give(aBlock, aOldSize);
    return block;
}

void *LuaMemory::Take(size_t aSize)
{
    if (aSize > LARGEST) return std::malloc(aSize);
    Free *&free = mFree[(aSize - 1) / STEP];
    if (free) return std::exchange(free, free->Next);

    const size_t size = (aSize + STEP - 1) / STEP * STEP;
    if (mRestSize < size)
    {
        std::unique_ptr<std::byte[]> chunk(new (std::nothrow) std::byte[CHUNK]);
        if (!chunk) return nullptr;
        mRest = chunk.get();
        mRestSize = CHUNK;
        mChunks.push_back(std::move(chunk));
    }
    mRestSize -= size;
    return std::exchange(mRest, mRest + size);
}

void LuaMemory::Give(void *aBlock, size_t aSize)
{
    if (aSize > LARGEST) return std::free(aBlock);
    Free *&free = mFree[(aSize - 1) / STEP];
    free = new (aBlock) Free{free};
}
}
