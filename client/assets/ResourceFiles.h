#pragma once

#include "client/assets/AssetList.h"
#include "client/assets/list/PackageFiles.h"

#include <unordered_set>

namespace Quillmark::Framework::AssetManager
{
/// Where the game's files lie. Which there are, says the list in force: the package's own, or that of an update.
class ResourceFiles : public PackageFiles
{
public:
    /// Where a file lies that is in no bundle, by its name without the hash: the update's copy if there is one, else
    /// the package's, complete or as seen from the package.
    std::string GetResPath(const std::string &aResPath, const std::string &aResType, bool aFullPathInApk,
                           bool &aIsHotfix) const;
    std::string GetMetaPath(const std::string &aConfigName) const;
    std::string GetMiscPath(const std::string &aMiscFile) const;
    std::string GetDBPath(const std::string &aConfigName, bool &aIsHotfix) const;
    std::string GetVideoPath(const std::string &aVideoFile) const;

    const std::shared_ptr<AssetList> &CurAssetList() const { return mCurAssetList; }
    void SetCurAssetList(std::shared_ptr<AssetList> aList) { mCurAssetList = std::move(aList); }
    /// The versions of the package's list and of the one in force.
    std::string PackageVersion = "0.0.0", HotfixVersion = "0.0.0";

    static constexpr std::string_view ResTypeAssetBundle = "bundles", ResTypeSqlite = "sqlite", ResTypeMisc = "misc",
                                      ResTypeAudio = "audio", ResTypeVideo = "movie", ResTypeMeta = "meta";
    static constexpr std::string_view ASSETPACK_BUNDLE = "bundlepack", ASSETPACK_RES = "respack";
    /// The preference that has the version of the package for which the update was made.
    static constexpr std::string_view VERSION_AFTER_HOTFIX_KEY = "Version_After_Hotfix";
    /// Folders with a slash at their end; scripts may set others.
    static std::string ResShippedRoot, ResHotfixRoot;
    static std::string ASSET_LIST_FILE_CHECK_PATH, ASSET_LIST_HOTFIX_PATH;
    /// Sets these to the folders of the game that begins.
    static void FindRoots();
    /// Whether the package's bundles, or all its resources, come in an archive of their own; and whether that is large.
    static bool UseABB, UseABB800M, UseOBBSub;

    /// The package's list, which is yet to be loaded.
    static std::shared_ptr<AssetList> GetPackageAssetList();
    /// -1, 0 or 1, by the parts that both have.
    static int32_t CompareVersion(const std::string &aVersion, const std::string &bVersion);

    /// Where the files of the asset pack that is read in place begin, for those who read them by address:
    /// "jar:file:///packs/respack.zip!/assets/assetpack". Empty if there is none.
    static std::string AssetPackPath;

protected:
    /// Sounds that are read from an asset pack, by their names in the package's list.
    std::unordered_set<std::string> mPackSounds;

private:
    std::shared_ptr<AssetList> mCurAssetList;
};
}
