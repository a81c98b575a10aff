/*
 * Takes one asset from its entry in the store to its loaded objects. `Init` has to succeed first,
 * since the other methods use the entry that it finds or adds; then comes either `SyncLoad`, or
 * `PrepareAsyncLoad` and `UpdateAsyncLoad` until that returns true. Both ways end in `TakeOver`,
 * which hands the objects to the entry or refuses an empty load.
 */
#include "client/assets/manager/AssetLoadHandler.h"

#include "client/assets/manager/AssetMgr.h"
#include "client/assets/manager/Log.h"

using Engine::AssetBundle;
using Engine::Object;

namespace Quillmark::AssetManager
{
LoadErrno AssetLoadHandler::Init(AssetMgr &aManager, const std::string &aAssetKey, const std::string &aBundleKey,
                                 bool aIsSceneAsset, int32_t aPriority)
{
    mProvider = aManager.ResourceProvider();
    mPriority = aPriority;
    RuntimeResourceStore &store = *aManager.RuntimeResStore();
    // Loads of one asset share its entry, which is why it may turn out loaded while this one
    // waits.
    if (const auto &info = store.TryGetRuntimeAsset(aAssetKey))
    {
        mAssetInfo = info;
        return LoadErrno::Ok;
    }
    const auto info = std::make_shared<RuntimeAssetInfo>(aAssetKey, aBundleKey, aIsSceneAsset);
    const LoadErrno result = store.AddRuntimeAsset(info);
    if (result == LoadErrno::Ok) mAssetInfo = info;
    else Log::Fatal("add asset:" + aAssetKey + " to store failed. err:" + NameOf(result));
    return result;
}

std::string AssetLoadHandler::NameInBundle() const
{
    return mProvider->GetAssetNameInBundleByAssetKey(mAssetInfo->AssetKey);
}

LoadErrno AssetLoadHandler::PrepareAsyncLoad(AssetBundle &aBundle)
{
    if (mAssetInfo->IsLoaded) return LoadErrno::Ok; // loaded at once by somebody else meanwhile
    // For a scene no object is fetched from the bundle, and `TakeOver` accepts the empty list.
    if (mAssetInfo->IsSceneAsset) return TakeOver({});
    mAssetBundleRequest = aBundle.LoadAssetAsync(NameInBundle(), mPriority);
    return mAssetBundleRequest ? LoadErrno::Ok : TakeOver({});
}

bool AssetLoadHandler::UpdateAsyncLoad()
{
    if (mAssetInfo->IsLoaded) return true;
    if (!mAssetBundleRequest->Done()) return false;
    // An empty load ends the waiting too; the entry isn't told of it then.
    TakeOver(mAssetBundleRequest->AllAssets());
    return true;
}

LoadErrno AssetLoadHandler::SyncLoad(AssetBundle &aBundle)
{
    if (mAssetInfo->IsSceneAsset) return TakeOver({});
    return TakeOver(aBundle.LoadAssetWithSubAssets(NameInBundle()));
}

LoadErrno AssetLoadHandler::TakeOver(const std::vector<Object *> &aObjects)
{
    if (aObjects.empty() && !mAssetInfo->IsSceneAsset)
    {
        Log::Fatal("load empty asset:" + mAssetInfo->AssetKey);
        return LoadErrno::Unknown;
    }
    mAssetInfo->OnAssetLoaded(aObjects);
    return LoadErrno::Ok;
}
}
