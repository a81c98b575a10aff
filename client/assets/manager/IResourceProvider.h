#pragma once

#include "client/assets/manager/IBundleLoader.h"
#include "client/assets/manager/LoadErrno.h"

#include <string>
#include <vector>

namespace Quillmark::AssetManager
{
/// What a provider knows of assets and bundles.
class IAssetList
{
public:
    virtual ~IAssetList() = default;

    virtual bool IsAssetExist(const std::string &aAssetKey) const = 0;
    virtual bool GetBundleOfAsset(const std::string &aAssetKey, std::string &aBundleName) const = 0;
    /// False if there is no such bundle. Those that the dependencies need in turn are among them.
    virtual bool GetDependentBundlesOfBundle(const std::string &aBundleName,
                                             std::vector<std::string> &aDepBundleArr) const = 0;
};

enum class EAssetSource : int32_t
{
    Bundle,
    AssetDataBase,
};

/// Tells the asset manager where assets are, and opens their bundles.
class IResourceProvider
{
public:
    virtual ~IResourceProvider() = default;

    virtual void SetAssetList(std::shared_ptr<const IAssetList> aAssetList) = 0;
    virtual bool IsAssetExist(const std::string &aAssetKey) const = 0;
    virtual bool GetBundleOfAsset(const std::string &aAssetKey, std::string &aBundleName) const = 0;
    virtual bool GetDependentBundlesOfBundle(const std::string &aBundleName,
                                             std::vector<std::string> &aDepBundleArr) const = 0;
    virtual std::string GetAssetNameInBundleByAssetKey(const std::string &aAssetKey) const = 0;
    virtual EAssetSource GetAssetSource(const std::string &aAssetKey) const = 0;

    /// `Ok` with a loader, or what is wrong. That of an asynchronous load has begun already.
    virtual LoadErrno CreateBundleSyncLoader(const std::string &aBundleName, int32_t aPriority,
                                             std::unique_ptr<IBundleLoader> &aBundleLoader) = 0;
    virtual LoadErrno CreateBundleAsyncLoader(const std::string &aBundleName, int32_t aPriority,
                                              std::unique_ptr<IBundleLoader> &aBundleLoader) = 0;
};
}
