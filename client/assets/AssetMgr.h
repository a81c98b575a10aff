// The asset manager that the client and its scripts use; `manager/AssetMgr.h` is what it is made of.
#pragma once

#include "client/assets/AssetClasses.h"
#include "client/assets/IAssetHolder.h"
#include "client/assets/ResourceFiles.h"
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
/// "Assets/GameResources/".
class AssetMgr : public Quillmark::AssetManager::AssetMgr, public ResourceFiles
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

    /// The path with "Assets/GameResources/" in front, if it was left out.
    static std::string FormatPath(const std::string &aPath);
    /// Whether a load would find it in the list.
    bool AssetExist(const std::string &aPath) const;
    /// Whether there is a script's source, such as "Game/LuaApp.lua".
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

    /// Loads an asset for callers that keep the reference themselves. None if there is no such asset of that class,
    /// which is logged.
    static AssetReferencePtr LoadAs(const std::string &aPath, const Engine::Class &aType);

    /// Unloads at once what nobody holds or shows.
    void GC();
    /// Gives back what is held outside of pages, as at a game's end.
    static void releaseAssetReference();
    /// Writes to the log what is loaded, and how many hold it.
    void ReportAssetsUsage() const;
    /// Empty: nobody takes the times.
    static std::string LoadAssetSyncTimeInfo() { return {}; }

    /// Always: there is nothing to set.
    bool UsingAssetBundle() const { return true; }
    void SetUsingAssetBundle(bool) {}

    /// Keeps the references without an owner. Until a higher room serves this, they are kept here.
    static Hook<void(const AssetReferencePtr &aReference)> addAssetRef;

protected:
    std::string KeyOf(const std::string &aPath) const override;

private:
    void InitResourceProvider();
    static Engine::Object *GetAsset(const std::string &aPath, Engine::Object *aOwner, const Engine::Class &aType);

    AssetReferencePtr mLuaAssetRef; // of the last source loaded
    std::vector<AssetReferencePtr> mOwnerless;
};
}

namespace Quillmark::Framework::LuaIntegration
{
using Quillmark::AssetManager::ActionAssetReference;
}
