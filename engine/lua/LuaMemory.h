#pragma once

#include <array>
#include <cstddef>
#include <memory>
#include <vector>

namespace Engine
{
/// The memory of one Lua state. Scripts make and drop small things by the ten thousand in a frame: vectors, tables,
/// texts. What is dropped waits here for the next one of its size, which takes a fraction of what the system's own
/// memory does.
class LuaMemory
{
public:
    LuaMemory() = default;
    LuaMemory(const LuaMemory &) = delete;

    /// As Lua wants it, with the memory as the first argument.
    static void *Change(void *aMemory, void *aBlock, size_t aOldSize, size_t aSize);

private:
    static constexpr size_t STEP = 16, LARGEST = 256, CHUNK = 64 << 10;

    struct Free
    {
        Free *Next;
    };

    void *Take(size_t aSize);
    void Give(void *aBlock, size_t aSize);

    std::array<Free *, LARGEST / STEP> mFree{}; // by size
    std::byte *mRest = nullptr;                 // of the latest chunk
    size_t mRestSize = 0;
    std::vector<std::unique_ptr<std::byte[]>> mChunks;
};
}
