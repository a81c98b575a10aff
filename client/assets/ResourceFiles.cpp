#include "client/assets/ResourceFiles.h"

#include "client/assets/manager/Native.h"
#include "client/core/Log.h"
#include "client/core/OwnPlace.h"
#include "client/files/FileUtils.h"
#include "engine/core/Console.h"
#include "engine/core/Folders.h"

#include <charconv>
#include <filesystem>

namespace Quillmark::Framework::AssetManager
{
static const OwnPlace updates("res");

std::string ResourceFiles::ResShippedRoot, ResourceFiles::ResHotfixRoot;
std::string ResourceFiles::ASSET_LIST_FILE_CHECK_PATH, ResourceFiles::ASSET_LIST_HOTFIX_PATH;
bool ResourceFiles::UseABB = false, ResourceFiles::UseABB800M = false, ResourceFiles::UseOBBSub = false;
std::string ResourceFiles::AssetPackPath;

void ResourceFiles::FindRoots()
{
    ResShippedRoot = Engine::Folders::Package.string() + "/";
    ResHotfixRoot = updates.Path().string() + "/";
    Quillmark::AssetManager::Native::SQLiteSetUpdates((ResHotfixRoot + std::string(ResTypeSqlite)).c_str());
    AssetPackPath.clear();
    ASSET_LIST_FILE_CHECK_PATH = ResHotfixRoot + ".obbCheck";
    ASSET_LIST_HOTFIX_PATH = ResHotfixRoot + "/" + std::string(ASSET_LIST_FILE);
}

std::shared_ptr<AssetList> ResourceFiles::GetPackageAssetList()
{
    auto list = std::make_shared<AssetList>();
    if (const auto text = FileUtils::LoadFile(ResShippedRoot + std::string(ASSET_LIST_FILE))) list->Init(*text);
    return list;
}

int32_t ResourceFiles::CompareVersion(const std::string &aVersion, const std::string &bVersion)
{
    std::string_view left = aVersion, right = bVersion;
    const auto take = [](std::string_view &aRest)
    {
        const std::string_view part = aRest.substr(0, aRest.find('.'));
        aRest.remove_prefix(std::min(part.size() + 1, aRest.size()));
        return part;
    };
    const auto number = [](std::string_view aPart)
    {
        int64_t value = 0;
        std::from_chars(aPart.data(), aPart.data() + aPart.size(), value);
        return value;
    };
    while (!left.empty() && !right.empty())
    {
        const std::string_view a = take(left), b = take(right);
        if (a != b) return number(a) < number(b) ? -1 : 1;
    }
    return 0;
}

/// Complete. What the package lacks has come in an asset pack, if there is one.
static std::string Shipped(const std::string &aPath)
{
    const std::string &pack = ResourceFiles::AssetPackPath, file = ResourceFiles::ResShippedRoot + aPath;
    return pack.empty() || FileUtils::IsFileExist(file, true) ? file : pack + "/" + aPath;
}

std::string ResourceFiles::GetResPath(const std::string &aResPath, const std::string &aResType, bool aFullPathInApk,
                                      bool &aIsHotfix) const
{
    aIsHotfix = false;
    std::string name;
    if (!mCurAssetList || !mCurAssetList->GetResFileByName(aResType, aResPath, name))
    {
        Log::Fatal("Not Found File " + aResType + ":" + aResPath + Engine::Console::ScriptPlace());
        return aResPath;
    }
    std::string path = aResType + "/" + name;
    // The sounds of updates and asset packs lie without their hashes, as the sound engine names them. The package's own
    // are surely those of the list; and what lies in the place of one that is read from its pack is an older version's.
    const std::string sound = aResType + "/" + aResPath;
    const bool isFromElsewhere = aResType == ResTypeAudio && !FileUtils::IsFileExist(ResShippedRoot + path, true);
    if (isFromElsewhere && !mPackSounds.contains(name) && FileUtils::IsFileExist(ResHotfixRoot + sound, false))
        path = sound;
    aIsHotfix = FileUtils::IsFileExist(ResHotfixRoot + path, false);
    if (aIsHotfix) return ResHotfixRoot + path;
    return aFullPathInApk ? Shipped(isFromElsewhere ? sound : path) : path;
}

std::string ResourceFiles::GetMetaPath(const std::string &aConfigName) const
{
    bool isHotfix = false;
    return GetResPath(aConfigName, std::string(ResTypeMeta), true, isHotfix);
}

std::string ResourceFiles::GetMiscPath(const std::string &aMiscFile) const
{
    bool isHotfix = false;
    return GetResPath(aMiscFile, std::string(ResTypeMisc), true, isHotfix);
}

std::string ResourceFiles::GetDBPath(const std::string &aConfigName, bool &aIsHotfix) const
{
    // Databases are opened by their paths in the package, the list of them is read as a file.
    return GetResPath(aConfigName, std::string(ResTypeSqlite), aConfigName == "Manifest_DB.json", aIsHotfix);
}

std::string ResourceFiles::GetVideoPath(const std::string &aVideoFile) const
{
    bool isHotfix = false;
    const std::string path = GetResPath(aVideoFile, std::string(ResTypeVideo), false, isHotfix);
    if (isHotfix) return path;
    // What the list doesn't have is a name as it was given: no steps in it lead out of the package.
    return Shipped(std::filesystem::path("/" + path).lexically_normal().relative_path());
}
}
