#pragma once

#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"

#include <map>

namespace Quillmark::Framework::UI_v2
{
/// Copies of a template that no list shows just now, each filed where it was last. A list that comes back there gets
/// the same one.
class IdleItems
{
public:
    IdleItems() = default;
    IdleItems(Engine::SceneObject *aTemplete, Engine::RectTransform *aContent, std::string aNamePrefix)
        : mTemplete(aTemplete), mContentTransform(aContent), mItemPrefix(std::move(aNamePrefix))
    {
    }

    /// Destroys them, and numbers the next copies from 0 again.
    void Clear();

protected:
    /// The one that is filed there, or any, or a new one.
    Engine::SceneObject *Take(int64_t aKey, bool &aWasThere);
    Engine::SceneObject *MallocItem();

    std::map<int64_t, Engine::Ref<Engine::SceneObject>> mItems;

private:
    int32_t mItemCount = -1; // the last copy's number
    Engine::Ref<Engine::SceneObject> mTemplete;
    Engine::Ref<Engine::RectTransform> mContentTransform;
    std::string mItemPrefix;
};

/// The index of items that may come back anywhere.
constexpr int32_t ANYWHERE = 9999;

/// Files items by their index.
class ItemPool : public IdleItems
{
public:
    using Place = int32_t;

    ItemPool() = default;
    ItemPool(Engine::SceneObject *aTemplete, Engine::RectTransform *aContent) : IdleItems(aTemplete, aContent, "Item_")
    {
    }

    /// As it was left: the list switches it on.
    Engine::SceneObject *Get(int32_t aIndex);
    /// Files it there, or under the next index that is free.
    void Return(Engine::SceneObject &aItem, int32_t aIndex);
};

/// Files items by where they lie, to a ten thousandth of a unit.
class LocationItemPool : public IdleItems
{
public:
    using Place = float;

    using IdleItems::IdleItems;

    /// Gives an item, switched on: the one that is filed there, or else another. False for the former, which still
    /// shows what belongs there.
    bool Get(float aLocation, Engine::SceneObject *&aOutItem);
    Engine::SceneObject *Get(float aLocation);
    /// Files it there, or destroys it if there is one already.
    void Return(Engine::SceneObject &aItem, float aLocation);

private:
    static int64_t KeyOf(float aLocation) { return int64_t(double(aLocation) * 10'000); }
};
}
