#include "client/assets/AssetMgr.h"

#include "client/assets/ListChoice.h"
#include "client/assets/ResourceProvider.h"
#include "client/assets/manager/Log.h"
#include "client/assets/manager/Native.h"
#include "client/core/Log.h"
#include "client/util/FileUtils.h"
#include "engine/assets/TextAsset.h"
#include "engine/core/Describe.h"
#include "engine/core/Folders.h"
#include "engine/core/Letters.h"
#include "engine/core/Memory.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>
#include <charconv>

using namespace Engine;
using Quillmark::AssetManager::Native;
using Quillmark::AssetManager::RuntimeResourceStore;

namespace Quillmark::Framework::AssetManager
{
using Package = Quillmark::AssetManager::AssetMgr;

template <Log::LogLevel Level>
static void WriteLog(const std::string &aCallerMemberName, const std::string &aCallerFilePath,
                     int32_t aCallerLineNumber, const std::string &aMsg)
{
    Log::LogInternal(aMsg, Level, {aCallerFilePath.c_str(), uint32_t(aCallerLineNumber), aCallerMemberName.c_str()});
}

static Value LoadLuaOrNil(AssetMgr &aAssets, const std::string &aKey)
{
    std::optional<Bytes> source = aAssets.LoadLua(aKey);
    return source ? Value(std::move(*source)) : Value();
}

static const auto description =
    Describe<AssetMgr, Package>("Quillmark.Framework.AssetManager.AssetMgr")
        .Members<&AssetMgr::Instance, &AssetMgr::InitOnLaunch, &AssetMgr::CreateInstance, &AssetMgr::Init,
                 &AssetMgr::ReloadAssetList, &AssetMgr::GetPackageAssetList, &AssetMgr::LoadAssetSync,
                 &AssetMgr::LoadAssetAsync, &AssetMgr::LoadSceneAssetSync, &AssetMgr::LoadSceneAssetAsync,
                 &AssetMgr::LoadAllSubAssetsAsync, &AssetMgr::IsAssetLoaded, &AssetMgr::AssetExist,
                 &AssetMgr::LuaExist>()
        .Members<&AssetMgr::GetAssetTextAsset, &AssetMgr::GetAssetTexture, &AssetMgr::GetAssetShader,
                 &AssetMgr::GetAssetMaterial, &AssetMgr::GetAssetSprite, &AssetMgr::GetAssetSpriteAltas,
                 &AssetMgr::GetAssetFont, &AssetMgr::GetAssetAnimationCurveData, &AssetMgr::GetAssetSkeletonDataAsset,
                 &AssetMgr::GetAssetRuntimeAnimatorController>()
        .Members<&AssetMgr::GetResPath, &AssetMgr::GetMetaPath, &AssetMgr::GetMiscPath, &AssetMgr::GetDBPath,
                 &AssetMgr::GetVideoPath, &AssetMgr::GC, &AssetMgr::releaseAssetReference, &AssetMgr::ReportAssetsUsage,
                 &AssetMgr::LoadAssetSyncTimeInfo, &AssetMgr::syncLoadOnFrameList, &AssetMgr::PackageVersion,
                 &AssetMgr::HotfixVersion>()
        .Members<&AssetMgr::ResShippedRoot, &AssetMgr::ResHotfixRoot, &AssetMgr::ASSET_LIST_FILE_CHECK_PATH,
                 &AssetMgr::ASSET_LIST_HOTFIX_PATH, &AssetMgr::UseABB, &AssetMgr::UseABB800M, &AssetMgr::UseOBBSub>()
        .Property<&AssetMgr::CurAssetList, &AssetMgr::SetCurAssetList>()
        .Derived<&AssetMgr::UsingAssetBundle, &AssetMgr::SetUsingAssetBundle>()
        .Method<&LoadLuaOrNil>("LoadLua")
        .Method<&WriteLog<Log::LogLevel::Debug>>("DebugLog")
        .Method<&WriteLog<Log::LogLevel::Info>>("InfoLog")
        .Method<&WriteLog<Log::LogLevel::Warn>>("WarnLog")
        .Method<&WriteLog<Log::LogLevel::Fatal>>("FatalLog");

Ref<AssetMgr> AssetMgr::Instance;
std::string AssetMgr::ResShippedRoot, AssetMgr::ResHotfixRoot;
std::string AssetMgr::ASSET_LIST_FILE_CHECK_PATH, AssetMgr::ASSET_LIST_HOTFIX_PATH;
bool AssetMgr::UseABB = false, AssetMgr::UseABB800M = false, AssetMgr::UseOBBSub = false;
Hook<void(const AssetReferencePtr &)> AssetMgr::addAssetRef{"UILuaPage.addAssetRef"};
Hook<void()> AssetMgr::clearAssetRefs{"UILuaPage.clearAssetRefs"};
Hook<void()> AssetMgr::ReleaseLightmaps{"LightmapUtils.releaseAssetReference"};
Hook<void()> AssetMgr::ReleaseMoon{"UNimbMoonController.releaseAssetReference"};
Hook<std::string()> AssetMgr::AssetPackPath{"AndroidAppBundleHandleSub.AssetPackPath"};

namespace
{
/// The one form that every load and every question for an asset goes by. A sub-asset's name keeps its letters.
std::string KeyOf(const std::string &aPath)
{
    const size_t end = aPath.ends_with(']') ? std::min(aPath.rfind('['), aPath.size()) : aPath.size();
    const std::string key = ToLower(aPath.substr(0, end)).append(aPath, end);
    const bool isComplete = key.empty() || key.starts_with("assets/") || key.starts_with("lua/");
    return isComplete ? key : "assets/gameresources/" + key;
}
}

std::string AssetMgr::FormatPath(const std::string &aPath)
{
    return ToLower(aPath.substr(0, 6)) == "assets" ? aPath : "Assets/GameResources/" + aPath;
}

void AssetMgr::CreateInstance(const std::string &aName)
{
    if (ResShippedRoot.empty())
    {
        ResShippedRoot = Folders::Package.string() + "/";
        ResHotfixRoot = Folders::Persistent.string() + "/res/";
        ASSET_LIST_FILE_CHECK_PATH = ResHotfixRoot + ".obbCheck";
        ASSET_LIST_HOTFIX_PATH = ResHotfixRoot + "/" + std::string(ASSET_LIST_FILE);
    }
    SceneObject *object = SceneObject::Make(aName);
    object->Persist();
    Instance = object->Add<AssetMgr>();
    Package::Instance = Instance;

    using PackageLog = Quillmark::AssetManager::Log;
    PackageLog::SetLogFunc(&WriteLog<Log::LogLevel::Debug>, &WriteLog<Log::LogLevel::Info>,
                           &WriteLog<Log::LogLevel::Warn>, &WriteLog<Log::LogLevel::Fatal>);
    PackageLog::IsDebugWanted = [] { return Log::OutputLevel.load() == Log::LogLevel::Debug; };
}

void AssetMgr::Init()
{
    InitResourceProvider();
    const auto package = GetPackageAssetList();
    PackageVersion = package->Version;
    package->Load();
    mCurAssetList = ChooseList(package);
    HotfixVersion = mCurAssetList->Version;
    ResourceProvider()->SetAssetList(mCurAssetList);
    Log::Info("assetmanager Init sucess");
}

void AssetMgr::InitResourceProvider()
{
    const auto provider = std::make_shared<Framework::AssetManager::ResourceProvider>(mCurAssetList);
    const std::string bundles(ResTypeAssetBundle);
    using Quillmark::AssetManager::ResourceProvider::BundleProviderHotUpdate;
    provider->AddBundleProvider(std::make_unique<BundleProviderHotUpdate>(ResHotfixRoot + bundles, true));
    const auto isMarked = [](std::string_view aMark)
    { return FileUtils::IsFileExist(ResShippedRoot + std::string(aMark), true); };
    UseABB = isMarked(AAB_CHECK_FILE);
    UseABB800M = isMarked(OBB_800M_CHECK_FILE);
    UseOBBSub = isMarked(OBB_SUB_CHECK_FILE);
    provider->AddBundleProvider(std::make_unique<BundleProviderWithObb>(bundles, true, UseABB || UseOBBSub));
    Package::Init(provider);
    Setting.AssetBundleUnloadMemorySize = 250 << 20;
}

std::shared_ptr<AssetList> AssetMgr::GetPackageAssetList()
{
    auto list = std::make_shared<AssetList>();
    if (const auto text = FileUtils::LoadFile(ResShippedRoot + std::string(ASSET_LIST_FILE))) list->Init(*text);
    return list;
}

void AssetMgr::ReloadAssetList()
{
    const auto list = LoadHotfixList(*LoadPackageList());
    if (!list) return;
    mCurAssetList = list;
    ResourceProvider()->SetAssetList(list);
}

int32_t AssetMgr::CompareVersion(const std::string &aVersion, const std::string &bVersion)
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

AssetReferencePtr AssetMgr::LoadAssetSync(const std::string &aLoadAssetKey, int32_t aPriority)
{
    constexpr size_t KEPT = 10'000; // the debug console shows their number, and empties the list
    const std::string key = KeyOf(aLoadAssetKey);
    if (syncLoadOnFrameList.size() >= KEPT) syncLoadOnFrameList.clear();
    syncLoadOnFrameList.push_back(key);
    return Package::LoadAssetSync(key, aPriority);
}

void AssetMgr::LoadAssetAsync(const std::string &aLoadAssetKey, const ActionAssetReference &aCallback,
                              int32_t aPriority)
{
    Package::LoadAssetAsync(KeyOf(aLoadAssetKey), aCallback, aPriority);
}

AssetReferencePtr AssetMgr::LoadSceneAssetSync(const std::string &aSceneName, int32_t aPriority)
{
    return Package::LoadSceneAssetSync(KeyOf(aSceneName), aPriority);
}

void AssetMgr::LoadSceneAssetAsync(const std::string &aSceneName, const ActionAssetReference &aCallback,
                                   int32_t aPriority)
{
    Package::LoadSceneAssetAsync(KeyOf(aSceneName), aCallback, aPriority);
}

void AssetMgr::LoadAllSubAssetsAsync(const std::string &aLoadAssetKey, const ActionSubAssets &aCallback,
                                     int32_t aPriority)
{
    Package::LoadAllSubAssetsAsync(KeyOf(aLoadAssetKey), aCallback, aPriority);
}

bool AssetMgr::IsAssetLoaded(const std::string &aLoadAssetKey) const
{
    return Package::IsAssetLoaded(KeyOf(aLoadAssetKey));
}

bool AssetMgr::AssetExist(const std::string &aPath) const
{
    return ResourceProvider() && ResourceProvider()->IsAssetExist(KeyOf(aPath));
}

bool AssetMgr::LuaExist(const std::string &aPath) const
{
    return AssetExist(aPath) || AssetExist("Lua/" + aPath + ".txt");
}

std::optional<Bytes> AssetMgr::LoadLua(const std::string &aKey)
{
    const std::string key = "Lua/" + aKey + ".txt";
    AssetReference::Pool->Restore(std::exchange(mLuaAssetRef, nullptr));
    mLuaAssetRef = LoadAssetSync(key, AssetLoadPriority::Normal);
    if (mLuaAssetRef->Errno() != LoadErrno::Ok)
    {
        Log::Fatal("load " + key + " failed. err:" + NameOf(mLuaAssetRef->Errno()));
        return std::nullopt;
    }
    const auto *source = dynamic_cast<const TextAsset *>(mLuaAssetRef->Asset());
    return source ? std::optional(source->bytes()) : std::nullopt;
}

std::string AssetMgr::GetResPath(const std::string &aResPath, const std::string &aResType, bool aFullPathInApk,
                                 bool &aIsHotfix) const
{
    aIsHotfix = false;
    std::string name;
    if (!mCurAssetList || !mCurAssetList->GetResFileByName(aResType, aResPath, name))
    {
        Log::Fatal("Not Found File " + aResType + ":" + aResPath);
        return aResPath;
    }
    std::string path = aResType + "/" + name;
    // The sounds of updates and asset packs lie without their hashes, as the sound engine names them. The package's own
    // are surely those of the list.
    const std::string sound = aResType + "/" + aResPath;
    const bool isFromElsewhere = aResType == ResTypeAudio && !FileUtils::IsFileExist(ResShippedRoot + path, true);
    if (isFromElsewhere && FileUtils::IsFileExist(ResHotfixRoot + sound, false)) path = sound;
    aIsHotfix = FileUtils::IsFileExist(ResHotfixRoot + path, false);
    if (isFromElsewhere && UseOBBSub && aFullPathInApk && !aIsHotfix) return AssetPackPath() + "/" + sound;
    return (aIsHotfix ? ResHotfixRoot : aFullPathInApk ? ResShippedRoot : "") + path;
}

std::string AssetMgr::GetMetaPath(const std::string &aConfigName) const
{
    bool isHotfix = false;
    return GetResPath(aConfigName, std::string(ResTypeMeta), true, isHotfix);
}

std::string AssetMgr::GetMiscPath(const std::string &aMiscFile) const
{
    bool isHotfix = false;
    return GetResPath(aMiscFile, std::string(ResTypeMisc), true, isHotfix);
}

std::string AssetMgr::GetDBPath(const std::string &aConfigName, bool &aIsHotfix) const
{
    // Databases are opened by their paths in the package, the list of them is read as a file.
    const bool isList = aConfigName == "Manifest_DB.json";
    const std::string path = GetResPath(aConfigName, std::string(ResTypeSqlite), isList && !UseOBBSub, aIsHotfix);
    return isList && UseOBBSub && !aIsHotfix ? AssetPackPath() + "/" + path : path;
}

std::string AssetMgr::GetVideoPath(const std::string &aVideoFile) const
{
    bool isHotfix = false;
    const std::string path = GetResPath(aVideoFile, std::string(ResTypeVideo), false, isHotfix);
    if (isHotfix) return path;
    return UseOBBSub ? AssetPackPath() + "/" + path : ResShippedRoot + path;
}

void AssetMgr::GC()
{
    if (RuntimeResStore()) RuntimeResStore()->RemoveUnusedAssets(0);
}

void AssetMgr::releaseAssetReference()
{
    ReleaseLightmaps();
    ReleaseMoon();
    if (clearAssetRefs) clearAssetRefs();
    for (const AssetReferencePtr &reference : std::exchange(Instance->mOwnerless, {}))
        AssetReference::Pool->Restore(reference);
}

void AssetMgr::ReportAssetsUsage() const
{
    const int64_t reserved = Memory::Reserved(), allocated = Memory::Allocated();
    const auto bytes = [](const char *aLabel, int64_t aCount) { Log::Info(aLabel + std::to_string(aCount) + "Bytes"); };
    bytes("Total reserved memory: ", reserved);
    bytes("- Allocated memory: ", allocated);
    bytes("- Reserved but not allocated: ", reserved - allocated);
    const auto banner = [](std::string_view aTitle)
    {
        constexpr size_t WIDTH = 95, BEFORE = 37;
        Log::Info(std::string(WIDTH, '*'));
        Log::Info(std::string(BEFORE, '*').append(aTitle).append(WIDTH - BEFORE - aTitle.size(), '*'));
        Log::Info(std::string(WIDTH, '*'));
    };
    RuntimeResourceStore::Usage assets, bundles;
    if (RuntimeResStore()) RuntimeResStore()->ReportAssetUsage(assets, bundles);
    banner(" Loaded assets Info ");
    Log::Info("Total used assets " + std::to_string(assets.size()));
    for (const auto &[key, count] : assets) Log::Info("Asset:" + key + ", RefCount:" + std::to_string(count));
    banner(" Loaded assetbundles Info ");
    Log::Info("Total used assetbundless " + std::to_string(bundles.size()) +
              ", nativeOpeningNum:" + std::to_string(Native::GetOpeningFileNum()) +
              " nativeOpenedNum:" + std::to_string(Native::GetOpenedFileNum()));
    for (const auto &[key, count] : bundles) Log::Info("Bundle: " + key + ", RefCount:" + std::to_string(count));
    Native::PrintFileSystemState();
}
}
