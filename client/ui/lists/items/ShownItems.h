#pragma once

#include "client/ui/binding/LuaPart.h"
#include "client/ui/lists/items/ItemPool.h"

#include <algorithm>
#include <vector>

namespace Quillmark::Framework::UI_v2
{
/// The items that a list shows, by numbers that grow along it, with the pool that they come from.
template <class Pool>
class ShownItems
{
public:
    using Place = typename Pool::Place;

    void Use(Pool aPool) { mPool = std::move(aPool); }

    /// All are to be filled anew.
    void Outdate()
    {
        for (Item &item : mShown) item.IsFilled = false;
    }

    /// Begins to go over the items in view, which are among these: the others go back to the pool.
    void Keep(int64_t aFirst, int64_t aEnd)
    {
        ++mRound;
        PutAway([&](const Item &aItem) { return aItem.Number < aFirst || aItem.Number >= aEnd; });
    }

    /// The item of that number, and whether it is to be filled, which is up to the caller. The place is what the pool
    /// files it by.
    Engine::SceneObject &Take(int64_t aNumber, Place aPlace, bool &aIsNew)
    {
        const auto found = Find(aNumber);
        Engine::SceneObject *object = found != mShown.end() && found->Number == aNumber ? found->Object.Get() : nullptr;
        aIsNew = !object || !found->IsFilled;
        if (object)
        {
            found->At = aPlace;
            found->Round = mRound;
            found->IsFilled = true;
            return *object;
        }
        object = mPool.Get(aPlace);
        const auto place = Find(aNumber);
        const Item item{aNumber, object, aPlace, mRound, true};
        if (place != mShown.end() && place->Number == aNumber) *place = item;
        else mShown.insert(place, item);
        return *object;
    }

    /// For one that turns out to be none.
    void Drop(int64_t aNumber)
    {
        PutAway([&](const Item &aItem) { return aItem.Number == aNumber; });
    }

    /// Returns to the pool what wasn't taken since `Keep`.
    void Settle()
    {
        PutAway([round = mRound](const Item &aItem) { return aItem.Round != round; });
    }
    void HideAll() { Keep(0, 0); }
    /// Destroys also those that the pool keeps.
    void Clear()
    {
        HideAll();
        mPool.Clear();
    }

    size_t Count() const { return mShown.size(); }
    /// None if it isn't shown.
    Engine::SceneObject *At(int64_t aNumber) const
    {
        const auto found = std::ranges::lower_bound(mShown, aNumber, {}, &Item::Number);
        return found != mShown.end() && found->Number == aNumber ? found->Object.Get() : nullptr;
    }
    /// -1 if it isn't shown.
    int64_t NumberOf(const Engine::SceneObject *aObject) const
    {
        const auto found =
            std::ranges::find_if(mShown, [&](const Item &aItem) { return aObject && aItem.Object.Get() == aObject; });
        return found != mShown.end() ? found->Number : -1;
    }

private:
    struct Item
    {
        int64_t Number;
        Engine::Ref<Engine::SceneObject> Object;
        Place At;
        uint32_t Round;
        bool IsFilled;
    };

    using Places = typename std::vector<Item>::iterator;
    Places Find(int64_t aNumber) { return std::ranges::lower_bound(mShown, aNumber, {}, &Item::Number); }
    template <class F>
    void PutAway(const F &aIsLeaving)
    {
        for (size_t i = 0; i < mShown.size();)
        {
            const Item item = mShown[i];
            if (!aIsLeaving(item))
            {
                ++i;
                continue;
            }
            // It still has its number while scripts hear what was written there.
            if (item.Object) Quillmark::UI::LuaPart::PutAway(*item.Object);
            mShown.erase(mShown.begin() + std::ptrdiff_t(i));
            if (item.Object) mPool.Return(*item.Object, item.At);
        }
    }

    Pool mPool;
    std::vector<Item> mShown; // by their numbers
    uint32_t mRound = 0;
};
}
