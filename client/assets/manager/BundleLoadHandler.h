#pragma once

#include "client/assets/manager/IResourceProvider.h"
#include "client/assets/manager/RuntimeResourceStore.h"

namespace Quillmark::AssetManager
{
class AssetMgr;

/// One bundle that a load needs. Several loads may need the same: the first begins to load it, the others wait for it.
class BundleLoadHandler
{
public:
    /// Finds the bundle in the store, or adds it there.
    LoadErrno Init(AssetMgr &aManager, const std::string &aBundleName, int32_t aPriority);

    LoadErrno StartAsyncLoad();
    /// True once there is nothing to wait for any more, be it without a bundle.
    bool UpdateAsyncLoad();
    LoadErrno SyncLoad();

    const RuntimeBundleInfo &BundleInfo() const { return *mBundleInfo; }

private:
    IResourceProvider *mProvider = nullptr;
    RuntimeResourceStore::Bundle mBundleInfo;
    int32_t mPriority = 0;
};
}
