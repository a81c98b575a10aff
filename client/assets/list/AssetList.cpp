#include "client/assets/list/AssetList.h"

#include "client/assets/manager/Log.h"
#include "engine/core/Describe.h"

#include <algorithm>

using namespace Engine;

namespace Quillmark::AssetManager::ResourceProvider
{
static const auto resFile = Describe<ResFileInfo>("Quillmark.AssetManager.ResourceProvider.ResFileInfo")
                                .Constructor<>()
                                .Members<&ResFileInfo::size, &ResFileInfo::hash>();
static const auto bundleFile =
    Describe<BundleFileInfo, ResFileInfo>("Quillmark.AssetManager.ResourceProvider.BundleFileInfo")
        .Constructor<>()
        .Property<&BundleFileInfo::RootOrNone, &BundleFileInfo::SetRoot>("AssetPathRoot")
        .Members<&BundleFileInfo::AssetSubPathArr, &BundleFileInfo::DepBundles>();

/// For scripts: of a bundle that isn't there, nil.
static bool GetDependentBundlesOrNone(const AssetList &aList, const std::string &aBundleName, Value &aDepBundleArr)
{
    std::vector<std::string> needed;
    if (!aList.GetDependentBundlesOfBundle(aBundleName, needed)) return false;
    aDepBundleArr = Value::From(TypeOf<decltype(needed)>(), &needed);
    return true;
}

static const auto description =
    Describe<AssetList>("Quillmark.AssetManager.ResourceProvider.AssetList")
        .Constructor<>()
        .Members<&AssetList::Init, &AssetList::Load, &AssetList::LoadEmptyAssetList, &AssetList::SetBundleFileMap,
                 &AssetList::SetResFileMap, &AssetList::SetExtraInfoMap, &AssetList::UpdateRuntimeData,
                 &AssetList::MergeAssetList, &AssetList::Serialize, &AssetList::IsAssetExist, &AssetList::IsBundleExist,
                 &AssetList::GetBundleOfAsset, &AssetList::IsResFileExist, &AssetList::GetResFileByName,
                 &AssetList::Version>()
        .Method<&GetDependentBundlesOrNone>("GetDependentBundlesOfBundle")
        .Property<&AssetList::AssetListContent>();

namespace
{
/// Three numbers, with dots between them.
bool IsVersion(std::string_view aText)
{
    int numbers = 1;
    for (size_t i = 0; i < aText.size(); ++i)
    {
        const bool isDot = aText[i] == '.';
        if (isDot ? i == 0 || aText[i - 1] == '.' : aText[i] < '0' || aText[i] > '9') return false;
        numbers += isDot;
    }
    return numbers == 3 && aText.back() != '.';
}

template <class T>
const T *If(const std::optional<T> &aMap)
{
    return aMap ? &*aMap : nullptr;
}
}

bool AssetList::Init(const std::string &aContent)
{
    if (aContent.empty()) return false;
    const std::string version = aContent.substr(0, aContent.find('\n'));
    if (!IsVersion(version))
    {
        constexpr size_t SHOWN = 100; // it may be anything, of any length
        Log::Warn("invalid version:" + version.substr(0, SHOWN));
        return false;
    }
    Version = version;
    mAssetListContent = aContent;
    return true;
}

bool AssetList::Load()
{
    BundleFileMap bundles;
    ResFileMap resFiles;
    ExtraInfoMap extraInfos;
    if (!AssetListParser::ParseAssetList(mAssetListContent, bundles, resFiles, extraInfos))
    {
        Log::Fatal("parse asset list failed. version:" + Version);
        return false;
    }
    mBundleFileMap = std::move(bundles);
    mResFileMap = std::move(resFiles);
    mExtraInfoMap = std::move(extraInfos);
    return UpdateRuntimeData();
}

bool AssetList::LoadEmptyAssetList()
{
    mBundleFileMap.emplace();
    mResFileMap.emplace();
    mExtraInfoMap.emplace();
    mLookups = Lookups{PathIndex(mIgnoresCase), {}};
    return true;
}

bool AssetList::UpdateRuntimeData()
{
    const auto fail = [](const std::string &aReason)
    {
        Log::Fatal(aReason);
        return false;
    };
    Lookups lookups{PathIndex(mIgnoresCase), {}};
    if (mBundleFileMap)
        if (const std::string fault = lookups.Assets.Add(*mBundleFileMap); !fault.empty()) return fail(fault);
    if (mResFileMap)
        for (const auto &[type, files] : *mResFileMap)
            for (const auto &[name, info] : files)
            {
                std::string shortName = AssetListParser::RemoveHashInFileName(name);
                if (shortName.empty()) return fail("invalid file " + name);
                if (!lookups.ResFiles[type].emplace(shortName, name).second)
                    return fail("there are two files " + type + ":" + shortName);
            }
    mLookups = std::move(lookups);
    return true;
}

bool AssetList::MergeAssetList(const AssetList &aOther)
{
    const auto fail = [](const std::string &aReason)
    {
        Log::Fatal(aReason);
        return false;
    };
    BundleFileMap bundles = mBundleFileMap.value_or(BundleFileMap());
    for (const auto &[name, info] : aOther.mBundleFileMap.value_or(BundleFileMap()))
        if (!bundles.emplace(name, info).second) return fail("already has bundle " + name);

    ResFileMap resFiles = mResFileMap.value_or(ResFileMap());
    for (const auto &[type, files] : aOther.mResFileMap.value_or(ResFileMap()))
        for (ResFiles &mine = resFiles[type]; const auto &[name, info] : files)
            if (!mine.emplace(name, info).second) return fail("already has resFile:" + name);

    ExtraInfoMap extraInfos = mExtraInfoMap.value_or(ExtraInfoMap());
    for (const auto &[name, lines] : aOther.mExtraInfoMap.value_or(ExtraInfoMap()))
    {
        const auto [mine, isNew] = extraInfos.emplace(name, lines);
        if (isNew) continue;
        for (const std::string &line : lines)
            if (std::ranges::find(mine->second, line) == mine->second.end()) mine->second.push_back(line);
    }
    mBundleFileMap = std::move(bundles);
    mResFileMap = std::move(resFiles);
    mExtraInfoMap = std::move(extraInfos);
    return true;
}

std::string AssetList::Serialize() const
{
    return AssetListParser::Serialize(Version, If(mBundleFileMap), If(mResFileMap), If(mExtraInfoMap));
}

const AssetList::Lookups *AssetList::LookupsIfLoaded() const
{
    if (!mLookups) Log::Fatal("assetlist not load");
    return If(mLookups);
}

bool AssetList::IsAssetExist(const std::string &aAssetKey) const
{
    const Lookups *lookups = LookupsIfLoaded();
    return lookups && lookups->Assets.Find(aAssetKey);
}

bool AssetList::IsBundleExist(const std::string &aBundleName) const
{
    if (!mBundleFileMap) Log::Fatal("assetlist not load");
    return mBundleFileMap && mBundleFileMap->contains(aBundleName);
}

bool AssetList::GetBundleOfAsset(const std::string &aAssetKey, std::string &aBundleName) const
{
    aBundleName.clear();
    const Lookups *lookups = LookupsIfLoaded();
    if (!lookups) return false;
    const PathIndex::Place *place = lookups->Assets.Find(aAssetKey);
    if (place) aBundleName = lookups->Assets.BundleOf(*place);
    return place;
}

bool AssetList::GetDependentBundlesOfBundle(const std::string &aBundleName,
                                            std::vector<std::string> &aDepBundleArr) const
{
    aDepBundleArr.clear();
    if (!IsBundleExist(aBundleName)) return false;
    aDepBundleArr = mBundleFileMap->at(aBundleName)->DepBundles;
    return true;
}

bool AssetList::IsResFileExist(const std::string &aResType, const std::string &aResName) const
{
    std::string name;
    return GetResFileByName(aResType, aResName, name);
}

bool AssetList::GetResFileByName(const std::string &aResType, const std::string &aResName, std::string &aFileName) const
{
    aFileName.clear();
    const Lookups *lookups = LookupsIfLoaded();
    if (!lookups) return false;
    const auto files = lookups->ResFiles.find(aResType);
    if (files == lookups->ResFiles.end()) return false;
    const auto found = files->second.find(aResName);
    if (found == files->second.end()) return false;
    aFileName = found->second;
    return true;
}
}
