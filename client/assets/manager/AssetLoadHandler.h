#pragma once

#include "client/assets/manager/IResourceProvider.h"
#include "client/assets/manager/RuntimeResourceStore.h"
#include "engine/assets/BundledAsset.h"

namespace Quillmark::AssetManager
{
class AssetMgr;

/// The asset that a load is for.
class AssetLoadHandler
{
public:
    /// Finds the asset in the store, or adds it there. Its bundles must be there already.
    LoadErrno Init(AssetMgr &aManager, const std::string &aAssetKey, const std::string &aBundleKey, bool aIsSceneAsset,
                   int32_t aPriority);

    /// Begins to load the asset. Its bundle must be loaded, here and below.
    LoadErrno PrepareAsyncLoad(Engine::AssetBundle &aBundle);
    /// True once it is there, or can't be.
    bool UpdateAsyncLoad();
    LoadErrno SyncLoad(Engine::AssetBundle &aBundle);

    /// The asset that is loaded; none if `Init` failed.
    const RuntimeResourceStore::Asset &AssetInfo() const { return mAssetInfo; }

private:
    std::string NameInBundle() const;
    LoadErrno TakeOver(const std::vector<Engine::Object *> &aObjects);

    IResourceProvider *mProvider = nullptr;
    RuntimeResourceStore::Asset mAssetInfo;
    int32_t mPriority = 0;
    std::shared_ptr<Engine::BundledAsset> mAssetBundleRequest;
};
}
