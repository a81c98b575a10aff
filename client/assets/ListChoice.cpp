#include "client/assets/ListChoice.h"

#include "client/assets/AssetMgr.h"
#include "client/core/Log.h"
#include "client/util/FileUtils.h"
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
    if (FileUtils::IsFileExist(file, false)) // else the update had no package before it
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
}

List ReadList(const std::string &aFile)
{
    const std::optional<std::string> text = FileUtils::LoadFile(aFile);
    const auto list = std::make_shared<AssetList>();
    if (text && list->Init(*text) && list->Load()) return list;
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
    const List hotfix = ReadList(file);
    if (!hotfix) return aPackage;
    const std::string versions = "package.Version:" + version + " hotfix.Version:" + hotfix->Version;
    Engine::Console::Info(versions);
    Log::Info(versions);

    const std::string last = Engine::Preferences::GetText(std::string(AssetMgr::VERSION_AFTER_HOTFIX_KEY));
    const bool isForThisPackage = last == version;
    if (AssetMgr::UseABB)
    {
        Log::Info("asset manager Init UseABB == true");
        return hotfix;
    }
    if (AssetMgr::UseOBBSub || AssetMgr::UseABB800M)
    {
        if (!AssetMgr::UseOBBSub) Log::Info("asset manager Init UseABB800M == true");
        if (isForThisPackage)
        {
            Log::Info("使用热更目录的assetlist");
            return hotfix;
        }
        if (!AssetMgr::UseOBBSub) return Merged(aPackage, *hotfix, last);
        Delete(file);
        return aPackage;
    }

    Log::Info("asset manager Init 正常包");
    const int32_t order = AssetMgr::CompareVersion(version, hotfix->Version);
    if (order == 0 || (order < 0 && isForThisPackage)) return hotfix;
    if (order > 0) Delete(AssetMgr::ResHotfixRoot);
    return aPackage;
}
}
