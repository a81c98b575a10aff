/*
 * Works out which files of a target list the client lacks, and where each lies while it is fetched
 * and once it is installed. Names from the lists become parts of paths, so stray ones can be found
 * beforehand. Missing files are collected in one map by name, a copy already on the disk is
 * recognised by its size, and installing moves the file into the folder of its type.
 */
#include "client/assets/update/UpdateFiles.h"

#include "client/assets/AssetMgr.h"
#include "client/core/EnvPath.h"
#include "client/util/FileUtils.h"

using Quillmark::Framework::FileUtils;
using Quillmark::Framework::AssetManager::AssetMgr;

namespace Quillmark::Game
{
namespace
{
constexpr const char *UPDATE_TEMP_SUFFIX = "!.update_temp";

/// Of any folder: it is joined onto others.
bool IsStray(const std::string &aName)
{
    // "a/../b" is caught by its "..", "/a" by its root, and "a/" by the empty part at its end. An
    // empty name has no parts at all, so it needs the check after the loop.
    for (const std::filesystem::path &part : std::filesystem::path(aName))
        if (part.empty() || part == "." || part == ".." || part == "/") return true;
    return aName.empty() || aName.find('\0') != aName.npos;
}

template <class Files>
void AddMissing(const Files &aTarget, const Files *aCurrent, AssetType aType, SingleAssets &aMissing)
{
    // Names alone decide; size and hash are only taken along. If two types share a name,
    // try_emplace keeps the first, so a bundle wins over the types added after it.
    for (const auto &[name, info] : aTarget)
        if (!aCurrent || !aCurrent->contains(name)) aMissing.try_emplace(name, info->size, info->hash, "", aType);
}
}

std::string UpdateFiles::getFileTypeText(AssetType aType)
{
    switch (aType)
    {
    case AssetType::Bundle: return std::string(AssetMgr::ResTypeAssetBundle);
    case AssetType::Meta: return std::string(AssetMgr::ResTypeMeta);
    case AssetType::Video: return std::string(AssetMgr::ResTypeVideo);
    case AssetType::Audio: return std::string(AssetMgr::ResTypeAudio);
    case AssetType::Sqlite: return std::string(AssetMgr::ResTypeSqlite);
    case AssetType::Misc: return std::string(AssetMgr::ResTypeMisc);
    }
    return {};
}

std::string UpdateFiles::FindStray(const AssetList &aList)
{
    for (const auto &[name, info] : aList.BundleFileMap())
        if (IsStray(name)) return name;
    for (const auto &[type, files] : aList.ResFileMap())
        for (const auto &[name, info] : files)
            if (IsStray(name)) return name;
    return {};
}

SingleAssets UpdateFiles::FindMissing(const AssetList &aTarget, const AssetList &aCurrent)
{
    SingleAssets missing;
    AddMissing(aTarget.BundleFileMap(), &aCurrent.BundleFileMap(), AssetType::Bundle, missing);
    for (const AssetType type : {AssetType::Misc, AssetType::Video, AssetType::Audio, AssetType::Sqlite})
    {
        const auto target = aTarget.ResFileMap().find(getFileTypeText(type));
        const auto current = aCurrent.ResFileMap().find(getFileTypeText(type));
        // A type that the target lacks needs nothing. One that only the current list lacks is
        // passed as null, and then all its files are missing.
        if (target == aTarget.ResFileMap().end()) continue;
        AddMissing(target->second, current == aCurrent.ResFileMap().end() ? nullptr : &current->second, type, missing);
    }
    return missing;
}

std::string UpdateFiles::FetchedPath(const std::string &aName, const SingleAsset &aAsset)
{
    const char *folder = aAsset.AssetType == AssetType::Audio ? "audio/" : "";
    return AssetMgr::ResHotfixRoot + folder + aName + UPDATE_TEMP_SUFFIX;
}

std::string UpdateFiles::InstalledPath(const std::string &aName, const SingleAsset &aAsset)
{
    using Framework::Enviornment::Replaced;
    // An audio name carries its hash while it is fetched but not once installed: "a.1f.x" with the
    // hash "1f" becomes "a.x".
    const std::string name = aAsset.AssetType == AssetType::Audio ? Replaced(aName, "." + aAsset.hash, "") : aName;
    return AssetMgr::ResHotfixRoot + getFileTypeText(aAsset.AssetType) + "/" + name;
}

std::string UpdateFiles::FindCopy(const std::string &aName, const SingleAsset &aAsset)
{
    for (const std::string &path :
         {FetchedPath(aName, aAsset), AssetMgr::ResHotfixRoot + aName, InstalledPath(aName, aAsset)})
    {
        // With an error code these calls don't throw. If the size can't be read, it comes back as
        // the largest number, which turns into -1 and matches no real size.
        std::error_code error;
        if (std::filesystem::is_regular_file(path, error) &&
            int64_t(std::filesystem::file_size(path, error)) == aAsset.size)
            return path;
    }
    return {};
}

std::string UpdateFiles::Install(const std::string &aName, const SingleAsset &aAsset)
{
    // The caller must have set the asset's path to where the file lies now.
    const std::string path = InstalledPath(aName, aAsset);
    FileUtils::EnsureDir(path);
    return FileUtils::MoveOverwrite(aAsset.path, path);
}
}
