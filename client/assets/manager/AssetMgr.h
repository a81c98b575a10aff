#pragma once

#include "client/assets/manager/AssetReference.h"
#include "client/assets/manager/IResourceProvider.h"
#include "client/assets/manager/RuntimeResourceStore.h"
#include "engine/scene/Component.h"

namespace Quillmark::AssetManager
{
class LoadRequest;

struct AssetManagerSetting
{
    /// Seconds for which no asset needed a bundle before it may be unloaded.
    static constexpr float AssetBundleUnloadDelay = 3;
    /// Such bundles are unloaded while the program uses more memory than so many bytes; never if it is 0 or less.
    int32_t AssetBundleUnloadMemorySize = 100 << 20;
};

/// Loads assets out of bundles, keeps those that somebody holds, and lets go of the others. A load key is an asset's
/// key, behind which the name of a sub-asset may stand: "ui/icons.png[sword]". Main thread only, unless said otherwise.
class AssetMgr : public Engine::Component
{
public:
    static Engine::Ref<AssetMgr> Instance;
    /// On the scene object of that name. It is made if it is missing, and stays through all scenes.
    static void CreateAssetMgrInstance(const std::string &aName);

    AssetMgr();
    ~AssetMgr() override;
    /// Begins anew with nothing loaded. To be called before the first load, and after each reset.
    void Init(std::shared_ptr<IResourceProvider> aResourceProvider);

    /// Never none: the reference's `Errno` tells what failed.
    AssetReferencePtr LoadAssetSync(const std::string &aLoadAssetKey, int32_t aPriority);
    /// Calls back in a later step of the manager, never within this call.
    void LoadAssetAsync(const std::string &aLoadAssetKey, const ActionAssetReference &aCallback, int32_t aPriority);
    /// These make a scene's bundles ready; the reference's asset is empty.
    AssetReferencePtr LoadSceneAssetSync(const std::string &aSceneName, int32_t aPriority);
    void LoadSceneAssetAsync(const std::string &aSceneName, const ActionAssetReference &aCallback, int32_t aPriority);

    using SubAssets = std::vector<Engine::Ref<Engine::Object>>;
    /// All sub-assets in their order; or none, with a reference that says what failed.
    using ActionSubAssets =
        Engine::Delegate<void(const AssetReferencePtr &aReference, const std::shared_ptr<SubAssets> &aSubAssets)>;
    /// Of an asset; a sub-asset's name in the key doesn't count.
    void LoadAllSubAssetsAsync(const std::string &aLoadAssetKey, const ActionSubAssets &aCallback, int32_t aPriority);

    bool IsAssetLoaded(const std::string &aLoadAssetKey) const;
    /// Splits a load key. The sub-asset's name is empty if the key has none.
    static void ParseAssetKey(const std::string &aLoadAssetKey, std::string &aAssetKey, std::string &aSubAssetName);

    bool AddAssetRef(const std::string &aRuntimeAssetKey);
    /// From any thread: the count goes in the manager's next step, if it is still of that generation.
    static void ReturnAsset(std::string aRuntimeAssetKey, int32_t aGeneration);
    /// Of the current generation.
    AssetReferencePtr CreateAssetReference(const std::string &aAssetKey, const std::string &aRuntimeAssetKey,
                                           Engine::Object *aAsset, LoadErrno aErrno) const;
    /// The answer to a load that has ended.
    AssetReferencePtr CreateAssetReferenceFromRuntimeAssetInfo(const std::string &aLoadAssetKey,
                                                               const std::string &aAssetKey,
                                                               const std::string &aSubAssetName) const;

    /// Lets go of everything as soon as no load runs any more, then calls back. Whatever ends until then is answered
    /// with `AssetMgrResetting`.
    void Reset(const Engine::Delegate<void()> &aResetDoneCallback);
    /// The same at once. `Init` must follow.
    void ResetSync();

    /// Steps loads, takes back references, unloads what nobody needs, and ends a reset.
    void OnUpdate() override;

    /// None before `Init`, here and below.
    IResourceProvider *ResourceProvider() const { return mResourceProvider.get(); }
    RuntimeResourceStore *RuntimeResStore() const { return mRuntimeResStore.get(); }
    AssetManagerSetting Setting;
    /// How often it was begun anew. References of earlier generations count for nothing.
    int32_t Generation = 0;

private:
    struct Key
    {
        explicit Key(const std::string &aLoadAssetKey) { ParseAssetKey(aLoadAssetKey, Asset, SubAsset); }
        std::string Asset, SubAsset;
    };
    AssetReferencePtr loadAssetSync(const std::string &aLoadAssetKey, const std::string &aAssetKey,
                                    const std::string &aSubAssetName, bool aIsSceneAsset, int32_t aPriority);
    void loadAssetAsync(const std::string &aLoadAssetKey, const std::string &aAssetKey,
                        const std::string &aSubAssetName, bool aIsSceneAsset, const ActionAssetReference &aCallback,
                        int32_t aPriority);
    void UpdateLoadRequests();
    void UpdateReturnAsset();

    std::shared_ptr<IResourceProvider> mResourceProvider;
    std::unique_ptr<RuntimeResourceStore> mRuntimeResStore;
    std::vector<std::unique_ptr<LoadRequest>> mRunningLoadRequests; // in their order, one for each asset key
    std::unordered_map<std::string_view, LoadRequest *> mRunningLoadRequestMap; // by that key
    Engine::Delegate<void()> mResetDoneCallback;
    bool mIsReseting = false;
};
}
