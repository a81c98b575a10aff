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

/// Brings one asset into memory, with its bundle and all that the bundle depends on, and then answers everybody who
/// asked for it meanwhile.
class LoadRequest
{
public:
    LoadRequest(AssetMgr &aManager, std::string aAssetKey, int32_t aPriority, bool aIsSceneAsset)
        : mManager(aManager), mAssetKey(std::move(aAssetKey)), mPriority(aPriority), mIsSceneAsset(aIsSceneAsset)
    {
    }

    const std::string &GetAssetKey() const { return mAssetKey; }
    void AddLoadResponse(AsyncLoadResponse aResponse) { mResponseQueue.push_back(std::move(aResponse)); }

    /// What fails is kept for the answers.
    void StartAsyncLoad();
    /// Once a frame. True once it has ended.
    bool UpdateAsyncLoad();
    /// Also ends what was started.
    LoadErrno SyncLoad();
    /// Answers all in their order: with that code, unless it is `Ok`, else with the load's result.
    void FinishAsyncLoad(LoadErrno aErrno);

private:
    LoadErrno Init();
    LoadErrno StartBundles();
    /// `Ok` as long as nothing failed.
    LoadErrno Step(bool &aIsDone);
    LoadErrno prepareAsyncLoadAsset();
    /// None, which is logged, if it isn't loaded.
    Engine::AssetBundle *OwnBundle() const;
    LoadErrno doSyncLoad();
    void Answer(const AsyncLoadResponse &aResponse);

    AssetMgr &mManager;
    const std::string mAssetKey;
    const int32_t mPriority;
    const bool mIsSceneAsset;
    std::vector<AsyncLoadResponse> mResponseQueue;
    AssetLoadHandler mAssetLoadHandler;
    std::vector<BundleLoadHandler> mBundleLoadHandlerArr; // the asset's own bundle, then those it depends on
    LoadErrno mLoadErrno = LoadErrno::Ok;
    bool mIsInited = false;
    bool mAllBundleLoaded = false;
};
}
