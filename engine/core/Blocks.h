#pragma once

#include <array>
#include <cstddef>
#include <cstdlib>
#include <memory>
#include <new>
#include <utility>
#include <vector>

namespace Engine
{
/// Memory for things of a few sizes that come and go by the ten thousand. What is given back waits for the next one of
/// its size, which takes a fraction of what the system's own memory does. Each begins at a multiple of the step; larger
/// ones come from the system.
template <size_t STEP, size_t MOST>
class Blocks
{
public:
#ifdef __SANITIZE_ADDRESS__ // which sees misuse only where each thing has memory of its own
    static constexpr size_t LARGEST = 0;
#else
    static constexpr size_t LARGEST = MOST;
#endif

    /// None if the system has no more.
    void *Take(size_t aSize)
    {
        if (aSize > LARGEST) return std::malloc(aSize);
        Free *&free = mFree[(aSize - 1) / STEP];
        if (free) return std::exchange(free, free->Next);

        const size_t size = (aSize + STEP - 1) / STEP * STEP;
        if (mRestSize < size)
        {
            std::unique_ptr<Chunk> chunk(new (std::nothrow) Chunk);
            if (!chunk) return nullptr;
            mRest = chunk->Bytes;
            mRestSize = sizeof chunk->Bytes;
            mChunks.push_back(std::move(chunk));
        }
        mRestSize -= size;
        return std::exchange(mRest, mRest + size);
    }

    void Give(void *aBlock, size_t aSize)
    {
        if (aSize > LARGEST) return std::free(aBlock);
        Free *&free = mFree[(aSize - 1) / STEP];
        free = new (aBlock) Free{free};
    }

private:
    struct Free
    {
        Free *Next;
    };
    struct alignas(STEP) Chunk
    {
        std::byte Bytes[64 << 10];
    };

    std::array<Free *, MOST / STEP> mFree{}; // by size
    std::byte *mRest = nullptr;              // of the latest chunk
    size_t mRestSize = 0;
    std::vector<std::unique_ptr<Chunk>> mChunks;
};
}
