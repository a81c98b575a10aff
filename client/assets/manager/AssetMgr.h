// A part of the asset manager that callers want: `client/assets/AssetMgr.h`.
#pragma once

#include "client/assets/manager/AssetReference.h"
#include "client/assets/manager/IResourceProvider.h"
#include "client/assets/manager/RuntimeResourceStore.h"
#include "engine/scene/Component.h"

#include <list>

namespace Quillmark::AssetManager
{
class LoadRequest;

struct AssetManagerSetting
{
    /// Seconds for which no asset needed a bundle before it may be unloaded.
    float AssetBundleUnloadDelay() const { return 3; }
    /// Such bundles are unloaded while the program uses more memory than so many bytes, those first that have been
    /// unused for longest; never if it is 0 or less.
    int32_t AssetBundleUnloadMemorySize = 100 << 20;
};

/// Loads assets out of bundles, keeps those that somebody holds, and lets go of the others. A load key is an asset's
/// key, behind which the name of a sub-asset may stand: "ui/icons.png[sword]". Main thread only, unless said otherwise.
class AssetMgr : public Engine::Component
{
public:
    static Engine::Ref<AssetMgr> Instance;
    /// Puts the manager on the scene object of that name, which is made if it is missing, and stays through all scenes.
    static void CreateAssetMgrInstance(const std::string &aName);

    AssetMgr();
    ~AssetMgr() override;
    /// Begins anew: nothing counts as held any more, and loads that run begin again. To be called before the first
    /// load, and after each reset.
    void Init(std::shared_ptr<IResourceProvider> aResourceProvider);

    /// Never none: the reference's `Errno` tells what failed.
    AssetReferencePtr LoadAssetSync(const std::string &aLoadAssetKey, int32_t aPriority);
    /// Calls back in a later step of the manager, never within this call.
    void LoadAssetAsync(const std::string &aLoadAssetKey, const ActionAssetReference &aCallback, int32_t aPriority);
    /// These make a scene's bundles ready; the reference's asset is empty.
    AssetReferencePtr LoadSceneAssetSync(const std::string &aSceneName, int32_t aPriority);
    void LoadSceneAssetAsync(const std::string &aSceneName, const ActionAssetReference &aCallback, int32_t aPriority);

    using SubAssets = std::vector<Engine::Ref<Engine::Object>>;
    /// Gets all sub-assets in their order; or none, with a reference that says what failed.
    using ActionSubAssets =
        Engine::Delegate<void(const AssetReferencePtr &aReference, const std::shared_ptr<SubAssets> &aSubAssets)>;
    /// Loads all sub-assets of an asset; a sub-asset's name in the key doesn't count.
    void LoadAllSubAssetsAsync(const std::string &aLoadAssetKey, const ActionSubAssets &aCallback, int32_t aPriority);

    bool IsAssetLoaded(const std::string &aLoadAssetKey) const;
    /// Splits a load key. The sub-asset's name is empty if the key has none.
    static void ParseAssetKey(const std::string &aLoadAssetKey, std::string &aAssetKey, std::string &aSubAssetName);

    bool AddAssetRef(const std::string &aRuntimeAssetKey);
    /// The count goes in the manager's next step, if it is still of that generation.
    void ReturnAsset(const std::string &aRuntimeAssetKey, int32_t aGeneration);
    /// Makes a reference of the manager's current generation.
    AssetReferencePtr CreateAssetReference(const std::string &aAssetKey, const std::string &aRuntimeAssetKey,
                                           Engine::Object *aAsset, LoadErrno aErrno) const;
    /// The answer to a load that has ended: to the asset, or to the sub-asset of that name.
    AssetReferencePtr CreateAssetReferenceFromRuntimeAssetInfo(const std::string &aLoadAssetKey,
                                                               const RuntimeResourceStore::Asset &aInfo,
                                                               std::string_view aSubAssetName) const;

    /// Lets go of everything at the end of the manager's next step, then calls back all who have asked for that. Loads
    /// that run until then are answered with `AssetMgrResetting`.
    void Reset(const Engine::Delegate<void()> &aResetDoneCallback);
    /// The same at once.
    void ResetSync();

    /// Steps loads, takes back references, unloads what nobody needs, and ends a reset.
    void OnUpdate() override;

    /// None before `Init`.
    IResourceProvider *ResourceProvider() const { return mResourceProvider.get(); }
    RuntimeResourceStore *RuntimeResStore() const { return mRuntimeResStore.get(); }
    AssetManagerSetting Setting;
    /// The latest keys that were loaded while the game waited.
    std::vector<std::string> syncLoadOnFrameList;
    /// How often it was begun anew. References of earlier generations count for nothing.
    int32_t Generation = 0;

protected:
    /// The one form that each load and each question goes by, however the caller has written it.
    virtual std::string KeyOf(const std::string &aLoadAssetKey) const { return aLoadAssetKey; }

private:
    /// The two names in a load key.
    struct Key
    {
        std::string_view Asset, SubAsset;
    };
    static Key Split(const std::string &aLoadAssetKey);
    AssetReferencePtr loadAssetSync(const std::string &aLoadAssetKey, const Key &aKey, bool aIsSceneAsset,
                                    int32_t aPriority);
    void loadAssetAsync(const std::string &aLoadAssetKey, const Key &aKey, bool aIsSceneAsset,
                        const ActionAssetReference &aCallback, int32_t aPriority);
    void UpdateLoadRequests();
    void UpdateReturnAsset();
    void UpdateUnusedBundles();

    std::shared_ptr<IResourceProvider> mResourceProvider;
    std::unique_ptr<RuntimeResourceStore> mRuntimeResStore;
    std::list<LoadRequest> mRunningLoadRequests, mFinishLoadReqList;            // in the order of the calls
    std::unordered_map<std::string_view, LoadRequest *> mRunningLoadRequestMap; // both, by asset key
    Engine::Delegate<void()> mResetDoneCallback;
    bool mIsReseting = false;
    double mNextUnload = 0;
};
}
