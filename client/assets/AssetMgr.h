#pragma once

#include "client/assets/AssetClasses.h"
#include "client/assets/AssetList.h"
#include "client/assets/IAssetHolder.h"
#include "client/assets/manager/AssetMgr.h"
#include "client/core/Hook.h"

namespace Quillmark::Framework::AssetManager
{
using Quillmark::AssetManager::ActionAssetReference;
using Quillmark::AssetManager::AssetReference;
using Quillmark::AssetManager::AssetReferencePtr;
using Quillmark::AssetManager::LoadErrno;

/// How urgent a load is. What the client loads by itself is `Normal`.
struct AssetLoadPriority
{
    static constexpr int32_t Low = 0, Normal = 2, High = 4;
};

/// What the whole client and its scripts load assets through. Paths may be written in any letter case, and without
/// "Assets/GameResources/". Which files there are, says the list in force: the package's own, or that of an update.
class AssetMgr : public Quillmark::AssetManager::AssetMgr
{
public:
    static Engine::Ref<AssetMgr> Instance;

    /// The first step of the app's start.
    static void InitOnLaunch() { CreateInstance("AssetMgr"); }
    static void CreateInstance(const std::string &aName);
    /// Chooses the list in force, each time the game starts.
    void Init();
    /// Puts the update's list in force, without a restart.
    void ReloadAssetList();

    AssetReferencePtr LoadAssetSync(const std::string &aLoadAssetKey, int32_t aPriority);
    void LoadAssetAsync(const std::string &aLoadAssetKey, const ActionAssetReference &aCallback, int32_t aPriority);
    AssetReferencePtr LoadSceneAssetSync(const std::string &aSceneName, int32_t aPriority);
    void LoadSceneAssetAsync(const std::string &aSceneName, const ActionAssetReference &aCallback, int32_t aPriority);
    void LoadAllSubAssetsAsync(const std::string &aLoadAssetKey, const ActionSubAssets &aCallback, int32_t aPriority);
    bool IsAssetLoaded(const std::string &aLoadAssetKey) const;
    /// With "Assets/GameResources/" in front, if it was left out.
    static std::string FormatPath(const std::string &aPath);
    /// Whether a load would find it in the list.
    bool AssetExist(const std::string &aPath) const;
    /// The same for a script's source, such as "Game/LuaApp.lua".
    bool LuaExist(const std::string &aPath) const;
    std::optional<Engine::Bytes> LoadLua(const std::string &aKey);

    /// The asset, or none, which is logged. The owner keeps the reference if it is an `IAssetHolder`; without one, it
    /// is kept until the lowest page closes.
    static Engine::TextAsset *GetAssetTextAsset(const std::string &aPath, Engine::Object *aOwner);
    static Engine::Texture *GetAssetTexture(const std::string &aPath, Engine::Object *aOwner);
    static Engine::Shader *GetAssetShader(const std::string &aPath, Engine::Object *aOwner);
    static Engine::Material *GetAssetMaterial(const std::string &aPath, Engine::Object *aOwner);
    static Engine::Sprite *GetAssetSprite(const std::string &aPath, Engine::Object *aOwner);
    static Engine::SpriteAtlas *GetAssetSpriteAltas(const std::string &aPath, Engine::Object *aOwner);
    static Engine::Font *GetAssetFont(const std::string &aPath, Engine::Object *aOwner);
    static UIAnimationCurve::AnimationCurveData *GetAssetAnimationCurveData(const std::string &aPath,
                                                                            Engine::Object *aOwner);
    static Engine::SkeletonData *GetAssetSkeletonDataAsset(const std::string &aPath, Engine::Object *aOwner);
    static Engine::AnimatorController *GetAssetRuntimeAnimatorController(const std::string &aPath,
                                                                         Engine::Object *aOwner);

    /// Where a file lies that is in no bundle, by its name without the hash: the update's copy if there is one, else
    /// the package's, complete or as seen from the package.
    std::string GetResPath(const std::string &aResPath, const std::string &aResType, bool aFullPathInApk,
                           bool &aIsHotfix) const;
    std::string GetMetaPath(const std::string &aConfigName) const;
    std::string GetMiscPath(const std::string &aMiscFile) const;
    std::string GetDBPath(const std::string &aConfigName, bool &aIsHotfix) const;
    std::string GetVideoPath(const std::string &aVideoFile) const;

    /// Unloads at once what nobody holds.
    void GC();
    /// Before a restart: gives back what is held outside of pages.
    static void releaseAssetReference();
    /// Writes to the log what is loaded, and how many hold it.
    void ReportAssetsUsage() const;
    /// Empty: nobody takes the times.
    static std::string LoadAssetSyncTimeInfo() { return {}; }

    // The package's files, and what marks its kind.
    static constexpr std::string_view ASSET_LIST_FILE = "AssetList.txt", LAST_ASSET_LIST_FILE = "LastAssetList.txt",
                                      AAB_CHECK_FILE = "AndroidAppBundle", OBB_CHECK_FILE = "OBBCheck",
                                      OBB_800M_CHECK_FILE = "OBB800MCheck", OBB_SUB_CHECK_FILE = "OBBSUBCheck";
    static constexpr std::string_view ResTypeAssetBundle = "bundles", ResTypeSqlite = "sqlite", ResTypeMisc = "misc",
                                      ResTypeAudio = "audio", ResTypeVideo = "movie", ResTypeMeta = "meta";
    static constexpr std::string_view ASSETPACK_BUNDLE = "bundlepack", ASSETPACK_RES = "respack";
    /// The preference that has the version of the package for which the update was made.
    static constexpr std::string_view VERSION_AFTER_HOTFIX_KEY = "Version_After_Hotfix";
    /// Folders with a slash at their end; scripts may set others.
    static std::string ResShippedRoot, ResHotfixRoot;
    static std::string ASSET_LIST_FILE_CHECK_PATH, ASSET_LIST_HOTFIX_PATH;
    /// Whether the package's bundles, or all its resources, come in an archive of their own; and whether that is large.
    static bool UseABB, UseABB800M, UseOBBSub;

    /// Not loaded yet.
    static std::shared_ptr<AssetList> GetPackageAssetList();
    /// -1, 0 or 1, by the parts that both have.
    static int32_t CompareVersion(const std::string &aVersion, const std::string &bVersion);

    const std::shared_ptr<AssetList> &CurAssetList() const { return mCurAssetList; }
    void SetCurAssetList(std::shared_ptr<AssetList> aList) { mCurAssetList = std::move(aList); }
    /// Of the package's list, and of the one in force.
    std::string PackageVersion = "0.0.0", HotfixVersion = "0.0.0";
    /// The latest keys that were loaded while the game waited.
    std::vector<std::string> syncLoadOnFrameList;
    /// Always: there is nothing to set.
    bool UsingAssetBundle() const { return true; }
    void SetUsingAssetBundle(bool) {}

    // Higher rooms serve these. Until somebody keeps the references without an owner, they are kept here.
    static Hook<void(const AssetReferencePtr &aReference)> addAssetRef;
    static Hook<void()> clearAssetRefs, ReleaseLightmaps, ReleaseMoon;
    static Hook<std::string()> AssetPackPath;

private:
    void InitResourceProvider();
    static Engine::Object *GetAsset(const std::string &aPath, Engine::Object *aOwner, const Engine::Class &aType);

    std::shared_ptr<AssetList> mCurAssetList;
    AssetReferencePtr mLuaAssetRef; // of the last source loaded
    std::vector<AssetReferencePtr> mOwnerless;
};
}
