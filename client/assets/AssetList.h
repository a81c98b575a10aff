#pragma once

#include "client/assets/list/AssetList.h"

namespace Quillmark::Framework::AssetManager
{
/// The game's asset list. Assets are found however their paths are written; no two may differ in the letter case alone.
class AssetList : public Quillmark::AssetManager::ResourceProvider::AssetList
{
    using Package = Quillmark::AssetManager::ResourceProvider::AssetList;

public:
    AssetList() : Package(true) {}

    bool Load() override;
    bool IsAssetExist(const std::string &aAssetKey) const override;
    bool GetBundleOfAsset(const std::string &aAssetKey, std::string &aBundleName) const override;
    /// As the list spells it; empty if there is no such asset.
    std::string PathOf(const std::string &aAssetKey) const;

    /// By paths in lower case, the paths as the list spells them. A script that has asked for it may change what is
    /// found.
    using KeyMap = std::unordered_map<std::string, std::string>;
    const KeyMap &AssetKeyMap() const;
    void SetAssetKeyMap(KeyMap aMap) { mAssetKeyMap = std::move(aMap); }

    const Quillmark::AssetManager::ResourceProvider::BundleFileMap &BundleFileMap() const;
    const Quillmark::AssetManager::ResourceProvider::ResFileMap &ResFileMap() const;

    /// Takes out the files that the other list has too.
    void Remove(const AssetList &aOther);

private:
    mutable std::optional<KeyMap> mAssetKeyMap; // once somebody has asked for it
};
}
