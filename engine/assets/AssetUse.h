#pragma once

#include "engine/core/Type.h"

#include <unordered_set>

namespace Engine
{
class SceneObject;

/// What living things refer to when it is made: the objects of all scenes, switched on or off, and static fields. It
/// goes by the descriptions of their classes, as copies do, and on through the assets that it finds.
class AssetUse
{
public:
    AssetUse();
    bool Has(const Object *aAsset) const { return mSeen.contains(aAsset); }

private:
    void LookThrough(const SceneObject &aTree);
    void LookInto(const Class &aType, const void *aThing);
    void LookAt(const Type &aType, const void *aValue);
    void Follow(const Object *aObject);

    std::unordered_set<const void *> mSeen; // assets and shared records
};
}
