#pragma once

#include "client/assets/manager/LoadErrno.h"
#include "client/assets/manager/RuntimeAssetInfo.h"
#include "client/assets/manager/RuntimeBundleInfo.h"

#include <cmath>
#include <unordered_map>
#include <unordered_set>

namespace Quillmark::AssetManager
{
/// The assets and bundles in memory, and how many need each. An asset goes as soon as nobody holds it; a bundle that no
/// asset needs stays until it is to be removed.
class RuntimeResourceStore
{
public:
    using Asset = std::shared_ptr<RuntimeAssetInfo>;
    using Bundle = std::shared_ptr<RuntimeBundleInfo>;
    ~RuntimeResourceStore();

    /// The asset, or none if it isn't in memory.
    const Asset &TryGetRuntimeAsset(std::string_view aAssetKey) const;
    const Bundle &TryGetRuntimeBundle(std::string_view aBundleKey) const;
    bool IsAssetLoaded(std::string_view aAssetKey) const;

    /// Counts on its bundle and on those that the bundle depends on; all must be there.
    LoadErrno AddRuntimeAsset(const Asset &aInfo);
    void AddRuntimeBundle(const Bundle &aInfo);

    bool AddAssetRef(std::string_view aAssetKey);
    void ReturnAsset(const Asset &aInfo);
    /// Removes an asset that nobody holds.
    void RemoveAsset(std::string_view aAssetKey);
    /// Unloads the bundles that no asset has needed for so many seconds, unless something living still shows what is in
    /// them. With a span, only the first of them go: those that were let go within so many seconds. Tells whether any
    /// went.
    bool RemoveUnusedAssets(float aDelay, double aSpan = HUGE_VAL);
    /// Everything, held or not. Only what something living still shows goes later, as other unused bundles do.
    void Clear();

    size_t AssetCount() const { return mRuntimeAssetMap.size(); }
    size_t BundleCount() const { return mRuntimeBundleMap.size(); }
    using Usage = std::unordered_map<std::string, int32_t>;
    /// How many hold each asset, and how many assets need each bundle.
    void ReportAssetUsage(Usage &aAssets, Usage &aBundles) const;

private:
    void doRemoveAsset(Asset aInfo);
    /// Bundles that nobody holds, while something living still shows what is in them.
    std::unordered_set<RuntimeBundleInfo *> ShownBundles() const;

    // Their keys lie in what they hold.
    std::unordered_map<std::string_view, Asset> mRuntimeAssetMap;
    std::unordered_map<std::string_view, Bundle> mRuntimeBundleMap;
    std::unique_ptr<RuntimeResourceStore> mOld; // what is left of what was cleared
};
}
