#pragma once

#include "engine/assets/Asset.h"
#include "engine/assets/Stream.h"

#include <memory>
#include <unordered_map>
#include <vector>

namespace Engine
{
class AssetUse;
class BundledAsset;
class BundleFiles;
class BundleRequest;

/// An archive of assets, read from a stream piece by piece as they are asked for. An asset is named by its file's name,
/// "hull.png", and is made once; what it refers to in other bundles is found if those are loaded at that moment, and
/// stays empty otherwise. What can't be read is none, with a line in the console that says why.
///
/// Two owners may have bundles of the same file, and unload each its own: what an asset refers to is looked for among
/// those of its owner first. An owner is a constant text, or none.
class AssetBundle : public Asset
{
public:
    /// The name is for messages.
    static AssetBundle *Load(std::shared_ptr<Stream> aStream, const std::string &aName, std::string_view aOwner = {});
    static std::shared_ptr<BundleRequest> LoadAsync(std::shared_ptr<Stream> aStream, const std::string &aName,
                                                    int32_t aPriority, std::string_view aOwner = {});
    /// Ends it and every object loaded from it, at once. Then the stream is free.
    void Unload() { DestroyNow(this); }

    /// Whether any of its objects is in use.
    bool IsUsed(const AssetUse &aUse) const;

    /// Complete ones, in the bundle's order.
    std::vector<std::string> Paths() const;

    Object *LoadAsset(const std::string &aName);
    /// The asset, then its sub-assets in their order.
    std::vector<Object *> LoadAssetWithSubAssets(const std::string &aName);
    /// Reads and decodes beside the main thread. None if there is no such asset.
    std::shared_ptr<BundledAsset> LoadAssetAsync(const std::string &aName, int32_t aPriority);
    /// By its complete path, from whichever loaded bundle has it.
    static std::shared_ptr<BundledAsset> LoadPathAsync(const std::string &aPath, int32_t aPriority,
                                                       std::string_view aOwner = {});

    /// Leaves the loaded scenes for that one, a template "Assets/GameResources/Scene/harbour.scene" of a loaded bundle,
    /// also in other letter case and without its first folders. Throws if there is none, or if it can't be read.
    static void LoadScene(const std::string &aPath);

    AssetBundle(const std::string &aName, std::shared_ptr<const BundleFiles> aFiles);

protected:
    void OnEnd() override;

private:
    std::shared_ptr<BundledAsset> Begin(const std::string &aPath, int32_t aPriority);

    std::shared_ptr<const BundleFiles> mFiles;
    std::unordered_map<std::string, std::shared_ptr<BundledAsset>> mAssets; // by path
};

/// A bundle on its way.
class BundleRequest
{
public:
    virtual ~BundleRequest() = default;
    virtual bool Done() const = 0;
    /// The bundle, or none if it can't be read. If it isn't there yet, this waits for it.
    virtual AssetBundle *Bundle() = 0;
};
}
