#include "client/assets/manager/AssetMgr.h"

#include "client/assets/manager/LoadRequest.h"
#include "client/assets/manager/Log.h"
#include "client/assets/manager/ReturnQueue.h"
#include "engine/core/Console.h"
#include "engine/core/Describe.h"
#include "engine/core/Memory.h"
#include "engine/scene/SceneObject.h"

using namespace Engine;

namespace Quillmark::AssetManager
{
static const auto setting =
    Describe<AssetManagerSetting>("Quillmark.AssetManager.AssetManagerSetting")
        .Members<&AssetManagerSetting::AssetBundleUnloadDelay, &AssetManagerSetting::AssetBundleUnloadMemorySize>();
static const auto store = Describe<RuntimeResourceStore>("Quillmark.AssetManager.RuntimeResourceStore")
                              .Members<&RuntimeResourceStore::ReportAssetUsage>();
static const auto description =
    Describe<AssetMgr, Component>("Quillmark.AssetManager.AssetMgr")
        .Members<&AssetMgr::Instance, &AssetMgr::LoadAssetSync, &AssetMgr::LoadAssetAsync,
                 &AssetMgr::LoadSceneAssetSync, &AssetMgr::LoadSceneAssetAsync, &AssetMgr::LoadAllSubAssetsAsync,
                 &AssetMgr::IsAssetLoaded, &AssetMgr::ParseAssetKey, &AssetMgr::AddAssetRef, &AssetMgr::ReturnAsset,
                 &AssetMgr::CreateAssetReference, &AssetMgr::Reset, &AssetMgr::ResetSync, &AssetMgr::Setting,
                 &AssetMgr::Generation>()
        .Property<&AssetMgr::RuntimeResStore>();

Ref<AssetMgr> AssetMgr::Instance;

/// For good, since references may outlive the manager that made them.
static auto &returned = *new ReturnQueue;

AssetMgr::AssetMgr() = default;
AssetMgr::~AssetMgr() = default;

void AssetMgr::CreateAssetMgrInstance(const std::string &aName)
{
    SceneObject *object = SceneObject::Find(aName);
    if (!object) object = SceneObject::Make(aName);
    object->Persist();
    auto *manager = object->Get<AssetMgr>();
    Instance = manager ? manager : object->Add<AssetMgr>();
}

void AssetMgr::Init(std::shared_ptr<IResourceProvider> aResourceProvider)
{
    Setting = {};
    mResourceProvider = std::move(aResourceProvider);
    mRuntimeResStore = std::make_unique<RuntimeResourceStore>();
    mRunningLoadRequestMap.clear();
    mRunningLoadRequests.clear();
    ++Generation;
    Log::Info("AssetMgr init. Generation:" + std::to_string(Generation));
}

void AssetMgr::ParseAssetKey(const std::string &aLoadAssetKey, std::string &aAssetKey, std::string &aSubAssetName)
{
    aAssetKey = aLoadAssetKey;
    aSubAssetName.clear();
    const size_t bracket = aLoadAssetKey.ends_with(']') ? aLoadAssetKey.rfind('[') : 0;
    if (aLoadAssetKey.empty() || bracket == aLoadAssetKey.npos)
        return Log::Fatal("ParseAssetKey Error LoadAssetKey:" + aLoadAssetKey + " \n " +
                          (aLoadAssetKey.empty() ? "it is empty" : "it has no [") + " \n " + Console::StackTrace());
    if (!aLoadAssetKey.ends_with(']')) return;
    aAssetKey.resize(bracket);
    aSubAssetName = aLoadAssetKey.substr(bracket + 1, aLoadAssetKey.size() - bracket - 2);
}

AssetReferencePtr AssetMgr::LoadAssetSync(const std::string &aLoadAssetKey, int32_t aPriority)
{
    const Key key(aLoadAssetKey);
    return loadAssetSync(aLoadAssetKey, key.Asset, key.SubAsset, false, aPriority);
}

AssetReferencePtr AssetMgr::LoadSceneAssetSync(const std::string &aSceneName, int32_t aPriority)
{
    return loadAssetSync(aSceneName, aSceneName, {}, true, aPriority);
}

AssetReferencePtr AssetMgr::loadAssetSync(const std::string &aLoadAssetKey, const std::string &aAssetKey,
                                          const std::string &aSubAssetName, bool aIsSceneAsset, int32_t aPriority)
{
    const LoadErrno result = mRuntimeResStore->IsAssetLoaded(aAssetKey) // most are
                                 ? LoadErrno::Ok
                                 : LoadRequest(*this, aAssetKey, aPriority, aIsSceneAsset).SyncLoad();
    AssetReferencePtr reference =
        result == LoadErrno::Ok ? CreateAssetReferenceFromRuntimeAssetInfo(aLoadAssetKey, aAssetKey, aSubAssetName)
                                : CreateAssetReference(aLoadAssetKey, {}, nullptr, result);
    if (reference->Errno() != LoadErrno::Ok && mRuntimeResStore->TryGetRuntimeAsset(aAssetKey))
        mRuntimeResStore->RemoveAsset(aAssetKey); // unless others hold it
    return reference;
}

void AssetMgr::LoadAssetAsync(const std::string &aLoadAssetKey, const ActionAssetReference &aCallback,
                              int32_t aPriority)
{
    const Key key(aLoadAssetKey);
    loadAssetAsync(aLoadAssetKey, key.Asset, key.SubAsset, false, aCallback, aPriority);
}

void AssetMgr::LoadSceneAssetAsync(const std::string &aSceneName, const ActionAssetReference &aCallback,
                                   int32_t aPriority)
{
    loadAssetAsync(aSceneName, aSceneName, {}, true, aCallback, aPriority);
}

void AssetMgr::loadAssetAsync(const std::string &aLoadAssetKey, const std::string &aAssetKey,
                              const std::string &aSubAssetName, bool aIsSceneAsset,
                              const ActionAssetReference &aCallback, int32_t aPriority)
{
    const auto running = mRunningLoadRequestMap.find(aAssetKey);
    LoadRequest *request = running == mRunningLoadRequestMap.end() ? nullptr : running->second;
    if (!request)
    {
        request =
            mRunningLoadRequests.emplace_back(std::make_unique<LoadRequest>(*this, aAssetKey, aPriority, aIsSceneAsset))
                .get();
        mRunningLoadRequestMap.emplace(request->GetAssetKey(), request);
        request->StartAsyncLoad();
    }
    request->AddLoadResponse({aCallback, aLoadAssetKey, aSubAssetName});
}

void AssetMgr::LoadAllSubAssetsAsync(const std::string &aLoadAssetKey, const ActionSubAssets &aCallback,
                                     int32_t aPriority)
{
    const std::string assetKey = Key(aLoadAssetKey).Asset;
    const auto answer = [this, aLoadAssetKey, assetKey, aCallback](const AssetReferencePtr &aReference)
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
        AssetReference::Pool->Restore(aReference);
        aCallback(CreateAssetReference(aLoadAssetKey, {}, nullptr, error), nullptr);
    };
    loadAssetAsync(aLoadAssetKey, assetKey, {}, false, answer, aPriority);
}

bool AssetMgr::IsAssetLoaded(const std::string &aLoadAssetKey) const
{
    return mRuntimeResStore && mRuntimeResStore->IsAssetLoaded(Key(aLoadAssetKey).Asset);
}

bool AssetMgr::AddAssetRef(const std::string &aRuntimeAssetKey)
{
    return mRuntimeResStore && mRuntimeResStore->AddAssetRef(aRuntimeAssetKey);
}

void AssetMgr::ReturnAsset(std::string aRuntimeAssetKey, int32_t aGeneration)
{
    returned.Add({std::move(aRuntimeAssetKey), aGeneration});
}

AssetReferencePtr AssetMgr::CreateAssetReference(const std::string &aAssetKey, const std::string &aRuntimeAssetKey,
                                                 Object *aAsset, LoadErrno aErrno) const
{
    return AssetReference::CreateAssetReference(aAssetKey, aRuntimeAssetKey, aAsset, aErrno, Generation);
}

AssetReferencePtr AssetMgr::CreateAssetReferenceFromRuntimeAssetInfo(const std::string &aLoadAssetKey,
                                                                     const std::string &aAssetKey,
                                                                     const std::string &aSubAssetName) const
{
    const auto fail = [&](LoadErrno aErrno) { return CreateAssetReference(aLoadAssetKey, {}, nullptr, aErrno); };
    const auto &asset = mRuntimeResStore->TryGetRuntimeAsset(aAssetKey);
    if (!asset || !asset->IsLoaded)
    {
        Log::Fatal(asset ? "asset:" + aAssetKey + " not loaded" : "invalid assetInfo. assetKey:" + aLoadAssetKey);
        return fail(LoadErrno::Unknown);
    }
    Object *object = asset->Asset.Get();
    if (!aSubAssetName.empty())
    {
        if (asset->IsSceneAsset) return fail(LoadErrno::SubAssetNotLoaded);
        object = asset->FindSubAsset(aSubAssetName);
        if (!object) return fail(LoadErrno::SubAssetNotFound);
    }
    return CreateAssetReference(aLoadAssetKey, aAssetKey, object, LoadErrno::Ok);
}

void AssetMgr::Reset(const Delegate<void()> &aResetDoneCallback)
{
    mResetDoneCallback = aResetDoneCallback;
    mIsReseting = true;
}

void AssetMgr::ResetSync()
{
    mRunningLoadRequestMap.clear();
    // What those who are answered ask for meanwhile fails in the next step.
    for (const auto &request : std::exchange(mRunningLoadRequests, {}))
    {
        request->SyncLoad();
        request->FinishAsyncLoad(LoadErrno::AssetMgrResetting);
    }
    mRuntimeResStore->Clear();
}

void AssetMgr::OnUpdate()
{
    if (!mRuntimeResStore) return;
    UpdateLoadRequests();
    UpdateReturnAsset();
    if (Setting.AssetBundleUnloadMemorySize > 0 && Memory::Allocated() > Setting.AssetBundleUnloadMemorySize)
        mRuntimeResStore->RemoveUnusedAssets(Setting.AssetBundleUnloadDelay);
    if (!mIsReseting || !mRunningLoadRequests.empty()) return;
    mRuntimeResStore->Clear();
    mIsReseting = false; // before the callback, which may ask for another reset
    Guard("AssetMgr.Reset", std::exchange(mResetDoneCallback, {}));
}

void AssetMgr::UpdateLoadRequests()
{
    std::vector<std::unique_ptr<LoadRequest>> finished;
    for (auto &request : mRunningLoadRequests)
        if (request->UpdateAsyncLoad()) finished.push_back(std::move(request));
    std::erase(mRunningLoadRequests, nullptr);
    for (const auto &request : finished) mRunningLoadRequestMap.erase(request->GetAssetKey());
    // Who is answered may begin further loads, of the same assets too.
    for (const auto &request : finished)
        request->FinishAsyncLoad(mIsReseting ? LoadErrno::AssetMgrResetting : LoadErrno::Ok);
}

void AssetMgr::UpdateReturnAsset()
{
    for (const ReturnAssetInfo &info : returned.TakeAll())
        if (info.Generation == Generation) mRuntimeResStore->ReturnAsset(info.RuntimeAssetKey);
}
}
