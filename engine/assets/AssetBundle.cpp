/*
 * Loads bundles and hands out their assets, each made once and kept by path. A request reads the
 * bundle's files in a task, and the bundle itself is made when `Bundle` is first called. From then
 * until its end it stands in a shared list, which lookups by complete path search from the newest
 * back. Every lookup ends in `Begin`, which reuses or starts the asset.
 */
#include "engine/assets/AssetBundle.h"

#include "engine/assets/BundleFiles.h"
#include "engine/assets/BundledAsset.h"
#include "engine/core/Console.h"
#include "engine/core/Describe.h"
#include "engine/core/LowerCase.h"
#include "engine/scene/Scene.h"

#include <algorithm>

namespace Engine
{
static const auto assetDescription = Describe<Asset, Object>("Engine.Asset");
static const auto description =
    Describe<AssetBundle, Asset>("Engine.AssetBundle").Members<&AssetBundle::Paths, &AssetBundle::LoadScene>();

namespace
{
// In the order in which they were made. The pointers own nothing: a bundle adds itself in its
// constructor and removes itself in `OnEnd`. There is no lock, so this is for one thread.
std::vector<AssetBundle *> loaded;

using Files = std::shared_ptr<const BundleFiles>;

class Request : public BundleRequest
{
public:
    // The task keeps the stream alive, but only a view of the owner, whose text must therefore
    // outlive it.
    Request(std::shared_ptr<Stream> aStream, std::string aName, int32_t aPriority, std::string_view aOwner)
        : mName(std::move(aName)), mFiles([stream = std::move(aStream), aOwner]() -> Files
                                          { return std::make_shared<BundleFiles>(stream, aOwner); },
                                          aPriority)
    {
    }

    bool Done() const override { return mFiles.IsDone(); }
    AssetBundle *Bundle() override
    {
        // The task's result is moved out below and can be taken only once. Setting the flag first
        // also means that a failure is reported once, and later calls return none.
        if (std::exchange(mIsTold, true)) return mBundle.Get();
        try
        {
            mBundle = New<AssetBundle>(mName, std::move(mFiles.Result()));
        }
        catch (const std::exception &error)
        {
            Console::Error("can't read the bundle " + mName + ": " + error.what());
        }
        return mBundle.Get();
    }

private:
    const std::string mName;
    Task<Files> mFiles;
    bool mIsTold = false;
    Ref<AssetBundle> mBundle;
};
}

AssetBundle *AssetBundle::Load(std::shared_ptr<Stream> aStream, const std::string &aName, std::string_view aOwner)
{
    // Loading at once is the same request, asked for its bundle straight away.
    return LoadAsync(std::move(aStream), aName, 0, aOwner)->Bundle();
}

std::shared_ptr<BundleRequest> AssetBundle::LoadAsync(std::shared_ptr<Stream> aStream, const std::string &aName,
                                                      int32_t aPriority, std::string_view aOwner)
{
    return std::make_shared<Request>(std::move(aStream), aName, aPriority, aOwner);
}

AssetBundle::AssetBundle(const std::string &aName, std::shared_ptr<const BundleFiles> aFiles)
    : Asset(aName), mFiles(std::move(aFiles))
{
    loaded.push_back(this);
}

void AssetBundle::OnEnd()
{
    // Leaves the list before the files are released, because searches through the list use each
    // bundle's files without a check.
    std::erase(loaded, this);
    for (const auto &[path, asset] : mAssets) asset->End(); // others may still hold it
    mAssets.clear();
    mFiles.reset();
}

bool AssetBundle::IsUsed(const AssetUse &aUse) const
{
    return std::ranges::any_of(mAssets, [&](const auto &aEntry) { return aEntry.second->IsUsed(aUse); });
}

std::vector<std::string> AssetBundle::Paths() const { return mFiles->Paths(); }

Object *AssetBundle::LoadAsset(const std::string &aName)
{
    const auto asset = LoadAssetAsync(aName, 0);
    return asset ? asset->Asset() : nullptr;
}

std::vector<Object *> AssetBundle::LoadAssetWithSubAssets(const std::string &aName)
{
    const auto asset = LoadAssetAsync(aName, 0);
    return asset ? asset->AllAssets() : std::vector<Object *>();
}

std::shared_ptr<BundledAsset> AssetBundle::LoadAssetAsync(const std::string &aName, int32_t aPriority)
{
    // Asked first, since a bundle that has ended has no files to look in.
    const std::string *path = IsEnding() ? nullptr : mFiles->PathOf(aName);
    return path ? Begin(*path, aPriority) : nullptr;
}

// With the path in an older bundle of owner A and a newer one of owner B, a request for A gets the
// older. A request for any third owner gets the newer.
std::shared_ptr<BundledAsset> AssetBundle::LoadPathAsync(const std::string &aPath, int32_t aPriority,
                                                         std::string_view aOwner)
{
    // The one that came last knows best.
    auto found = std::find_if(loaded.rbegin(), loaded.rend(),
                              [&](const AssetBundle *aBundle)
                              { return aBundle->mFiles->Owner == aOwner && aBundle->mFiles->Has(aPath); });
    // None of this owner's bundles has it, so any other will do, again from the newest back.
    if (found == loaded.rend())
        found = std::find_if(loaded.rbegin(), loaded.rend(),
                             [&](const AssetBundle *aBundle) { return aBundle->mFiles->Has(aPath); });
    return found == loaded.rend() ? nullptr : (*found)->Begin(aPath, aPriority);
}

std::shared_ptr<BundledAsset> AssetBundle::Begin(const std::string &aPath, int32_t aPriority)
{
    // A reference into the map, so the assignment below fills the entry that was just made. Later
    // requests share it, and their priority has no effect unless the asset was lost and is begun
    // anew.
    auto &asset = mAssets[aPath];
    if (!asset || asset->IsLost()) asset = std::make_shared<BundledAsset>(mFiles, aPath, aPriority);
    return asset;
}

/// The complete path of what a loaded bundle has, or nothing. Of several with that end, the shortest: the others lie in
/// further folders.
[[gnu::cold]] static std::string Complete(const std::string &aPath)
{
    // The slash in front makes whole names match: "harbour.scene" finds "Scene/harbour.scene", but
    // not "Scene/oldharbour.scene". Of equally short paths, the first found stays.
    const std::string wanted = ToLower('/' + aPath);
    std::string found;
    for (const AssetBundle *bundle : loaded)
        for (const std::string &path : bundle->Paths())
            if (ToLower('/' + path).ends_with(wanted) && (found.empty() || path.size() < found.size())) found = path;
    return found;
}

void AssetBundle::LoadScene(const std::string &aPath)
{
    const auto asset = LoadPathAsync(aPath, 0);
    // The slow search through all paths is made only when the exact path fails. What it finds
    // comes from a bundle's own list, so the second call should find it directly.
    if (!asset)
        if (const std::string path = Complete(aPath); !path.empty()) return LoadScene(path);
    // Becomes null as well if the asset is something other than a scene object.
    const Ref<SceneObject> scene = asset ? dynamic_cast<SceneObject *>(asset->Asset()) : nullptr;
    // Thrown before any scene is left, so a wrong path changes nothing.
    if (!scene) throw std::runtime_error("no loaded bundle has the scene \"" + aPath + "\"");
    Scene::Load(aPath, [scene] { SceneObject::Copy(*scene); }); // throws if leaving the others has unloaded it
}
}
