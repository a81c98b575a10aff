#include "client/assets/AssetList.h"

#include "client/core/Log.h"
#include "engine/core/Describe.h"
#include "engine/core/Letters.h"

using Engine::Describe;
using Engine::ToLower;

namespace Quillmark::Framework::AssetManager
{
using PackageAssetList = Quillmark::AssetManager::ResourceProvider::AssetList;

static const auto description = Describe<AssetList, PackageAssetList>("Quillmark.Framework.AssetManager.AssetList")
                                    .Constructor<>()
                                    .Members<&AssetList::AssetKeyMap>()
                                    .Property<&AssetList::BundleFileMap>()
                                    .Property<&AssetList::ResFileMap>();

bool AssetList::Load()
{
    if (!PackageAssetList::Load()) return false;
    std::unordered_map<std::string, std::string> keys;
    keys.reserve(mLookups->Assets.size());
    for (const auto &[path, bundle] : mLookups->Assets)
        if (const auto [key, isNew] = keys.emplace(ToLower(path), path); !isNew)
        {
            Log::Fatal("the asset list has two assets " + key->first + " but for the letter case");
            mLookups.reset();
            return false;
        }
    AssetKeyMap = std::move(keys);
    return true;
}

bool AssetList::IsLoaded() const
{
    if (!mLookups) Log::Fatal("assetlist not load");
    return mLookups.has_value();
}

const std::string *AssetList::PathOf(const std::string &aAssetKey) const
{
    const auto found = AssetKeyMap.find(aAssetKey);
    return found == AssetKeyMap.end() ? nullptr : &found->second;
}

bool AssetList::IsAssetExist(const std::string &aAssetKey) const { return IsLoaded() && PathOf(aAssetKey); }

bool AssetList::GetBundleOfAsset(const std::string &aAssetKey, std::string &aBundleName) const
{
    aBundleName.clear();
    const std::string *path = IsLoaded() ? PathOf(aAssetKey) : nullptr;
    return path && PackageAssetList::GetBundleOfAsset(*path, aBundleName);
}

const Quillmark::AssetManager::ResourceProvider::BundleFileMap &AssetList::BundleFileMap() const
{
    static const Quillmark::AssetManager::ResourceProvider::BundleFileMap none;
    return mBundleFileMap ? *mBundleFileMap : none;
}

const Quillmark::AssetManager::ResourceProvider::ResFileMap &AssetList::ResFileMap() const
{
    static const Quillmark::AssetManager::ResourceProvider::ResFileMap none;
    return mResFileMap ? *mResFileMap : none;
}

void AssetList::Remove(const AssetList &aOther)
{
    if (mBundleFileMap)
        std::erase_if(*mBundleFileMap,
                      [&](const auto &aBundle) { return aOther.BundleFileMap().contains(aBundle.first); });
    if (!mResFileMap) return;
    for (auto &[type, files] : *mResFileMap)
        if (const auto others = aOther.ResFileMap().find(type); others != aOther.ResFileMap().end())
            std::erase_if(files, [&](const auto &aFile) { return others->second.contains(aFile.first); });
}
}
