#include "client/assets/HotfixFiles.h"

#include "client/assets/AssetMgr.h"
#include "client/core/EnvPath.h"

#include <filesystem>

namespace fs = std::filesystem;

namespace Quillmark::Framework::AssetManager
{
HotfixFiles::HotfixFiles(std::string aType) : mType(std::move(aType))
{
    std::error_code error; // without the folder there are no files
    for (fs::recursive_directory_iterator file(AssetMgr::ResHotfixRoot + mType, error), end; file != end;
         file.increment(error))
        if (file->is_regular_file(error)) mSizes.emplace(file->path(), file->file_size(error));
}

std::string HotfixFiles::PathOf(const std::string &aType, const std::string &aName, const std::string &aHash)
{
    const bool isSound = aType == AssetMgr::ResTypeAudio;
    return AssetMgr::ResHotfixRoot + aType + "/" + (isSound ? Enviornment::Replaced(aName, "." + aHash, "") : aName);
}

bool HotfixFiles::HasWhole(const std::string &aName, const Info &aInfo) const
{
    const auto file = mSizes.find(PathOf(mType, aName, aInfo.hash));
    return file != mSizes.end() && file->second == aInfo.size;
}

bool HotfixFiles::IsFound(const std::string &aName, const Info &aInfo, bool aIsInPackage, bool aIsDoubted) const
{
    // What lies here hides the package's file, whole or not. But meta files and sounds are the package's own first;
    // those that are copied from asset packs are looked after there.
    const bool isOwnFirst = mType == AssetMgr::ResTypeMeta || mType == AssetMgr::ResTypeAudio;
    const bool isHidden = !isOwnFirst && !mSizes.empty() && mSizes.contains(PathOf(mType, aName, aInfo.hash));
    return (aIsInPackage && !isHidden) || (!aIsDoubted && HasWhole(aName, aInfo));
}
}
