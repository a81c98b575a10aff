/*
 * Brings one bundle from its name to a loaded state, at once or step by step. Init has to succeed
 * first, since the other methods use the bundle info that it sets. That info is shared through the
 * store, so handlers for the same bundle see each other's progress in it and don't open the bundle
 * twice.
 */
#include "client/assets/manager/BundleLoadHandler.h"

#include "client/assets/manager/AssetMgr.h"
#include "client/assets/manager/Log.h"

namespace Quillmark::AssetManager
{
LoadErrno BundleLoadHandler::Init(AssetMgr &aManager, const std::string &aBundleName, int32_t aPriority)
{
    mProvider = aManager.ResourceProvider();
    mPriority = aPriority;
    mBundleInfo = aManager.RuntimeResStore()->TryGetRuntimeBundle(aBundleName);
    if (mBundleInfo) return LoadErrno::Ok;

    std::vector<std::string> dependencies;
    // On this path the info stays null, so neither the load methods nor BundleInfo() may be used
    // afterwards.
    if (!mProvider->GetDependentBundlesOfBundle(aBundleName, dependencies)) return LoadErrno::BundleNotFound;
    mBundleInfo = std::make_shared<RuntimeBundleInfo>(aBundleName, std::move(dependencies));
    // Added before any load begins, so that the next handler for this name finds the same info.
    aManager.RuntimeResStore()->AddRuntimeBundle(mBundleInfo);
    return LoadErrno::Ok;
}

static void ReportNoLoader(const std::string &aBundleKey, LoadErrno aErrno)
{
    Log::Fatal("create bundleloader failed. key:" + aBundleKey + " err:" + NameOf(aErrno));
}

LoadErrno BundleLoadHandler::StartAsyncLoad()
{
    if (mBundleInfo->IsLoaded() || mBundleInfo->IsLoading) return LoadErrno::Ok;
    std::unique_ptr<IBundleLoader> loader;
    const LoadErrno result = mProvider->CreateBundleAsyncLoader(mBundleInfo->RuntimeBundleKey, mPriority, loader);
    if (result == LoadErrno::Ok) mBundleInfo->StartLoad(std::move(loader));
    else ReportNoLoader(mBundleInfo->RuntimeBundleKey, result);
    return result;
}

bool BundleLoadHandler::UpdateAsyncLoad()
{
    // Also true if StartAsyncLoad failed, because nothing is loading then. Callers must look at
    // the bundle info to learn whether there is a bundle.
    if (mBundleInfo->IsLoaded() || !mBundleInfo->IsLoading) return true;
    if (!mBundleInfo->UpdateLoad()) return false;
    // The first handler to see the load finished ends it for all; the others then return at the
    // test above.
    mBundleInfo->EndLoad();
    return true;
}

LoadErrno BundleLoadHandler::SyncLoad()
{
    const std::string &key = mBundleInfo->RuntimeBundleKey;
    if (mBundleInfo->IsLoaded())
    {
        Log::Debug([&] { return "bundle:" + key + " is loaded"; });
        return LoadErrno::Ok;
    }
    if (mBundleInfo->IsLoading)
    {
        // Finishes the load that already runs instead of opening the bundle a second time.
        if (mBundleInfo->WaitForAsyncLoadDone()) return LoadErrno::Ok;
        Log::Fatal("get null bundle. key:" + key);
        return LoadErrno::Unknown;
    }
    std::unique_ptr<IBundleLoader> loader;
    const LoadErrno result = mProvider->CreateBundleSyncLoader(key, mPriority, loader);
    if (result != LoadErrno::Ok)
    {
        ReportNoLoader(key, result);
        return result;
    }
    if (!loader->SyncLoad())
    {
        Log::Fatal("load bundle:" + key + " failed");
        loader->OnUnload(); // closes the file
        return LoadErrno::Unknown;
    }
    // The loader is handed over only after it has succeeded, so a failed one never reaches the
    // shared info. Both calls follow each other at once, as there is nothing left to wait for.
    mBundleInfo->StartLoad(std::move(loader));
    mBundleInfo->EndLoad();
    return LoadErrno::Ok;
}
}
