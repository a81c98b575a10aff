// Any set of files; the game's own, which callers want, is `client/assets/AssetList.h`.
#pragma once

#include "client/assets/list/PathIndex.h"
#include "client/assets/manager/IResourceProvider.h"

#include <optional>

namespace Quillmark::AssetManager::ResourceProvider
{
/// One complete set of the game's resources: bundles with their assets, and other files by type. Scripts build, merge
/// and write lists too. Look-ups fail until it is loaded.
class AssetList : public IAssetList
{
public:
    AssetList() = default;

    /// Keeps the text. False if its first line is no version such as 1.0.37.
    bool Init(const std::string &aContent);
    /// Reads the text. False if that fails, which is logged.
    virtual bool Load();
    bool LoadEmptyAssetList();

    /// Replace what the list holds. The look-ups know of it after `UpdateRuntimeData`, as after a merge.
    void SetBundleFileMap(BundleFileMap aMap) { mBundleFileMap = std::move(aMap); }
    void SetResFileMap(ResFileMap aMap) { mResFileMap = std::move(aMap); }
    void SetExtraInfoMap(ExtraInfoMap aMap) { mExtraInfoMap = std::move(aMap); }
    bool UpdateRuntimeData();
    /// Adds what the other list holds. If both have the same file, which is logged, this one stays as it was.
    bool MergeAssetList(const AssetList &aOther);
    std::string Serialize() const;

    bool IsAssetExist(const std::string &aAssetKey) const override;
    virtual bool IsBundleExist(const std::string &aBundleName) const;
    bool GetBundleOfAsset(const std::string &aAssetKey, std::string &aBundleName) const override;
    bool GetDependentBundlesOfBundle(const std::string &aBundleName,
                                     std::vector<std::string> &aDepBundleArr) const override;
    /// Resource files go by their names without the hash.
    bool IsResFileExist(const std::string &aResType, const std::string &aResName) const;
    bool GetResFileByName(const std::string &aResType, const std::string &aResName, std::string &aFileName) const;

    std::string Version;
    const std::string &AssetListContent() const { return mAssetListContent; }

protected:
    explicit AssetList(bool aIgnoresCase) : mIgnoresCase(aIgnoresCase) {}

    /// What the look-ups go by.
    struct Lookups
    {
        PathIndex Assets;
        std::unordered_map<std::string, std::unordered_map<std::string, std::string>>
            ResFiles; // by type and short name
    };
    /// The look-up tables. None, which is logged, if the list isn't loaded.
    const Lookups *LookupsIfLoaded() const;

    std::optional<BundleFileMap> mBundleFileMap;
    std::optional<ResFileMap> mResFileMap;
    std::optional<ExtraInfoMap> mExtraInfoMap;
    std::optional<Lookups> mLookups;

private:
    std::string mAssetListContent;
    bool mIgnoresCase = false; // of assets' paths
};
}
