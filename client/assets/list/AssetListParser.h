#pragma once

#include "engine/core/Value.h"

#include <unordered_map>

namespace Quillmark::AssetManager::ResourceProvider
{
/// A file of the game's resources. Its name has a hash of its content between its last two dots.
struct ResFileInfo
{
    int64_t size = 0;
    std::string hash;
};

/// A bundle, with the assets in it.
struct BundleFileInfo : ResFileInfo
{
    /// The folder of them all, without a slash at its end; or empty.
    std::string AssetPathRoot;
    /// The assets' paths, below `AssetPathRoot` if there is one.
    std::vector<std::string> AssetSubPathArr;
    /// Names of the bundles that this one needs.
    std::vector<std::string> DepBundles;

    // For scripts, which test whether there is one.
    Engine::Value RootOrNone() const { return AssetPathRoot.empty() ? Engine::Value() : AssetPathRoot; }
    void SetRoot(const Engine::Value &aRoot) { AssetPathRoot = aRoot.ToText(); }
};

/// The bundles by their file names, with the hash.
using BundleFileMap = std::unordered_map<std::string, std::shared_ptr<BundleFileInfo>>;
using ResFiles = std::unordered_map<std::string, std::shared_ptr<ResFileInfo>>;
/// Files by their type, such as "sqlite" or "movie".
using ResFileMap = std::unordered_map<std::string, ResFiles>;
/// Lines by section.
using ExtraInfoMap = std::unordered_map<std::string, std::vector<std::string>>;

/// Reads and writes the text of an asset list:
///
///   1.0.37
///   ;Bundle
///   +ui_main.9f2c41.ab 48213 0,7,12
///   Assets/GameResources/UI
///   Main.objtpl
///   Icons/sword.png
///   ;sqlite
///   heroes.77ab01.db 10240
///   #notes
///   any text
///
/// A bundle's line has its size and the places of those that it needs, counted from 0. Then come the paths of its
/// assets: one alone is complete, of several the first is the folder of the others.
class AssetListParser
{
public:
    /// What is wrong goes to the log.
    static bool ParseAssetList(std::string_view aContent, BundleFileMap &aBundles, ResFileMap &aResFiles,
                               ExtraInfoMap &aExtraInfos);
    /// The same text for the same content. Any map may be none. Throws `std::invalid_argument` if a bundle needs one
    /// that isn't there.
    static std::string Serialize(const std::string &aVersion, const BundleFileMap *aBundles,
                                 const ResFileMap *aResFiles, const ExtraInfoMap *aExtraInfos);

    /// "77ab01" and "heroes.db" of "heroes.77ab01.db". Empty if the name has fewer than two dots.
    static std::string ParseHashInFileName(std::string_view aFileName);
    static std::string RemoveHashInFileName(std::string_view aFileName);
};
}
