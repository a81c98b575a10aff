/*
 * Keeps an asset's objects and reference count, and finds sub-assets by name. OnAssetLoaded fills
 * the lower-case map that FindSubAsset searches, while StartLoad and EndLoad hold one reference
 * between them.
 */
#include "client/assets/manager/RuntimeAssetInfo.h"

#include "client/assets/manager/Log.h"
#include "engine/core/LowerCase.h"
#include "engine/core/TypeOf.h"

using namespace Engine;

namespace Quillmark::AssetManager
{
Object *RuntimeAssetInfo::FindSubAsset(std::string_view aName) const
{
    Object *similar = nullptr;
    const auto [begin, end] = mSubAssetMap.equal_range(ToLower(std::string(aName)));
    for (auto entry = begin; entry != end; ++entry)
    {
        Object *asset = entry->second.Get();
        if (asset && asset->Name() == aName) return asset;
        // Kept in case no exact match follows: with "Icon" and "icon" loaded, "icon" gives just
        // that one, "ICON" either.
        if (!similar) similar = asset;
    }
    return similar;
}

void RuntimeAssetInfo::OnAssetLoaded(const std::vector<Object *> &aObjects)
{
    IsLoaded = true;
    // A load without objects still counts as loaded.
    if (aObjects.empty()) return;
    Asset = aObjects.front();
    SubAssets.assign(aObjects.begin() + 1, aObjects.end());
    for (const auto &asset : SubAssets) mSubAssetMap.emplace(ToLower(asset->Name()), asset);
}

int32_t RuntimeAssetInfo::RemoveRef()
{
    if (--RefCount < 0)
        Log::Warn("RuntimeAssetInfo invalid RefCount:" + std::to_string(RefCount) + ". Key:" + AssetKey);
    return RefCount;
}

void RuntimeAssetInfo::StartLoad()
{
    if (IsLoading) return Log::Warn("asset:" + AssetKey + " is loading");
    IsLoading = true;
    AddRef();
}

void RuntimeAssetInfo::EndLoad()
{
    // A second call finds the flag cleared and takes no further reference away.
    if (std::exchange(IsLoading, false)) RemoveRef();
}
}
