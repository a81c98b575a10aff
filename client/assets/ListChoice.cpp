#include "client/assets/ListChoice.h"

#include "client/assets/AssetMgr.h"
#include "client/assets/HotfixFiles.h"
#include "client/core/Log.h"
#include "client/files/FileUtils.h"
#include "engine/core/Console.h"
#include "engine/core/Preferences.h"

using List = std::shared_ptr<Quillmark::Framework::AssetManager::AssetList>;

namespace Quillmark::Framework::AssetManager
{
namespace
{
/// The update was made for another package of large archives. The package's list takes in what only the update has, so
/// that the next one needn't load it again; assets are found as the package has them.
List Merged(const List &aPackage, AssetList &aHotfix, const std::string &aLastVersion)
{
    Log::Info("换底包了 用热更目录的assetlist 减去旧底包的assetlist！ last version = " + aLastVersion);
    const std::string file = AssetMgr::ResHotfixRoot + std::string(AssetMgr::LAST_ASSET_LIST_FILE);
    if (FileUtils::IsFileExist(file, false)) // written only by updates that followed another one
        if (const List last = ReadList(file))
        {
            Log::Info("LAST_ASSET_LIST_FILE = " + last->AssetListContent());
            Log::Info("lastPackageAssetList init sucess");
            aHotfix.Remove(*last);
        }
    aHotfix.Remove(*aPackage);
    Log::Info("hotfixAssetList 减去 lastPackageAssetList");
    aPackage->MergeAssetList(aHotfix);
    Log::Info("packageAssetList merge hotfixAssetList");
    return aPackage;
}

void Delete(const std::string &aPath)
{
    std::error_code error;
    std::filesystem::remove_all(aPath, error);
    if (error) Log::Warn("can't delete " + aPath + ": " + error.message());
}

/// Names of the update's files that the game would not find.
template <class Files>
std::vector<std::string> FindLost(const std::string &aType, const Files &aHotfix, const Files &aPackage)
{
    const HotfixFiles files(aType);
    std::vector<std::string> lost;
    for (const auto &[name, info] : aHotfix)
        if (!files.IsFound(name, *info, aPackage.contains(name))) lost.push_back(name);
    return lost;
}

/// Updates bring no meta files. In place of those that only their lists know, the package's own are used.
void KeepMetaFiles(AssetList &aHotfix, const AssetList &aPackage)
{
    const std::string type(AssetMgr::ResTypeMeta);
    for (const std::string &name : FindLost(type, aHotfix.FilesOf(type), aPackage.FilesOf(type)))
    {
        Log::Info("the update's meta/" + name + " is left out: such files come with the app");
        aHotfix.Replace(type, name, aPackage);
    }
}

/// Whether all the update's files are there, of the types that updates bring.
bool IsComplete(const AssetList &aHotfix, const AssetList &aPackage)
{
    const auto hasAll = [&](std::string_view aType)
    {
        const std::string type(aType);
        return FindLost(type, aHotfix.FilesOf(type), aPackage.FilesOf(type)).empty();
    };
    return FindLost(std::string(AssetMgr::ResTypeAssetBundle), aHotfix.BundleFileMap(), aPackage.BundleFileMap())
               .empty() &&
           hasAll(AssetMgr::ResTypeMisc) && hasAll(AssetMgr::ResTypeVideo) && hasAll(AssetMgr::ResTypeAudio) &&
           hasAll(AssetMgr::ResTypeSqlite);
}

/// Chooses by the version of the package that the update was made for, which may have been forgotten, and by whether
/// all its files are there. None for the package's own list.
List ChooseUpdate(const List &aPackage, const List &aHotfix, const std::string &aLast, bool aIsComplete)
{
    const bool isForThisPackage = aLast == aPackage->Version;
    if (AssetMgr::UseABB)
    {
        Log::Info("asset manager Init UseABB == true");
        // Another package's update relies on bundles that have gone with the old asset packs.
        return isForThisPackage || (aLast.empty() && aIsComplete) ? aHotfix : nullptr;
    }
    if (AssetMgr::UseOBBSub || AssetMgr::UseABB800M)
    {
        if (!AssetMgr::UseOBBSub) Log::Info("asset manager Init UseABB800M == true");
        if (isForThisPackage)
        {
            Log::Info("使用热更目录的assetlist");
            return aHotfix;
        }
        if (!AssetMgr::UseOBBSub) return Merged(aPackage, *aHotfix, aLast);
        Delete(AssetMgr::ASSET_LIST_HOTFIX_PATH);
        return nullptr;
    }

    Log::Info("asset manager Init 正常包");
    const int32_t order = AssetMgr::CompareVersion(aPackage->Version, aHotfix->Version);
    if (order > 0) Delete(AssetMgr::ResHotfixRoot);
    return order <= 0 && (isForThisPackage || (order == 0 && aIsComplete)) ? aHotfix : nullptr;
}
}

List LoadPackageList()
{
    const List list = AssetMgr::GetPackageAssetList();
    list->Load();
    return list;
}

List LoadHotfixList(const AssetList &aPackage)
{
    const List list = ReadList(AssetMgr::ASSET_LIST_HOTFIX_PATH);
    if (list) KeepMetaFiles(*list, aPackage);
    return list;
}

List ReadList(const std::string &aFile)
{
    const std::optional<std::string> text = FileUtils::LoadFile(aFile);
    const auto list = std::make_shared<AssetList>();
    const bool isWhole = text && text->ends_with('\n'); // else it was cut off, which the rest of the text needn't show
    if (isWhole && list->Init(*text) && list->Load()) return list;
    Log::Fatal("the asset list " + aFile + " can't be used");
    return nullptr;
}

List ChooseList(const List &aPackage)
{
    const std::string &file = AssetMgr::ASSET_LIST_HOTFIX_PATH, &version = aPackage->Version;
    Engine::Console::Info("AseetMgr Init hotfixAssetListPath = " + file);
    if (!FileUtils::IsFileExist(file, false))
    {
        Log::Info("use assetList in package. version:" + version);
        return aPackage;
    }
    const List hotfix = LoadHotfixList(*aPackage);
    if (!hotfix) return aPackage;
    const std::string versions = "package.Version:" + version + " hotfix.Version:" + hotfix->Version;
    Engine::Console::Info(versions);
    Log::Info(versions);

    const std::string last = Engine::Preferences::GetText(std::string(AssetMgr::VERSION_AFTER_HOTFIX_KEY));
    const bool isComplete = IsComplete(*hotfix, *aPackage);
    hotfix->IsUpToDate = isComplete && (last == version || hotfix->Version == version);
    const List chosen = ChooseUpdate(aPackage, hotfix, last, isComplete);
    return chosen ? chosen : aPackage;
}
}
