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
    /// The asset's path as the list spells it; empty if there is no such asset.
    std::string PathOf(const std::string &aAssetKey) const;

    /// By paths in lower case, the paths as the list spells them. A script that has asked for it may change what is
    /// found.
    using KeyMap = std::unordered_map<std::string, std::string>;
    const KeyMap &AssetKeyMap() const;
    void SetAssetKeyMap(KeyMap aMap) { mAssetKeyMap = std::move(aMap); }

    const Quillmark::AssetManager::ResourceProvider::BundleFileMap &BundleFileMap() const;
    const Quillmark::AssetManager::ResourceProvider::ResFileMap &ResFileMap() const;
    /// The files of that type; empty if the list has none.
    const Quillmark::AssetManager::ResourceProvider::ResFiles &FilesOf(const std::string &aType) const;

    /// Takes out the files that the other list has too.
    void Remove(const AssetList &aOther);
    /// Replaces the file by that which the other list has under the same name without the hash, if there is one.
    void Replace(const std::string &aType, const std::string &aName, const AssetList &aOther);

    /// Set for the list of an update that is for this package, once all its files have been found on the device.
    bool IsUpToDate = false;

private:
    mutable std::optional<KeyMap> mAssetKeyMap; // once somebody has asked for it
};
}
