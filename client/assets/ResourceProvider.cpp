/*
 * Keeps the game's own list beside the base provider's, so that a key can be given the list's
 * letter case before the base answers.
 */
#include "client/assets/ResourceProvider.h"

namespace Quillmark::Framework::AssetManager
{
using Quillmark::AssetManager::ResourceProviderImpl;

// The base is built first, from a copy, so only the member may take the pointer by move.
ResourceProvider::ResourceProvider(std::shared_ptr<const AssetList> aAssetList)
    : ResourceProviderImpl(aAssetList), mGameList(std::move(aAssetList))
{
}

void ResourceProvider::SetAssetList(std::shared_ptr<const Quillmark::AssetManager::IAssetList> aAssetList)
{
    mGameList = std::dynamic_pointer_cast<const AssetList>(aAssetList);
    // A null list passes and is handed on; one of another class throws before the base gets it.
    if (!mGameList && aAssetList) throw std::invalid_argument("this provider takes lists of the game only");
    ResourceProviderImpl::SetAssetList(std::move(aAssetList));
}

std::string ResourceProvider::GetAssetNameInBundleByAssetKey(const std::string &aAssetKey) const
{
    return ResourceProviderImpl::GetAssetNameInBundleByAssetKey(mGameList ? mGameList->PathOf(aAssetKey) : aAssetKey);
}

BundleProviderWithObb::BundleProviderWithObb(std::string aBundleShippedPath, bool aEncrypt, bool aInObb)
    : BundleProviderBasic(std::move(aBundleShippedPath), aEncrypt)
{
    // An inherited member can't stand in the initializer list.
    mInObb = aInObb;
}
}
