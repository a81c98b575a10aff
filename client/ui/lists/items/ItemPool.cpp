/*
 * Lends out copies of a template and files them by key when they come back. Both pools draw
 * through Take, which prefers the copy under the key, then another idle one, then a new one. They
 * differ in their keys and in what Return does when a key is in use.
 */
#include "client/ui/lists/items/ItemPool.h"

#include "client/ui/binding/LuaPart.h"

using namespace Engine;
using Quillmark::UI::LuaPart;

namespace Quillmark::Framework::UI_v2
{
void IdleItems::Clear()
{
    // The map is emptied first, so nothing that the destroying sets off can find an item on its
    // way out.
    for (const auto &[key, item] : std::exchange(mItems, {})) Destroy(item);
    mItemCount = -1;
}

SceneObject *IdleItems::Take(int64_t aKey, bool &aWasThere)
{
    while (!mItems.empty())
    {
        auto place = mItems.find(aKey);
        aWasThere = place != mItems.end();
        if (!aWasThere) place = mItems.begin();
        SceneObject *item = place->second.Get();
        mItems.erase(place);
        if (item) return item; // scripts may have destroyed it
    }
    aWasThere = false;
    return MallocItem();
}

SceneObject *IdleItems::MallocItem()
{
    SceneObject *item = SceneObject::Copy(*mTemplete, &*mContentTransform);
    item->SetName(mItemPrefix + std::to_string(++mItemCount));
    return item;
}

SceneObject *ItemPool::Get(int32_t aIndex)
{
    bool wasThere;
    return Take(aIndex, wasThere);
}

void ItemPool::Return(SceneObject &aItem, int32_t aIndex)
{
    LuaPart::PutAway(aItem);
    int64_t key = aIndex;
    // With 5, 6 and 8 filed, an item returned under 5 goes to 7.
    for (auto next = mItems.lower_bound(key); next != mItems.end() && next->first == key; ++next) ++key;
    mItems.emplace(key, &aItem);
}

bool LocationItemPool::Get(float aLocation, SceneObject *&aOutItem)
{
    bool wasThere;
    aOutItem = Take(KeyOf(aLocation), wasThere);
    aOutItem->SetActive(true);
    return !wasThere;
}

SceneObject *LocationItemPool::Get(float aLocation)
{
    SceneObject *item;
    Get(aLocation, item);
    return item;
}

void LocationItemPool::Return(SceneObject &aItem, float aLocation)
{
    LuaPart::PutAway(aItem);
    if (!mItems.emplace(KeyOf(aLocation), &aItem).second) Destroy(&aItem);
}
}
