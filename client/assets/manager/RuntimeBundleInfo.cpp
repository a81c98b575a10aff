/*
 * Takes a bundle's loader from start to unload and counts the assets that need the bundle. After
 * StartLoad, UpdateLoad is asked until it gives true and EndLoad follows; WaitForAsyncLoadDone
 * does both at once.
 */
#include "client/assets/manager/RuntimeBundleInfo.h"

#include "client/assets/manager/Log.h"
#include "engine/core/Time.h"

using Engine::AssetBundle;

namespace Quillmark::AssetManager
{
void RuntimeBundleInfo::StartLoad(std::unique_ptr<IBundleLoader> aBundleLoader)
{
    DropLoader();
    mBundleLoader = std::move(aBundleLoader);
    IsLoading = true;
    mBundleLoader->OnStartLoad();
}

bool RuntimeBundleInfo::UpdateLoad() { return mBundleLoader->UpdateLoad(); }

void RuntimeBundleInfo::EndLoad()
{
    IsLoading = false;
    mBundleLoader->OnLoaded();
    // Without a bundle the loader is of no more use, and Bundle() gives none from here on.
    if (!IsLoaded()) DropLoader();
}

AssetBundle *RuntimeBundleInfo::WaitForAsyncLoadDone()
{
    AssetBundle *bundle = mBundleLoader->WaitForAsyncLoadDone();
    EndLoad();
    return bundle;
}

int32_t RuntimeBundleInfo::RemoveRef()
{
    // Stamped at exactly 0, this is where the store's delay before unloading begins.
    if (--RefCount == 0) RefZeroTime = Engine::Time::Now();
    if (RefCount < 0)
        Log::Warn("RuntimeBundleInfo invalid RefCount:" + std::to_string(RefCount) + ". Key:" + RuntimeBundleKey);
    return RefCount;
}

void RuntimeBundleInfo::OnRemoveFromMemory()
{
    Log::Debug([this] { return "remove bundle:" + RuntimeBundleKey + " from memory"; });
    // Unloaded before the loader goes, since that keeps what the bundle is read from.
    if (AssetBundle *bundle = Bundle()) bundle->Unload();
    DropLoader();
}

void RuntimeBundleInfo::DropLoader()
{
    if (mBundleLoader) mBundleLoader->OnUnload();
    mBundleLoader.reset();
    IsLoading = false;
}
}
