/*
 * Lets assets be found by paths in any letter case and lets one list be edited by another.
 * Questions about an asset go through `PathOf`, which gives the path as the list spells it. It
 * asks the loaded lookups until somebody calls `AssetKeyMap` or sets a map; from then on that map
 * alone decides, until `Load` drops it. `Remove` and `Replace` change this list's files by what
 * the other list holds.
 */
#include "client/assets/AssetList.h"

#include "engine/core/Describe.h"
#include "engine/core/LowerCase.h"

using Engine::Describe;
using Engine::ToLower;
using Quillmark::AssetManager::ResourceProvider::AssetListParser;

namespace Quillmark::Framework::AssetManager
{
static const auto description = Describe<AssetList, Quillmark::AssetManager::ResourceProvider::AssetList>(
                                    "Quillmark.Framework.AssetManager.AssetList")
                                    .Constructor<>()
                                    .Property<&AssetList::AssetKeyMap, &AssetList::SetAssetKeyMap>()
                                    .Property<&AssetList::BundleFileMap>()
                                    .Property<&AssetList::ResFileMap>();

bool AssetList::Load()
{
    if (!Package::Load()) return false;
    // The map mirrors the former content or was set by a script; either way it is out of date now.
    // If loading fails it stays.
    mAssetKeyMap.reset();
    return true;
}

std::string AssetList::PathOf(const std::string &aAssetKey) const
{
    const Lookups *lookups = LookupsIfLoaded();
    // Nothing is found before the list is loaded, even if a map has been set.
    if (!lookups) return {};
    if (!mAssetKeyMap)
    {
        const auto *place = lookups->Assets.Find(aAssetKey);
        return place ? lookups->Assets.PathOf(*place) : "";
    }
    // Only the key asked for is lowered, so a map given to `SetAssetKeyMap` must have its keys in
    // lower case already; an entry under "Assets/A.png" would not be found.
    const auto found = mAssetKeyMap->find(ToLower(aAssetKey));
    return found == mAssetKeyMap->end() ? "" : found->second;
}

bool AssetList::IsAssetExist(const std::string &aAssetKey) const { return !PathOf(aAssetKey).empty(); }

bool AssetList::GetBundleOfAsset(const std::string &aAssetKey, std::string &aBundleName) const
{
    // Cleared first, so that a caller who uses the same string again doesn't take the last bundle
    // for this one.
    aBundleName.clear();
    const std::string path = PathOf(aAssetKey);
    return !path.empty() && Package::GetBundleOfAsset(path, aBundleName);
}

const AssetList::KeyMap &AssetList::AssetKeyMap() const
{
    if (!mAssetKeyMap)
    {
        mAssetKeyMap.emplace();
        // Of two paths that differ only in letter case, the first would stay. If there are no
        // lookups yet the map is made empty, and it remains so until `Load` or `SetAssetKeyMap`.
        if (mLookups)
            for (std::string &path : mLookups->Assets.Paths()) mAssetKeyMap->emplace(ToLower(path), path);
    }
    return *mAssetKeyMap;
}

const Quillmark::AssetManager::ResourceProvider::BundleFileMap &AssetList::BundleFileMap() const
{
    // Static, so that the reference returned outlives the call when this list has no such map.
    static const Quillmark::AssetManager::ResourceProvider::BundleFileMap none;
    return mBundleFileMap ? *mBundleFileMap : none;
}

const Quillmark::AssetManager::ResourceProvider::ResFileMap &AssetList::ResFileMap() const
{
    static const Quillmark::AssetManager::ResourceProvider::ResFileMap none;
    return mResFileMap ? *mResFileMap : none;
}

const Quillmark::AssetManager::ResourceProvider::ResFiles &AssetList::FilesOf(const std::string &aType) const
{
    static const Quillmark::AssetManager::ResourceProvider::ResFiles none;
    const auto files = ResFileMap().find(aType);
    return files == ResFileMap().end() ? none : files->second;
}

void AssetList::Remove(const AssetList &aOther)
{
    // Entries are compared by their key alone; what is recorded behind it plays no part.
    if (mBundleFileMap)
        std::erase_if(*mBundleFileMap,
                      [&](const auto &aBundle) { return aOther.BundleFileMap().contains(aBundle.first); });
    if (!mResFileMap) return;
    // For a type the other list lacks, `FilesOf` gives an empty map, and nothing of that type is
    // taken out.
    for (auto &[type, files] : *mResFileMap)
        std::erase_if(files,
                      [&others = aOther.FilesOf(type)](const auto &aFile) { return others.contains(aFile.first); });
}

void AssetList::Replace(const std::string &aType, const std::string &aName, const AssetList &aOther)
{
    // This list must be loaded, since both tables are used unchecked. They have to change
    // together: `files` goes by the full name, `names` leads from the name without the hash to the
    // full one.
    const std::string shortName = AssetListParser::RemoveHashInFileName(aName);
    auto &files = (*mResFileMap)[aType];
    auto &names = mLookups->ResFiles[aType];
    // Both entries go before the other list is asked. If that has no file under the short name,
    // this one is simply gone from the list.
    files.erase(aName);
    names.erase(shortName);
    std::string name;
    if (!aOther.GetResFileByName(aType, shortName, name)) return;
    files[name] = aOther.FilesOf(aType).at(name);
    names[shortName] = name;
}
}
