#pragma once

#include "client/containers/Element.h"
#include "client/containers/PrimeHelper.h"

#include <algorithm>
#include <vector>

namespace Quillmark::Generic
{
/// What all hash containers are made of: items in one array, chained by their hashes. An item keeps its slot, and the
/// latest slot set free is the next one taken; enumerations go by slots.
template <class Item>
class HashTable
{
public:
    static constexpr int32_t NONE = -1;

    int32_t Count() const { return mCount; }

    /// The slot of the item with that hash that the function says yes to, or `NONE`.
    template <class Match>
    int32_t Find(uint32_t aHash, Match &&aMatch) const
    {
        const uint32_t hash = aHash | TAKEN, stamp = mStamp;
        for (int32_t slot = mHeads[Head(hash)]; slot != NONE; slot = At(slot).Next)
        {
            if (At(slot).Hash != hash) continue;
            const bool found = aMatch(At(slot).Content);
            if (mStamp != stamp) throw std::logic_error("a comparer must not change what it compares for");
            if (found) return slot;
        }
        return NONE;
    }
    const Item &operator[](int32_t aSlot) const { return At(aSlot).Content; }
    Item &operator[](int32_t aSlot) { return At(aSlot).Content; }

    void Add(uint32_t aHash, Item aItem)
    {
        if (mCount == int32_t(mHeads.size())) Grow();
        int32_t slot = mFree;
        if (slot == NONE)
        {
            slot = int32_t(mSlots.size());
            mSlots.emplace_back();
        }
        else mFree = At(slot).Next;
        At(slot).Hash = aHash | TAKEN;
        At(slot).Content = std::move(aItem);
        Link(slot);
        ++mCount;
        ++mStamp;
    }

    /// False if there is nothing to remove.
    bool Remove(int32_t aSlot)
    {
        if (aSlot == NONE) return false;
        Unlink(aSlot);
        At(aSlot) = {0, mFree, Item()};
        mFree = aSlot;
        --mCount;
        ++mStamp;
        return true;
    }

    /// Counts as a change; the item is found faster from now on.
    void MoveToFront(int32_t aSlot)
    {
        Unlink(aSlot);
        Link(aSlot);
        ++mStamp;
    }

    void Clear()
    {
        const uint32_t stamp = mStamp;
        *this = {};
        mStamp = stamp + 1;
    }

    /// Whether the function says yes to any item.
    template <class Match>
    bool Any(Match &&aMatch) const
    {
        return std::ranges::any_of(mSlots, [&](const Slot &aSlot) { return aSlot.Hash && aMatch(aSlot.Content); });
    }

    /// Gives the item after the cursor; false at the end. Throws if the table has changed since the first one.
    bool Next(Cursor &aCursor, Item &aItem, const char *aName) const
    {
        if (aCursor.Place == Cursor::BEFORE) aCursor = {0, mStamp};
        while (aCursor.Place < int32_t(mSlots.size()))
        {
            if (aCursor.Stamp != mStamp)
                throw std::logic_error(std::string(aName) + " have been modified while it was iterated over");
            const Slot &slot = At(aCursor.Place++);
            if (!slot.Hash) continue;
            aItem = slot.Content;
            return true;
        }
        aCursor.Place = Cursor::BEHIND;
        return false;
    }

private:
    static constexpr uint32_t TAKEN = 0x80000000; // marks the hashes of items, so that none is 0

    struct Slot
    {
        uint32_t Hash = 0;
        int32_t Next = NONE; // in the chain, or among the free ones
        Item Content{};
    };

    const Slot &At(int32_t aSlot) const { return mSlots[size_t(aSlot)]; }
    Slot &At(int32_t aSlot) { return mSlots[size_t(aSlot)]; }
    size_t Head(uint32_t aHash) const { return (aHash & ~TAKEN) % uint32_t(mHeads.size()); }

    void Link(int32_t aSlot)
    {
        int32_t &head = mHeads[Head(At(aSlot).Hash)];
        At(aSlot).Next = head;
        head = aSlot;
    }
    void Unlink(int32_t aSlot)
    {
        int32_t *link = &mHeads[Head(At(aSlot).Hash)];
        while (*link != aSlot) link = &At(*link).Next;
        *link = At(aSlot).Next;
    }

    /// Is called only when every slot is taken.
    void Grow()
    {
        const auto size = size_t(PrimeHelper::Next(mCount));
        mSlots.reserve(size);
        mHeads.assign(size, NONE);
        for (int32_t slot = 0; slot < mCount; ++slot) Link(slot);
    }

    std::vector<int32_t> mHeads = std::vector<int32_t>(size_t(PrimeHelper::ToPrime(1)), NONE);
    std::vector<Slot> mSlots;
    int32_t mCount = 0;
    int32_t mFree = NONE;
    uint32_t mStamp = 0;
};
}
