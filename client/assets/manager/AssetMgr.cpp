/*
 * Gives out references to assets, loaded at once or over several frames. A synchronous load runs a
 * request on the spot, while asynchronous ones for the same asset share a request, kept in a list
 * and in a map by asset key, and are answered from `OnUpdate` or by a reset. The entries live in
 * the runtime store, and returned assets wait in `ReturnQueue` until `OnUpdate` takes them. `Init`
 * and the resets clear the store; `Init` also raises the generation, by which late returns of
 * older references are told apart.
 */
#include "client/assets/manager/AssetMgr.h"

#include "client/assets/manager/LoadRequest.h"
#include "client/assets/manager/Log.h"
#include "client/assets/manager/ReturnQueue.h"
#include "engine/core/Console.h"
#include "engine/core/Describe.h"
#include "engine/core/Memory.h"
#include "engine/core/Time.h"
#include "engine/scene/SceneObject.h"

using namespace Engine;

namespace Quillmark::AssetManager
{
static const auto setting = Describe<AssetManagerSetting>("Quillmark.AssetManager.AssetManagerSetting")
                                .Members<&AssetManagerSetting::AssetBundleUnloadMemorySize>()
                                .Property<&AssetManagerSetting::AssetBundleUnloadDelay>();
static const auto store = Describe<RuntimeResourceStore>("Quillmark.AssetManager.RuntimeResourceStore")
                              .Members<&RuntimeResourceStore::ReportAssetUsage>();
static const auto description =
    Describe<AssetMgr, Component>("Quillmark.AssetManager.AssetMgr")
        .Members<&AssetMgr::Instance, &AssetMgr::LoadAssetSync, &AssetMgr::LoadAssetAsync,
                 &AssetMgr::LoadSceneAssetSync, &AssetMgr::LoadSceneAssetAsync, &AssetMgr::LoadAllSubAssetsAsync,
                 &AssetMgr::IsAssetLoaded, &AssetMgr::ParseAssetKey, &AssetMgr::AddAssetRef, &AssetMgr::ReturnAsset,
                 &AssetMgr::CreateAssetReference, &AssetMgr::Reset, &AssetMgr::ResetSync, &AssetMgr::Setting,
                 &AssetMgr::syncLoadOnFrameList, &AssetMgr::Generation>()
        .Property<&AssetMgr::RuntimeResStore>();

Ref<AssetMgr> AssetMgr::Instance;

AssetMgr::AssetMgr() : mRuntimeResStore(std::make_unique<RuntimeResourceStore>()) {}
AssetMgr::~AssetMgr() = default;

void AssetMgr::CreateAssetMgrInstance(const std::string &aName)
{
    // An object of this name and a manager on it are reused, so that a second call doesn't make
    // another.
    SceneObject *object = SceneObject::Find(aName);
    if (!object) object = SceneObject::Make(aName);
    object->Persist();
    auto *manager = object->Get<AssetMgr>();
    Instance = manager ? manager : object->Add<AssetMgr>();
}

void AssetMgr::Init(std::shared_ptr<IResourceProvider> aResourceProvider)
{
    // Back to the defaults: settings made before `Init` are lost.
    Setting = {};
    mResourceProvider = std::move(aResourceProvider);
    mRuntimeResStore->Clear();
    ReturnQueue::TakeAll([](const auto &, int32_t) {}); // they counted in the store before
    // Returns that still come with an older number are dropped by `UpdateReturnAsset`, since the
    // store that they counted in has been cleared.
    ++Generation;
    // The scene of the next game may already wait for its pictures.
    mRunningLoadRequests.splice(mRunningLoadRequests.end(), mFinishLoadReqList);
    // Requests that are finished but unanswered start over too, since the store was cleared under
    // them. Splicing keeps their addresses, so the pointers in `mRunningLoadRequestMap` stay good.
    for (LoadRequest &request : mRunningLoadRequests) request.StartAsyncLoad();
    Log::Info("AssetMgr init. Generation:" + std::to_string(Generation));
}

// The views point into the given string, which must outlive them. "UI/icons.png[sword]" has its
// last opening bracket at 12 and 19 characters, so the sub-asset is the 19 - 12 - 2 = 5 characters
// after it. A key that doesn't end with a bracket is the asset as a whole. An empty key, or one
// with just the closing bracket, is logged and comes back unsplit.
AssetMgr::Key AssetMgr::Split(const std::string &aLoadAssetKey)
{
    const std::string_view key = aLoadAssetKey;
    if (!key.empty() && !key.ends_with(']')) return {key, {}};
    const size_t bracket = key.rfind('[');
    if (bracket != key.npos) return {key.substr(0, bracket), key.substr(bracket + 1, key.size() - bracket - 2)};
    Log::Fatal("ParseAssetKey Error LoadAssetKey:" + aLoadAssetKey + " \n " +
               (key.empty() ? "it is empty" : "it has no [") + " \n " + Console::StackTrace());
    return {key, {}};
}

void AssetMgr::ParseAssetKey(const std::string &aLoadAssetKey, std::string &aAssetKey, std::string &aSubAssetName)
{
    const Key key = Split(aLoadAssetKey);
    aAssetKey = key.Asset;
    aSubAssetName = key.SubAsset;
}

AssetReferencePtr AssetMgr::LoadAssetSync(const std::string &aLoadAssetKey, int32_t aPriority)
{
    constexpr size_t KEPT = 1000; // the debug console shows their number, and empties the list
    if (syncLoadOnFrameList.size() >= KEPT) syncLoadOnFrameList.clear();
    const std::string key = KeyOf(aLoadAssetKey);
    syncLoadOnFrameList.push_back(key);
    return loadAssetSync(key, Split(key), false, aPriority);
}

AssetReferencePtr AssetMgr::LoadSceneAssetSync(const std::string &aSceneName, int32_t aPriority)
{
    const std::string key = KeyOf(aSceneName);
    // Scene names aren't split: a bracket in them belongs to the name.
    return loadAssetSync(key, {key, {}}, true, aPriority);
}

AssetReferencePtr AssetMgr::loadAssetSync(const std::string &aLoadAssetKey, const Key &aKey, bool aIsSceneAsset,
                                          int32_t aPriority)
{
    // An entry that isn't loaded yet, as during an asynchronous load, doesn't count: the asset is
    // then loaded here and now.
    const auto &loaded = mRuntimeResStore->TryGetRuntimeAsset(aKey.Asset);
    if (loaded && loaded->IsLoaded)
        return CreateAssetReferenceFromRuntimeAssetInfo(aLoadAssetKey, loaded, aKey.SubAsset);

    const LoadErrno result = LoadRequest(*this, aKey.Asset, aPriority, aIsSceneAsset).SyncLoad();
    const auto &info = mRuntimeResStore->TryGetRuntimeAsset(aKey.Asset);
    // Made before `RemoveAsset` below, so that there is a holder by then. A failed load gives a
    // reference, too, with the error and no asset.
    AssetReferencePtr reference = result == LoadErrno::Ok
                                      ? CreateAssetReferenceFromRuntimeAssetInfo(aLoadAssetKey, info, aKey.SubAsset)
                                      : CreateAssetReference(aLoadAssetKey, {}, nullptr, result);
    if (info) mRuntimeResStore->RemoveAsset(aKey.Asset); // stays as long as anybody holds it, such as this reference
    return reference;
}

void AssetMgr::LoadAssetAsync(const std::string &aLoadAssetKey, const ActionAssetReference &aCallback,
                              int32_t aPriority)
{
    const std::string key = KeyOf(aLoadAssetKey);
    loadAssetAsync(key, Split(key), false, aCallback, aPriority);
}

void AssetMgr::LoadSceneAssetAsync(const std::string &aSceneName, const ActionAssetReference &aCallback,
                                   int32_t aPriority)
{
    const std::string key = KeyOf(aSceneName);
    loadAssetAsync(key, {key, {}}, true, aCallback, aPriority);
}

void AssetMgr::loadAssetAsync(const std::string &aLoadAssetKey, const Key &aKey, bool aIsSceneAsset,
                              const ActionAssetReference &aCallback, int32_t aPriority)
{
    // "icons.png[a]" and "icons.png[b]" share one request, as the map goes by the asset alone; the
    // response keeps the full key and the sub-asset for its caller. Priority and scene flag are
    // those of whoever came first.
    const auto running = mRunningLoadRequestMap.find(aKey.Asset);
    LoadRequest *request = running == mRunningLoadRequestMap.end() ? nullptr : running->second;
    if (!request)
    {
        request = &mRunningLoadRequests.emplace_back(*this, aKey.Asset, aPriority, aIsSceneAsset);
        mRunningLoadRequestMap.emplace(request->GetAssetKey(), request);
        request->StartAsyncLoad();
    }
    request->AddLoadResponse({aCallback, aLoadAssetKey, std::string(aKey.SubAsset)});
}

void AssetMgr::LoadAllSubAssetsAsync(const std::string &aLoadAssetKey, const ActionSubAssets &aCallback,
                                     int32_t aPriority)
{
    // A sub-asset in the key is dropped for the load, but stays in the key of a failed reference.
    const std::string key = KeyOf(aLoadAssetKey), assetKey(Split(key).Asset);
    const auto answer = [this, key, assetKey, aCallback](const AssetReferencePtr &aReference)
    {
        LoadErrno error = aReference->Errno();
        if (error == LoadErrno::Ok)
        {
            const auto &asset = mRuntimeResStore->TryGetRuntimeAsset(aReference->AssetKey());
            if (asset && !asset->IsSceneAsset)
                return aCallback(aReference, std::make_shared<SubAssets>(asset->SubAssets));
            error = asset ? LoadErrno::SubAssetNotLoaded : LoadErrno::Unknown;
            Log::Fatal((asset ? "subAsset not loaded " : "asset not loaded ") + assetKey);
        }
        // The reference received isn't passed on, so it goes back to the pool; the caller gets one
        // with the error, and no sub-assets.
        AssetReference::Pool->Restore(aReference);
        aCallback(CreateAssetReference(key, {}, nullptr, error), nullptr);
    };
    loadAssetAsync(key, {assetKey, {}}, false, answer, aPriority);
}

bool AssetMgr::IsAssetLoaded(const std::string &aLoadAssetKey) const
{
    const std::string key = KeyOf(aLoadAssetKey);
    return mRuntimeResStore->IsAssetLoaded(Split(key).Asset);
}

bool AssetMgr::AddAssetRef(const std::string &aRuntimeAssetKey)
{
    return mRuntimeResStore->AddAssetRef(aRuntimeAssetKey);
}

void AssetMgr::ReturnAsset(const std::string &aRuntimeAssetKey, int32_t aGeneration)
{
    const auto &info = mRuntimeResStore->TryGetRuntimeAsset(aRuntimeAssetKey);
    // Just queued: the store hears of it in `UpdateReturnAsset`, if the generation is still the
    // same by then.
    if (info) ReturnQueue::Add(info, aGeneration);
    else Log::Warn("not found asset:" + aRuntimeAssetKey + " when return asset");
}

AssetReferencePtr AssetMgr::CreateAssetReference(const std::string &aAssetKey, const std::string &aRuntimeAssetKey,
                                                 Object *aAsset, LoadErrno aErrno) const
{
    return AssetReference::CreateAssetReference(aAssetKey, aRuntimeAssetKey, aAsset, aErrno, Generation);
}

AssetReferencePtr AssetMgr::CreateAssetReferenceFromRuntimeAssetInfo(const std::string &aLoadAssetKey,
                                                                     const RuntimeResourceStore::Asset &aInfo,
                                                                     std::string_view aSubAssetName) const
{
    const auto fail = [&](LoadErrno aErrno) { return CreateAssetReference(aLoadAssetKey, {}, nullptr, aErrno); };
    if (!aInfo || !aInfo->IsLoaded)
    {
        Log::Fatal(aInfo ? "asset:" + aInfo->AssetKey + " not loaded" : "invalid assetInfo. assetKey:" + aLoadAssetKey);
        return fail(LoadErrno::Unknown);
    }
    Object *asset = aInfo->Asset.Get();
    if (!aSubAssetName.empty())
    {
        // Asking for a sub-asset of a scene, or for a name that isn't there, fails although the
        // asset itself is loaded.
        if (aInfo->IsSceneAsset) return fail(LoadErrno::SubAssetNotLoaded);
        asset = aInfo->FindSubAsset(aSubAssetName);
        if (!asset) return fail(LoadErrno::SubAssetNotFound);
    }
    return std::make_shared<AssetReference>(aLoadAssetKey, aInfo, asset, Generation);
}

void AssetMgr::Reset(const Delegate<void()> &aResetDoneCallback)
{
    // Callbacks add up, and one reset serves them together. It is done at the end of `OnUpdate`;
    // until then, requests that finish are answered with `AssetMgrResetting`.
    mResetDoneCallback += aResetDoneCallback;
    mIsReseting = true;
}

void AssetMgr::ResetSync()
{
    // The requests are moved out and the map emptied before the answers, so loads begun by a
    // callback land in fresh lists and aren't ended here as well.
    auto requests = std::exchange(mFinishLoadReqList, {});
    requests.splice(requests.end(), mRunningLoadRequests);
    mRunningLoadRequestMap.clear();
    mRuntimeResStore->Clear(); // first, since those who are answered may load anew
    for (LoadRequest &request : requests) request.FinishAsyncLoad(LoadErrno::AssetMgrResetting);
}

void AssetMgr::OnUpdate()
{
    UpdateLoadRequests();
    // Returns come before the unloading, so that what was given back by now can already count as
    // unused.
    UpdateReturnAsset();
    UpdateUnusedBundles();
    // Cleared before the reset: a `Reset` called by one of its answers then holds for the next
    // `OnUpdate`.
    if (!std::exchange(mIsReseting, false)) return;
    ResetSync();
    std::exchange(mResetDoneCallback, {}).Each([](auto &&aCall) { Guard("AssetMgr.Reset", aCall); });
}

void AssetMgr::UpdateLoadRequests()
{
    // The iterator moves on before the splice, which puts the node into the other list; stepping
    // from there would leave this one.
    for (auto next = mRunningLoadRequests.begin(); next != mRunningLoadRequests.end();)
        if (const auto request = next++; request->UpdateAsyncLoad())
            mFinishLoadReqList.splice(mFinishLoadReqList.end(), mRunningLoadRequests, request);

    // Who is answered may begin further loads, and resets.
    while (!mFinishLoadReqList.empty())
    {
        // Out of the member lists, the request lives until its answers are done, and a `ResetSync`
        // called by one of them can't end it a second time.
        std::list<LoadRequest> finished;
        finished.splice(finished.end(), mFinishLoadReqList, mFinishLoadReqList.begin());
        LoadRequest &request = finished.front();
        // Before the answers, so that a callback that loads the same asset again gets a new
        // request and doesn't join the one that is ending.
        mRunningLoadRequestMap.erase(request.GetAssetKey());
        request.FinishAsyncLoad(mIsReseting ? LoadErrno::AssetMgrResetting : LoadErrno::Ok);
    }
}

void AssetMgr::UpdateReturnAsset()
{
    ReturnQueue::TakeAll(
        [this](const auto &aInfo, int32_t aGeneration)
        {
            if (aGeneration == Generation) mRuntimeResStore->ReturnAsset(aInfo);
        });
}

void AssetMgr::UpdateUnusedBundles()
{
    constexpr double COUNTED = 1; // seconds after which memory is counted anew: the other bundles may stay then
    const int32_t limit = Setting.AssetBundleUnloadMemorySize;
    // A limit of 0 or less turns the unloading off.
    if (limit <= 0 || Time::UnscaledNow() < mNextUnload || Memory::Allocated() <= limit) return;
    // When this returns false there is no pause, and the next `OnUpdate` may try again.
    if (mRuntimeResStore->RemoveUnusedAssets(Setting.AssetBundleUnloadDelay(), COUNTED))
        mNextUnload = Time::UnscaledNow() + COUNTED;
}
}
