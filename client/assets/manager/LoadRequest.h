#pragma once

#include "client/assets/manager/AssetLoadHandler.h"
#include "client/assets/manager/AssetReference.h"
#include "client/assets/manager/BundleLoadHandler.h"

namespace Quillmark::AssetManager
{
/// Somebody who waits for an asset, or for a sub-asset of it.
struct AsyncLoadResponse
{
    ActionAssetReference OnLoadDone;
    std::string LoadAssetKey, SubAssetName;
};

/// Brings one asset into memory, with its bundle and all that the bundle depends on: at once, or step by step, after
/// which it answers everybody who asked for it meanwhile.
class LoadRequest
{
public:
    LoadRequest(AssetMgr &aManager, std::string_view aAssetKey, int32_t aPriority, bool aIsSceneAsset)
        : mManager(aManager), mAssetKey(aAssetKey), mPriority(aPriority), mIsSceneAsset(aIsSceneAsset)
    {
    }

    LoadErrno SyncLoad();

    /// Begins the load, or begins it again. If that fails, the answers will tell.
    void StartAsyncLoad();
    const std::string &GetAssetKey() const { return mAssetKey; }
    void AddLoadResponse(AsyncLoadResponse aResponse) { mResponseQueue.push_back(std::move(aResponse)); }
    /// Takes the load's next step, once a frame. True once it has ended.
    bool UpdateAsyncLoad();
    /// Answers all in their order: with that code, unless it is `Ok`, else with the load's result.
    void FinishAsyncLoad(LoadErrno aErrno);

private:
    LoadErrno Init();
    LoadErrno AddBundles(const std::string &aBundleKey);
    LoadErrno doSyncLoad();
    LoadErrno StartBundles();
    /// Takes the load's next step. `Ok` as long as nothing has failed.
    LoadErrno Step(bool &aIsDone);
    /// The bundle that the asset is in. None, which is logged, if it isn't loaded.
    Engine::AssetBundle *OwnBundle() const;
    void Answer(const AsyncLoadResponse &aResponse);

    AssetMgr &mManager;
    const std::string mAssetKey;
    const int32_t mPriority;
    const bool mIsSceneAsset;
    std::vector<AsyncLoadResponse> mResponseQueue;
    AssetLoadHandler mAssetLoadHandler;
    std::vector<BundleLoadHandler> mBundleLoadHandlerArr; // the asset's own bundle, then those it depends on
    LoadErrno mLoadErrno = LoadErrno::Ok;
    bool mAllBundleLoaded = false;
};
}
