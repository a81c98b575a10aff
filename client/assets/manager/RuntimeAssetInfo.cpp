#include "client/assets/manager/RuntimeAssetInfo.h"

#include "client/assets/manager/Log.h"
#include "engine/core/TypeOf.h"

#include <algorithm>

using Engine::Object;

namespace Quillmark::AssetManager
{
Object *RuntimeAssetInfo::FindSubAsset(const std::string &aName) const
{
    const auto lower = [](unsigned char aLetter) { return std::tolower(aLetter); };
    Object *similar = nullptr;
    for (const auto &asset : SubAssets)
    {
        if (!asset) continue;
        if (asset->Name() == aName) return asset.Get();
        if (!similar && std::ranges::equal(asset->Name(), aName, {}, lower, lower)) similar = asset.Get();
    }
    return similar;
}

void RuntimeAssetInfo::OnAssetLoaded(const std::vector<Object *> &aObjects)
{
    IsLoaded = true;
    if (aObjects.empty()) return;
    Asset = aObjects.front();
    SubAssets.assign(aObjects.begin() + 1, aObjects.end());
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
    if (std::exchange(IsLoading, false)) RemoveRef();
}
}
