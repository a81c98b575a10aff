/*
 * Joins two things behind one interface: a shared, read-only asset list that tells which bundle
 * has an asset, and a row of owned providers that open bundles. The two are independent: the list
 * may be exchanged or taken away while the providers stay, and bundles can be opened without a
 * list.
 */
#pragma once

#include "client/assets/list/BundleProvider.h"
#include "client/assets/manager/IResourceProvider.h"

namespace Quillmark::AssetManager
{
/// Answers from an asset list, and opens a bundle by the first of its bundle providers that answers for it.
class ResourceProviderImpl : public IResourceProvider
{
public:
    /// There may be no list yet.
    explicit ResourceProviderImpl(std::shared_ptr<const IAssetList> aAssetList) : mAssetList(std::move(aAssetList)) {}

    void SetAssetList(std::shared_ptr<const IAssetList> aAssetList) override { mAssetList = std::move(aAssetList); }
    void AddBundleProvider(std::unique_ptr<ResourceProvider::IBundleProvider> aBundleProvider);

    bool IsAssetExist(const std::string &aAssetKey) const override;
    bool GetBundleOfAsset(const std::string &aAssetKey, std::string &aBundleName) const override;
    bool GetDependentBundlesOfBundle(const std::string &aBundleName,
                                     std::vector<std::string> &aDepBundleArr) const override;
    /// The asset's file name.
    std::string GetAssetNameInBundleByAssetKey(const std::string &aAssetKey) const override;
    // The key isn't looked up: an unknown asset gets the same answer.
    EAssetSource GetAssetSource(const std::string &) const override { return EAssetSource::Bundle; }

    LoadErrno CreateBundleSyncLoader(const std::string &aBundleName, int32_t aPriority,
                                     std::unique_ptr<IBundleLoader> &aBundleLoader) override;
    LoadErrno CreateBundleAsyncLoader(const std::string &aBundleName, int32_t aPriority,
                                      std::unique_ptr<IBundleLoader> &aBundleLoader) override;

private:
    using Create = decltype(&ResourceProvider::IBundleProvider::CreateBundleSyncLoader);
    // Calling by a member pointer still picks the provider's override.
    LoadErrno Ask(Create aCreate, const std::string &aBundleName, int32_t aPriority,
                  std::unique_ptr<IBundleLoader> &aBundleLoader);

    std::shared_ptr<const IAssetList> mAssetList;
    // The order is the precedence. A plain `BundleProviderBasic` answers for any name, so a
    // `BundleProviderHotUpdate` must be added before it to be asked at all.
    std::vector<std::unique_ptr<ResourceProvider::IBundleProvider>> mBundleProviderArr;
};
}
