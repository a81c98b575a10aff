#pragma once

#include "client/assets/list/AssetList.h"

namespace Quillmark::Framework::AssetManager
{
/// The game's asset list. Assets are looked up by their paths in lower case.
class AssetList : public Quillmark::AssetManager::ResourceProvider::AssetList
{
public:
    /// Also fails if two paths differ in nothing but the letter case.
    bool Load() override;

    bool IsAssetExist(const std::string &aAssetKey) const override;
    bool GetBundleOfAsset(const std::string &aAssetKey, std::string &aBundleName) const override;
    /// The path as the list spells it, or none.
    const std::string *PathOf(const std::string &aAssetKey) const;

    /// By paths in lower case, the paths as the list spells them.
    std::unordered_map<std::string, std::string> AssetKeyMap;
    const Quillmark::AssetManager::ResourceProvider::BundleFileMap &BundleFileMap() const;
    const Quillmark::AssetManager::ResourceProvider::ResFileMap &ResFileMap() const;

    /// Takes out the files that the other list has too.
    void Remove(const AssetList &aOther);

private:
    bool IsLoaded() const;
};
}
