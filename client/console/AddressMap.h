#pragma once

#include <algorithm>
#include <bit>
#include <cstddef>
#include <cstdint>
#include <utility>
#include <vector>

namespace Quillmark::Framework
{
/// Two numbers for each of a great many keys, none of which is 0. All lie side by side, and neighbours in memory are
/// neighbours here: that makes it several times as fast as a `std::unordered_map`.
class AddressMap
{
public:
    struct Entry
    {
        uint64_t Key = 0;
        uint32_t Now = 0, Before = 0;
    };

    /// Room for so many.
    explicit AddressMap(size_t aCount)
        : mEntries(std::bit_ceil(std::max<size_t>(aCount, 1000) * 2)), mShift(ShiftFor(mEntries))
    {
    }

    /// A key's entry. A new one has zeros. The reference holds until the next call.
    Entry &operator[](uint64_t aKey)
    {
        Entry *entry = &Find(aKey);
        if (entry->Key) return *entry;
        if (++mCount * 2 > mEntries.size())
        {
            Grow();
            entry = &Find(aKey);
        }
        entry->Key = aKey;
        return *entry;
    }
    /// A key's entry, or one with zeros if there is none.
    const Entry &Get(uint64_t aKey) const { return const_cast<AddressMap *>(this)->Find(aKey); }

private:
    static constexpr int BLOCK = 12, PLACES = 7; // the keys of 4 KB of memory begin in the same 128 places

    static int ShiftFor(const std::vector<Entry> &aEntries) { return 64 - std::countr_zero(aEntries.size()) + PLACES; }

    Entry &Find(uint64_t aKey)
    {
        const uint64_t block = ((aKey >> BLOCK) * 0x9e3779b97f4a7c15u) >> mShift;
        const size_t last = mEntries.size() - 1;
        size_t at = block << PLACES | (aKey >> (BLOCK - PLACES) & ((1 << PLACES) - 1));
        while (mEntries[at].Key && mEntries[at].Key != aKey) at = (at + 1) & last;
        return mEntries[at];
    }
    void Grow()
    {
        const std::vector<Entry> entries = std::exchange(mEntries, std::vector<Entry>(mEntries.size() * 4));
        mShift = ShiftFor(mEntries);
        for (const Entry &entry : entries)
            if (entry.Key) Find(entry.Key) = entry;
    }

    std::vector<Entry> mEntries; // a power of 2, at most half full
    int mShift;
    size_t mCount = 0;
};
}
