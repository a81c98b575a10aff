/*
 * Loads one asset: finds its bundle, loads that and its dependencies, then takes the asset out of
 * it. A synchronous load does this in one call. An asynchronous one is begun by StartAsyncLoad,
 * moved on by UpdateAsyncLoad until that gives true, and closed by FinishAsyncLoad, which answers
 * those who wait. Exceptions while loading become a LoadErrno, and mLoadErrno carries the outcome
 * from the start through to the answers.
 */
#include "client/assets/manager/LoadRequest.h"

#include "client/assets/manager/AssetMgr.h"
#include "client/assets/manager/Log.h"
#include "engine/core/Console.h"

using Engine::AssetBundle;

namespace Quillmark::AssetManager
{
namespace
{
/// Runs a step of loading. What it throws fails the load.
template <class F>
LoadErrno Attempt(const char *aLoad, const std::string &aAssetKey, F &&aStep)
{
    // Catches std::exception and what derives from it; anything else passes on to the caller.
    try
    {
        return aStep();
    }
    catch (const std::exception &error)
    {
        Log::Fatal(std::string(aLoad) + " Error LoadAssetKey:" + aAssetKey + " \n " + error.what() + " \n " +
                   Engine::Console::StackTrace());
        return LoadErrno::Unknown;
    }
}
}

LoadErrno LoadRequest::SyncLoad()
{
    return Attempt("LoadAssetSync", mAssetKey, [this] { return doSyncLoad(); });
}

LoadErrno LoadRequest::doSyncLoad()
{
    if (const LoadErrno result = Init(); result != LoadErrno::Ok) return result;
    for (BundleLoadHandler &bundle : mBundleLoadHandlerArr)
        if (const LoadErrno result = bundle.SyncLoad(); result != LoadErrno::Ok) return result;
    AssetBundle *bundle = OwnBundle();
    return bundle ? mAssetLoadHandler.SyncLoad(*bundle) : LoadErrno::Unknown;
}

LoadErrno LoadRequest::Init()
{
    const IResourceProvider *provider = mManager.ResourceProvider();
    // Attempt turns this into `Unknown`, so a caller of SyncLoad gets a code and no exception.
    if (!provider) throw std::logic_error("the asset manager isn't initialised");
    const EAssetSource source = provider->GetAssetSource(mAssetKey);
    Log::Debug(
        [&]
        {
            return "CreateLoadRequest:" + mAssetKey +
                   ",source: " + (source == EAssetSource::Bundle ? "Bundle" : "AssetDataBase");
        });
    // Bundles are the one source that can be loaded from here; `AssetDataBase` ends as `Unknown`.
    if (source != EAssetSource::Bundle)
    {
        Log::Warn("invalid EAssetSource Type " + mAssetKey);
        Log::Fatal("CreateLoadRequest Fail! aAssetKey:" + mAssetKey);
        return LoadErrno::Unknown;
    }

    std::string bundle;
    mAllBundleLoaded = mManager.RuntimeResStore()->IsAssetLoaded(mAssetKey); // a loaded asset holds its bundles
    if (!mAllBundleLoaded)
    {
        if (!provider->GetBundleOfAsset(mAssetKey, bundle))
        {
            Log::Fatal("asset:" + mAssetKey + " not found" + Engine::Console::ScriptPlace());
            return LoadErrno::AssetNotFound;
        }
        if (const LoadErrno result = AddBundles(bundle); result != LoadErrno::Ok) return result;
    }
    return mAssetLoadHandler.Init(mManager, mAssetKey, bundle, mIsSceneAsset, mPriority);
}

LoadErrno LoadRequest::AddBundles(const std::string &aBundleKey)
{
    const auto add = [this](const std::string &aKey)
    { return mBundleLoadHandlerArr.emplace_back().Init(mManager, aKey, mPriority); };

    mBundleLoadHandlerArr.clear(); // a load may begin again
    if (const LoadErrno result = add(aBundleKey); result != LoadErrno::Ok)
    {
        Log::Fatal("bundle:" + aBundleKey + " not found");
        return result;
    }
    // Walks the own bundle's list alone, so that list must already name what the dependencies need
    // in turn.
    for (const std::string &key : mBundleLoadHandlerArr.front().BundleInfo().DependentBundles)
        if (const LoadErrno result = add(key); result != LoadErrno::Ok)
        {
            Log::Fatal("dep bundle:" + key + " init failed");
            return result;
        }
    return LoadErrno::Ok;
}

void LoadRequest::StartAsyncLoad()
{
    mLoadErrno = Attempt("LoadAssetAsync", mAssetKey, [this] { return StartBundles(); });
}

LoadErrno LoadRequest::StartBundles()
{
    if (const LoadErrno result = Init(); result != LoadErrno::Ok) return result;
    for (BundleLoadHandler &bundle : mBundleLoadHandlerArr)
        if (const LoadErrno result = bundle.StartAsyncLoad(); result != LoadErrno::Ok) return result;
    // Comes last, so the asset takes its loading reference only after the bundles have started
    // without a failure. FinishAsyncLoad gives it back.
    mAssetLoadHandler.AssetInfo()->StartLoad();
    return LoadErrno::Ok;
}

bool LoadRequest::UpdateAsyncLoad()
{
    // Stays true if an earlier step has failed, so a load that couldn't begin ends at its first
    // update. Step sets it to false; if Step then fails or throws, mLoadErrno ends the load.
    bool isDone = true;
    if (mLoadErrno == LoadErrno::Ok) mLoadErrno = Attempt("LoadAssetAsync", mAssetKey, [&] { return Step(isDone); });
    return isDone || mLoadErrno != LoadErrno::Ok;
}

LoadErrno LoadRequest::Step(bool &aIsDone)
{
    aIsDone = false;
    if (!mAllBundleLoaded)
    {
        // Stops at the first unfinished bundle. With own, A and B, while A is pending, own is
        // asked again each frame and B isn't asked until A is done.
        for (BundleLoadHandler &bundle : mBundleLoadHandlerArr)
            if (!bundle.UpdateAsyncLoad()) return LoadErrno::Ok;
        AssetBundle *bundle = OwnBundle();
        if (!bundle) return LoadErrno::Unknown;
        if (const LoadErrno result = mAssetLoadHandler.PrepareAsyncLoad(*bundle); result != LoadErrno::Ok)
            return result;
        // Keeps later frames from asking the bundles and preparing the asset load again.
        mAllBundleLoaded = true;
    }
    aIsDone = mAssetLoadHandler.UpdateAsyncLoad();
    if (!aIsDone || mAssetLoadHandler.AssetInfo()->IsLoaded) return LoadErrno::Ok;
    Log::Fatal("asset:" + mAssetKey + " load failed.");
    return LoadErrno::Unknown;
}

AssetBundle *LoadRequest::OwnBundle() const
{
    // AddBundles puts the own bundle in before the dependencies, hence the front.
    const RuntimeBundleInfo &info = mBundleLoadHandlerArr.front().BundleInfo();
    if (!info.IsLoaded()) Log::Fatal("bundle:" + info.RuntimeBundleKey + " not load");
    return info.Bundle();
}

void LoadRequest::FinishAsyncLoad(LoadErrno aErrno)
{
    // `Ok` leaves mLoadErrno as it is, so a failure from an earlier step still reaches the
    // answers.
    if (aErrno != LoadErrno::Ok)
    {
        mLoadErrno = aErrno;
        Log::Debug([&] { return "mLoadErrno:" + NameOf(aErrno) + " set to " + NameOf(aErrno); });
    }
    const auto &asset = mAssetLoadHandler.AssetInfo();
    // With no other holder the count goes from 1, the load's own, to 2 here, to 1 in EndLoad and
    // to 0 in ReturnAsset, which then takes the asset out of the store.
    if (asset)
    {
        asset->AddRef(); // keeps it while all are answered
        asset->EndLoad();
    }
    for (const AsyncLoadResponse &response : mResponseQueue) Answer(response);
    if (asset) mManager.RuntimeResStore()->ReturnAsset(asset);
}

void LoadRequest::Answer(const AsyncLoadResponse &aResponse)
{
    if (aResponse.OnLoadDone.IsGone()) return; // the scripts that wanted it have ended
    try
    {
        // The answer before may have emptied the store.
        const auto &asset = mManager.RuntimeResStore()->TryGetRuntimeAsset(mAssetKey);
        const std::string &key = aResponse.LoadAssetKey;
        aResponse.OnLoadDone(mLoadErrno == LoadErrno::Ok
                                 ? mManager.CreateAssetReferenceFromRuntimeAssetInfo(key, asset, aResponse.SubAssetName)
                                 : mManager.CreateAssetReference(key, {}, nullptr, mLoadErrno));
    }
    catch (const std::exception &error) // the others still wait for their answers
    {
        Log::Fatal(std::string("deal response failed. ") + error.what() + " " + Engine::Console::StackTrace());
    }
}
}
