#pragma once

#include <array>
#include <bit>
#include <cstddef>
#include <cstdint>
#include <utility>
#include <vector>

namespace Native
{
/// Cells in the order of whole-number keys, of equal ones the latest first. Each operation takes the same short time,
/// since a key is a place in a ring: so no key may be below the last one taken, nor `RANGE` or more above it.
class BucketQueue
{
public:
    static constexpr uint64_t RANGE = 1 << 16;

    /// Empties the queue, for keys from the given one on.
    void Clear(uint64_t aFirstKey)
    {
        mLast = aFirstKey % RANGE;
        mEntries.clear();
        mUnused = NONE;
        mFilled.fill(0);
        mFilledWords.fill(0);
    }

    void Push(uint64_t aKey, uint32_t aCell)
    {
        const size_t bucket = aKey % RANGE, word = bucket / 64;
        const bool isFilled = mFilled[word] >> bucket % 64 & 1;
        const Entry entry{aCell, isFilled ? mNewest[bucket] : NONE};
        const uint32_t place = mUnused == NONE ? uint32_t(mEntries.size()) : mUnused;
        if (mUnused == NONE) mEntries.push_back(entry);
        else mUnused = std::exchange(mEntries[place], entry).Older;
        mNewest[bucket] = place;
        mFilled[word] |= uint64_t(1) << bucket % 64;
        mFilledWords[word / 64] |= uint64_t(1) << word % 64;
    }

    /// Takes the cell with the lowest key. False if none is left.
    bool Pop(uint32_t &aCell)
    {
        if (!Find()) return false;
        const uint32_t taken = mNewest[mLast], older = mEntries[taken].Older;
        aCell = mEntries[taken].Cell;
        mEntries[taken].Older = mUnused;
        mUnused = taken;
        mNewest[mLast] = older;
        if (older != NONE) return true;
        const size_t word = mLast / 64;
        mFilled[word] &= ~(uint64_t(1) << mLast % 64);
        if (!mFilled[word]) mFilledWords[word / 64] &= ~(uint64_t(1) << word % 64);
        return true;
    }

private:
    struct Entry
    {
        uint32_t Cell, Older;
    };
    static constexpr uint32_t NONE = UINT32_MAX;
    static constexpr size_t WORDS = RANGE / 64;

    /// Moves on to the next bucket that is filled.
    bool Find()
    {
        if (const uint64_t rest = mFilled[mLast / 64] >> mLast % 64)
        {
            mLast += size_t(std::countr_zero(rest));
            return true;
        }
        // The words after this one, and round the ring back to it.
        const size_t next = (mLast / 64 + 1) % WORDS;
        for (size_t i = 0; i <= mFilledWords.size(); ++i)
        {
            const size_t group = (next / 64 + i) % mFilledWords.size();
            const uint64_t words = i == 0 ? mFilledWords[group] >> next % 64 << next % 64 : mFilledWords[group];
            if (!words) continue;
            const size_t word = group * 64 + size_t(std::countr_zero(words));
            mLast = word * 64 + size_t(std::countr_zero(mFilled[word]));
            return true;
        }
        return false;
    }

    std::vector<Entry> mEntries;
    uint32_t mUnused = NONE;
    std::array<uint32_t, RANGE> mNewest{};
    /// A bit for each bucket, and one for each word of these bits.
    std::array<uint64_t, WORDS> mFilled{};
    std::array<uint64_t, WORDS / 64> mFilledWords{};
    size_t mLast = 0;
};
}
