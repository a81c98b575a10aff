#pragma once

#include "client/assets/AssetList.h"
#include "client/assets/list/ResourceProviderImpl.h"

namespace Quillmark::Framework::AssetManager
{
/// Answers from the game's asset list, by keys in lower case.
class ResourceProvider : public Quillmark::AssetManager::ResourceProviderImpl
{
public:
    explicit ResourceProvider(std::shared_ptr<const AssetList> aAssetList);
    void SetAssetList(std::shared_ptr<const Quillmark::AssetManager::IAssetList> aAssetList) override;

    /// In the letter case of the list.
    std::string GetAssetNameInBundleByAssetKey(const std::string &aAssetKey) const override;

private:
    std::shared_ptr<const AssetList> mGameList;
};

/// Opens bundles from the package, or from the archive that came beside it.
class BundleProviderWithObb : public Quillmark::AssetManager::ResourceProvider::BundleProviderBasic
{
public:
    BundleProviderWithObb(std::string aBundleShippedPath, bool aEncrypt, bool aInObb);
};
}
