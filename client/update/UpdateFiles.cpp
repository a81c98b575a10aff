/*
 * Compares version lists with what lies on the device, and derives the paths of each file.
 * FindStray belongs first, since the other methods join names onto folders as they stand.
 * FindMissing gathers the files to bring, FindCopy looks for what an earlier attempt left, and
 * Install expects the asset's path to name a copy that is already there.
 */
#include "client/update/UpdateFiles.h"

#include "client/assets/AssetMgr.h"
#include "client/assets/HotfixFiles.h"
#include "client/core/EnvPath.h"
#include "client/files/FileUtils.h"

using Quillmark::Framework::FileUtils;
using Quillmark::Framework::AssetManager::AssetMgr;
using Quillmark::Framework::AssetManager::HotfixFiles;

namespace Quillmark::Game
{
namespace
{
/// Whether the name leads out of the folder that it is joined onto.
bool IsStray(const std::string &aName)
{
    // Splitting "a/../b" gives "..", "/a" gives "/" first, and "a/" ends in an empty part, so all
    // three are refused.
    for (const std::filesystem::path &part : std::filesystem::path(aName))
        if (part.empty() || part == "." || part == ".." || part == "/") return true;
    // An empty name has no parts for the loop to see, and a zero byte would end the path early in
    // a C string.
    return aName.empty() || aName.find('\0') != aName.npos;
}

bool IsStray(const std::string &aName, const std::string &aHash)
{
    // Taking the hash out can open a way up: with the hash 6fab03, "..6fab03./a" passes as it
    // stands but becomes "../a".
    return IsStray(aName) || IsStray(Framework::Enviornment::Replaced(aName, "." + aHash, ""));
}

/// Whether there is a sound that may be another version's: an update that was cut off may have put it there.
bool MayBeReplaced(const std::string &aName, const SingleAsset &aAsset)
{
    // Sounds of different versions share one path, as it has no hash, so a file there doesn't tell
    // which version it is.
    return aAsset.AssetType == AssetType::Audio &&
           FileUtils::IsFileExist(UpdateFiles::InstalledPath(aName, aAsset), false);
}

template <class Files>
void AddMissing(const Files &aTarget, const Files &aPackage, const Files &aTrusted, AssetType aType,
                SingleAssets &aMissing)
{
    const HotfixFiles files(UpdateFiles::getFileTypeText(aType));
    for (const auto &[name, info] : aTarget)
    {
        const SingleAsset asset{info->size, info->hash, "", aType, {}};
        const bool isOwn = aPackage.contains(name), // the package or its asset packs bring it
            isThere = files.IsFound(name, *info, isOwn, !aTrusted.contains(name));
        // A sound that the package lacks is listed again if a file lies at its installed path,
        // even when it was found.
        if (isThere && (isOwn || !MayBeReplaced(name, asset))) continue;
        const auto [file, isNew] = aMissing.emplace(name, asset);
        // A name already listed under another kind is fetched once: Misc is added before Audio, so
        // a file in both is a Misc entry with Audio as its twin.
        if (!isNew) file->second.Twins.push_back(aType);
    }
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
        if (IsStray(name, info->hash)) return name;
    for (const auto &[type, files] : aList.ResFileMap())
        for (const auto &[name, info] : files)
            if (IsStray(name, info->hash)) return name;
    return {};
}

SingleAssets UpdateFiles::FindMissing(const AssetList &aTarget, const AssetList &aPackage, const AssetList &aTrusted)
{
    SingleAssets missing;
    AddMissing(aTarget.BundleFileMap(), aPackage.BundleFileMap(), aTrusted.BundleFileMap(), AssetType::Bundle, missing);
    for (const AssetType type : {AssetType::Misc, AssetType::Video, AssetType::Audio, AssetType::Sqlite})
    {
        const std::string name = getFileTypeText(type);
        AddMissing(aTarget.FilesOf(name), aPackage.FilesOf(name), aTrusted.FilesOf(name), type, missing);
    }
    return missing;
}

int64_t UpdateFiles::RoomFor(const SingleAssets &aFiles)
{
    constexpr int64_t BLOCK = 4096;
    int64_t room = 0;
    for (const auto &[name, asset] : aFiles)
    {
        // Rounds up to whole blocks, with one more for an exact multiple: 5000 bytes take 8192,
        // 4096 also take 8192, and one twin doubles that.
        room += (asset.size / BLOCK + 1) * BLOCK * int64_t(1 + asset.Twins.size());
        std::error_code error;
        const auto draft = std::filesystem::file_size(FetchedPath(name, asset), error);
        // A draft's bytes already occupy the disk. Without a draft, file_size sets the error and
        // nothing is taken off.
        if (!error) room -= int64_t(draft);
    }
    return room;
}

std::string UpdateFiles::FetchedPath(const std::string &aName, const SingleAsset &aAsset)
{
    const char *folder = aAsset.AssetType == AssetType::Audio ? "audio/" : "";
    return AssetMgr::ResHotfixRoot + folder + aName + std::string(UPDATE_TEMP_SUFFIX);
}

std::string UpdateFiles::InstalledPath(const std::string &aName, const SingleAsset &aAsset)
{
    return HotfixFiles::PathOf(getFileTypeText(aAsset.AssetType), aName, aAsset.hash);
}

std::string UpdateFiles::FindCopy(const std::string &aName, const SingleAsset &aAsset)
{
    for (const std::string &path :
         {FetchedPath(aName, aAsset), AssetMgr::ResHotfixRoot + aName, InstalledPath(aName, aAsset)})
    {
        std::error_code error;
        // A draft cut off midway fails on its size. Should file_size fail, the cast gives -1,
        // which matches no real size.
        if (std::filesystem::is_regular_file(path, error) &&
            int64_t(std::filesystem::file_size(path, error)) == aAsset.size)
            return path;
    }
    return {};
}

std::string UpdateFiles::Install(const std::string &aName, const SingleAsset &aAsset)
{
    SingleAsset twin = aAsset;
    // Twins are copied first, because the move at the end takes the source away. A failed copy
    // returns before that move.
    for (const AssetType type : aAsset.Twins)
    {
        twin.AssetType = type;
        const std::string path = InstalledPath(aName, twin);
        FileUtils::EnsureDir(path);
        std::error_code error;
        std::filesystem::copy_file(aAsset.path, path, std::filesystem::copy_options::overwrite_existing, error);
        if (error) return "can't copy it to " + path + ": " + error.message();
    }
    const std::string path = InstalledPath(aName, aAsset);
    FileUtils::EnsureDir(path);
    return FileUtils::MoveOverwrite(aAsset.path, path);
}

void UpdateFiles::Uncover(const SingleAssets &aFiles)
{
    for (const auto &[name, asset] : aFiles)
    {
        std::vector<AssetType> types = asset.Twins;
        types.push_back(asset.AssetType);
        for (const AssetType type : types)
            FileUtils::DeleteFile(InstalledPath(name, {asset.size, asset.hash, "", type, {}}));
    }
}
}
