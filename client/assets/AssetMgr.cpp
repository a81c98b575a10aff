/*
 * Sets up the game's assets and answers for their paths, lists, Lua sources and use of memory.
 * `CreateInstance` comes first and makes the object; `Init` then builds the provider, picks the
 * list in force and hands it to the provider, and does so again at a restart. Lists and lookups
 * use the keys that `KeyOf` makes. References without a keeper wait in `mOwnerless`, and the
 * latest Lua source has a slot of its own.
 */
#include "client/assets/AssetMgr.h"

#include "client/assets/ListChoice.h"
#include "client/assets/ResourceProvider.h"
#include "client/assets/manager/Log.h"
#include "client/assets/manager/Native.h"
#include "client/core/Log.h"
#include "client/files/FileUtils.h"
#include "engine/assets/TextAsset.h"
#include "engine/core/Describe.h"
#include "engine/core/LowerCase.h"
#include "engine/core/Memory.h"
#include "engine/scene/GameEnd.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>

using namespace Engine;
using Quillmark::AssetManager::Native;
using Quillmark::AssetManager::RuntimeResourceStore;

namespace Quillmark::Framework::AssetManager
{
using Package = Quillmark::AssetManager::AssetMgr;

// One function for each level, so that a plain function pointer serves both the scripts' log
// methods and the package's log. The place handed on points into the arguments and is good only
// during the call.
template <Log::LogLevel Level>
static void WriteLog(const std::string &aCallerMemberName, const std::string &aCallerFilePath,
                     int32_t aCallerLineNumber, const std::string &aMsg)
{
    Log::LogInternal(aMsg, Level, {aCallerFilePath.c_str(), uint32_t(aCallerLineNumber), aCallerMemberName.c_str()});
}

static Value LoadLuaOrNil(AssetMgr &aAssets, const std::string &aKey)
{
    // A source that can't be had becomes an empty `Value`, which a script can tell from a file
    // without text.
    std::optional<Bytes> source = aAssets.LoadLua(aKey);
    return source ? Value(std::move(*source)) : Value();
}

static const auto priority =
    Describe<AssetLoadPriority>("Quillmark.Framework.AssetManager.AssetLoadPriority")
        .Members<&AssetLoadPriority::Low, &AssetLoadPriority::Normal, &AssetLoadPriority::High>();
static const auto description =
    Describe<AssetMgr, Package>("Quillmark.Framework.AssetManager.AssetMgr")
        .Members<&AssetMgr::Instance, &AssetMgr::InitOnLaunch, &AssetMgr::CreateInstance, &AssetMgr::Init,
                 &AssetMgr::ReloadAssetList, &AssetMgr::GetPackageAssetList, &AssetMgr::AssetExist,
                 &AssetMgr::LuaExist>()
        .Members<&AssetMgr::GetAssetTextAsset, &AssetMgr::GetAssetTexture, &AssetMgr::GetAssetShader,
                 &AssetMgr::GetAssetMaterial, &AssetMgr::GetAssetSprite, &AssetMgr::GetAssetSpriteAltas,
                 &AssetMgr::GetAssetFont, &AssetMgr::GetAssetAnimationCurveData, &AssetMgr::GetAssetSkeletonDataAsset,
                 &AssetMgr::GetAssetRuntimeAnimatorController>()
        .Members<&AssetMgr::GetResPath, &AssetMgr::GetMetaPath, &AssetMgr::GetMiscPath, &AssetMgr::GetDBPath,
                 &AssetMgr::GetVideoPath, &AssetMgr::GC, &AssetMgr::releaseAssetReference, &AssetMgr::ReportAssetsUsage,
                 &AssetMgr::LoadAssetSyncTimeInfo, &AssetMgr::PackageVersion, &AssetMgr::HotfixVersion>()
        .Members<&AssetMgr::ResShippedRoot, &AssetMgr::ResHotfixRoot, &AssetMgr::ASSET_LIST_FILE_CHECK_PATH,
                 &AssetMgr::ASSET_LIST_HOTFIX_PATH, &AssetMgr::UseABB, &AssetMgr::UseABB800M, &AssetMgr::UseOBBSub>()
        .Members<&AssetMgr::ASSET_LIST_FILE, &AssetMgr::LAST_ASSET_LIST_FILE, &AssetMgr::AAB_CHECK_FILE,
                 &AssetMgr::OBB_CHECK_FILE, &AssetMgr::OBB_800M_CHECK_FILE, &AssetMgr::OBB_SUB_CHECK_FILE,
                 &AssetMgr::VERSION_AFTER_HOTFIX_KEY, &AssetMgr::ResTypeAssetBundle, &AssetMgr::ResTypeSqlite,
                 &AssetMgr::ResTypeMisc, &AssetMgr::ResTypeAudio, &AssetMgr::ResTypeVideo, &AssetMgr::ResTypeMeta,
                 &AssetMgr::ASSETPACK_BUNDLE, &AssetMgr::ASSETPACK_RES>()
        .Property<&AssetMgr::CurAssetList, &AssetMgr::SetCurAssetList>()
        .Derived<&AssetMgr::UsingAssetBundle, &AssetMgr::SetUsingAssetBundle>()
        .Method<&LoadLuaOrNil>("LoadLua")
        .Method<&WriteLog<Log::LogLevel::Debug>>("DebugLog")
        .Method<&WriteLog<Log::LogLevel::Info>>("InfoLog")
        .Method<&WriteLog<Log::LogLevel::Warn>>("WarnLog")
        .Method<&WriteLog<Log::LogLevel::Fatal>>("FatalLog");

Ref<AssetMgr> AssetMgr::Instance;
Hook<void(const AssetReferencePtr &)> AssetMgr::addAssetRef{"UILuaPage.addAssetRef"};

/// The key of an asset: its path in lower case. A sub-asset's name behind it keeps its letters.
std::string AssetMgr::KeyOf(const std::string &aPath) const
{
    // `rfind` finds no bracket in a path such as "a]", and `min` then takes the whole path.
    // "UI/A.png[Icon]" becomes "assets/gameresources/ui/a.png[Icon]".
    const size_t end = aPath.ends_with(']') ? std::min(aPath.rfind('['), aPath.size()) : aPath.size();
    const std::string key = ToLower(aPath.substr(0, end)).append(aPath, end);
    // An empty path stays empty instead of turning into the bare folder.
    const bool isComplete = key.empty() || key.starts_with("assets/") || key.starts_with("lua/");
    return isComplete ? key : "assets/gameresources/" + key;
}

std::string AssetMgr::FormatPath(const std::string &aPath)
{
    // Unlike `KeyOf` this keeps the letters as written and has no exception for Lua paths:
    // "UI/A.png" becomes "Assets/GameResources/UI/A.png", while "assets/x.png" stays as it is.
    return ToLower(aPath.substr(0, 6)) == "assets" ? aPath : "Assets/GameResources/" + aPath;
}

void AssetMgr::CreateInstance(const std::string &aName)
{
    FindRoots();
    SceneObject *object = SceneObject::Make(aName);
    object->Persist();
    Instance = object->Add<AssetMgr>();
    // The package's code reaches the manager through a pointer of its own, which has to name the
    // same object.
    Package::Instance = Instance;

    using PackageLog = Quillmark::AssetManager::Log;
    PackageLog::SetLogFunc(&WriteLog<Log::LogLevel::Debug>, &WriteLog<Log::LogLevel::Info>,
                           &WriteLog<Log::LogLevel::Warn>, &WriteLog<Log::LogLevel::Fatal>);
    // The level is read at each question, so a change of it takes effect at once.
    PackageLog::IsDebugWanted = [] { return Log::OutputLevel.load() == Log::LogLevel::Debug; };
}

void AssetMgr::Init()
{
    // Has to be first: it creates the provider that gets the list at the end, and sets
    // `UseOBBSub`, which is read on the way.
    InitResourceProvider();
    const auto package = GetPackageAssetList();
    PackageVersion = package->Version;
    package->Load();
    // `Init` runs again at each restart, and names from the former package must not linger.
    mPackSounds.clear();
    if (UseOBBSub)
        for (const auto &[name, info] : package->FilesOf(std::string(ResTypeAudio))) mPackSounds.insert(name);
    SetCurAssetList(ChooseList(package));
    // The version of the list in force, so it equals `PackageVersion` if the package's own list
    // was chosen.
    HotfixVersion = CurAssetList()->Version;
    ResourceProvider()->SetAssetList(CurAssetList());
    Log::Info("assetmanager Init sucess");
}

void AssetMgr::InitResourceProvider()
{
    // Takes the list that is current now, which at a restart is still the old one; `Init` replaces
    // it once the new one is chosen.
    const auto provider = std::make_shared<Framework::AssetManager::ResourceProvider>(CurAssetList());
    const std::string bundles(ResTypeAssetBundle);
    using Quillmark::AssetManager::ResourceProvider::BundleProviderHotUpdate;
    provider->AddBundleProvider(std::make_unique<BundleProviderHotUpdate>(ResHotfixRoot + bundles, true));
    const auto isMarked = [](std::string_view aMark)
    { return FileUtils::IsFileExist(ResShippedRoot + std::string(aMark), true); };
    // The mere presence of a mark among the shipped files switches these on. They are read before
    // the second provider is made, since its last argument depends on two of them.
    UseABB = isMarked(AAB_CHECK_FILE);
    UseABB800M = isMarked(OBB_800M_CHECK_FILE);
    UseOBBSub = isMarked(OBB_SUB_CHECK_FILE);
    provider->AddBundleProvider(std::make_unique<BundleProviderWithObb>(bundles, true, UseABB || UseOBBSub));
    Package::Init(provider);
    // 250 << 20 is 262144000, which is 250 MiB if counted in bytes.
    Setting.AssetBundleUnloadMemorySize = 250 << 20;
}

void AssetMgr::ReloadAssetList()
{
    const auto list = LoadHotfixList(*LoadPackageList());
    // Without a hotfix list the one in force stays, in the manager and in the provider alike.
    if (!list) return;
    SetCurAssetList(list);
    ResourceProvider()->SetAssetList(list);
}

bool AssetMgr::AssetExist(const std::string &aPath) const
{
    const std::string key = KeyOf(aPath);
    const std::string file = key.ends_with(']') ? key.substr(0, key.rfind('[')) : key; // the list has no parts of files
    // The answer is for the file alone, so true doesn't promise that a part named in brackets
    // exists. Before `Init` has made a provider, nothing exists.
    return ResourceProvider() && ResourceProvider()->IsAssetExist(file);
}

bool AssetMgr::LuaExist(const std::string &aPath) const
{
    // Takes a full path as well as the short form that `LoadLua` uses: "Game/Main" is also looked
    // for as "Lua/Game/Main.txt".
    return AssetExist(aPath) || AssetExist("Lua/" + aPath + ".txt");
}

std::optional<Bytes> AssetMgr::LoadLua(const std::string &aKey)
{
    const std::string key = "Lua/" + aKey + ".txt";
    // Only the latest source's reference is held; each load gives back the one before. The slot is
    // emptied first, so that it never names a reference already given back, even if the load below
    // throws.
    AssetReference::Pool->Restore(std::exchange(mLuaAssetRef, nullptr));
    mLuaAssetRef = LoadAssetSync(key, AssetLoadPriority::Normal);
    // The failed reference stays in the slot as well and goes back with the next load.
    if (mLuaAssetRef->Errno() != LoadErrno::Ok)
    {
        Log::Fatal("load " + key + " failed. err:" + NameOf(mLuaAssetRef->Errno()));
        return std::nullopt;
    }
    // An asset that loads but is no text gives none too, though without a line in the log.
    const auto *source = dynamic_cast<const TextAsset *>(mLuaAssetRef->Asset());
    return source ? std::optional(source->bytes()) : std::nullopt;
}

void AssetMgr::GC()
{
    // There may be no store yet, and then there is nothing to remove.
    if (RuntimeResStore()) RuntimeResStore()->RemoveUnusedAssets(0);
}

void AssetMgr::releaseAssetReference()
{
    // Runs first, so that ownerless assets fetched by the work done here are given back below too.
    GameEnd::Run(EGameEnd::ASSETS);
    // The list is swapped for an empty one before the loop, so a reference added while others are
    // given back can't disturb the iteration; it waits for the next call.
    for (const AssetReferencePtr &reference : std::exchange(Instance->mOwnerless, {}))
        AssetReference::Pool->Restore(reference);
}

void AssetMgr::ReportAssetsUsage() const
{
    // Both are read before the first line is logged, so that what the report itself allocates
    // doesn't fall between them.
    const int64_t reserved = Memory::Reserved(), allocated = Memory::Allocated();
    const auto bytes = [](const char *aLabel, int64_t aCount) { Log::Info(aLabel + std::to_string(aCount) + "Bytes"); };
    bytes("Total reserved memory: ", reserved);
    bytes("- Allocated memory: ", allocated);
    bytes("- Reserved but not allocated: ", reserved - allocated);
    const auto banner = [](std::string_view aTitle)
    {
        // The title starts after 37 stars and the rest is filled up to 95: " Loaded assets Info "
        // has 20 characters, which leaves 38 behind it. A title may have 58 at most, or the
        // unsigned subtraction would wrap.
        constexpr size_t WIDTH = 95, BEFORE = 37;
        Log::Info(std::string(WIDTH, '*'));
        Log::Info(std::string(BEFORE, '*').append(aTitle).append(WIDTH - BEFORE - aTitle.size(), '*'));
        Log::Info(std::string(WIDTH, '*'));
    };
    RuntimeResourceStore::Usage assets, bundles;
    // Without a store both stay empty, and the report shows totals of 0.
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
