#pragma once

#include "engine/core/Object.h"

#include <string>
#include <unordered_map>
#include <vector>

namespace Quillmark::AssetManager
{
/// An asset in memory, or on its way there.
class RuntimeAssetInfo
{
public:
    RuntimeAssetInfo(std::string aAssetKey, std::string aBundleKey, bool aIsSceneAsset)
        : AssetKey(std::move(aAssetKey)), BundleKey(std::move(aBundleKey)), IsSceneAsset(aIsSceneAsset)
    {
    }

    const std::string AssetKey, BundleKey;
    /// A scene needs its bundles only: its asset stays empty.
    const bool IsSceneAsset;
    Engine::Ref<Engine::Object> Asset;
    /// The sub-assets in their order, without the asset itself.
    std::vector<Engine::Ref<Engine::Object>> SubAssets;
    /// The one of just that name, else the first of that name in any letter case, or none.
    Engine::Object *FindSubAsset(std::string_view aName) const;

    /// How many hold it.
    int32_t RefCount = 0;
    bool IsLoaded = false;
    bool IsLoading = false;

    /// The asset, then its sub-assets.
    void OnAssetLoaded(const std::vector<Engine::Object *> &aObjects);

    /// Give the new count.
    int32_t AddRef() { return ++RefCount; }
    int32_t RemoveRef();
    /// While it is loading, it holds itself.
    void StartLoad();
    void EndLoad();

private:
    std::unordered_multimap<std::string, Engine::Ref<Engine::Object>> mSubAssetMap; // by name in lower case
};
}
