/*
 * Answers questions about assets from the asset list, with false while there is none, and passes
 * the opening of bundles on to the providers. The two loader methods differ just in the member
 * function that they give to `Ask`, which tries the providers in the order of their adding.
 */
#include "client/assets/list/ResourceProviderImpl.h"

namespace Quillmark::AssetManager
{
using ResourceProvider::IBundleProvider;

void ResourceProviderImpl::AddBundleProvider(std::unique_ptr<IBundleProvider> aBundleProvider)
{
    mBundleProviderArr.push_back(std::move(aBundleProvider));
}

bool ResourceProviderImpl::IsAssetExist(const std::string &aAssetKey) const
{
    return mAssetList && mAssetList->IsAssetExist(aAssetKey);
}

bool ResourceProviderImpl::GetBundleOfAsset(const std::string &aAssetKey, std::string &aBundleName) const
{
    return mAssetList && mAssetList->GetBundleOfAsset(aAssetKey, aBundleName);
}

bool ResourceProviderImpl::GetDependentBundlesOfBundle(const std::string &aBundleName,
                                                       std::vector<std::string> &aDepBundleArr) const
{
    return mAssetList && mAssetList->GetDependentBundlesOfBundle(aBundleName, aDepBundleArr);
}

std::string ResourceProviderImpl::GetAssetNameInBundleByAssetKey(const std::string &aAssetKey) const
{
    // Without a slash `rfind` gives `npos`, and adding 1 wraps to 0, which takes the whole key.
    // "UI/Icons/sword.png" gives "sword.png".
    return aAssetKey.substr(aAssetKey.rfind('/') + 1);
}

LoadErrno ResourceProviderImpl::CreateBundleSyncLoader(const std::string &aBundleName, int32_t aPriority,
                                                       std::unique_ptr<IBundleLoader> &aBundleLoader)
{
    return Ask(&IBundleProvider::CreateBundleSyncLoader, aBundleName, aPriority, aBundleLoader);
}

LoadErrno ResourceProviderImpl::CreateBundleAsyncLoader(const std::string &aBundleName, int32_t aPriority,
                                                        std::unique_ptr<IBundleLoader> &aBundleLoader)
{
    return Ask(&IBundleProvider::CreateBundleAsyncLoader, aBundleName, aPriority, aBundleLoader);
}

LoadErrno ResourceProviderImpl::Ask(Create aCreate, const std::string &aBundleName, int32_t aPriority,
                                    std::unique_ptr<IBundleLoader> &aBundleLoader)
{
    // A loader left from an earlier call must not pass for the result.
    aBundleLoader.reset();
    LoadErrno result = LoadErrno::Ok;
    // The first true ends the search, even if that provider has an error in place of a loader;
    // later ones aren't asked then.
    for (const auto &provider : mBundleProviderArr)
        if ((*provider.*aCreate)(aBundleName, aPriority, result, aBundleLoader)) return result;
    return LoadErrno::BundleNoProvider;
}
}
