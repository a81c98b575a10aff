#pragma once

#include "client/assets/manager/IBundleLoader.h"
#include "client/assets/manager/LoadErrno.h"

#include <string>

namespace Quillmark::AssetManager::ResourceProvider
{
/// Opens bundles of one place, by their file names. False means that it is not for this provider to answer; otherwise
/// there is a loader, or the reason why there is none.
class IBundleProvider
{
public:
    virtual ~IBundleProvider() = default;
    virtual bool CreateBundleSyncLoader(const std::string &aBundleName, int32_t aPriority, LoadErrno &aErrno,
                                        std::unique_ptr<IBundleLoader> &aBundleLoader) = 0;
    virtual bool CreateBundleAsyncLoader(const std::string &aBundleName, int32_t aPriority, LoadErrno &aErrno,
                                         std::unique_ptr<IBundleLoader> &aBundleLoader) = 0;
};

/// Opens every bundle from one folder of the app's package.
class BundleProviderBasic : public IBundleProvider
{
public:
    BundleProviderBasic(std::string aBundleShippedPath, bool aEncrypt);

    bool CreateBundleSyncLoader(const std::string &aBundleName, int32_t aPriority, LoadErrno &aErrno,
                                std::unique_ptr<IBundleLoader> &aBundleLoader) override;
    bool CreateBundleAsyncLoader(const std::string &aBundleName, int32_t aPriority, LoadErrno &aErrno,
                                 std::unique_ptr<IBundleLoader> &aBundleLoader) override;

protected:
    virtual bool Answers(const std::string & /*aPath*/) const { return true; }

    std::string mBundleShippedPath; // ends with a slash
    bool mEncrypt;
    bool mIsApk = true;
    bool mInObb = false;
};

/// Opens those bundles that lie in a folder of the device. It looks anew each time.
class BundleProviderHotUpdate : public BundleProviderBasic
{
public:
    BundleProviderHotUpdate(std::string aBundleShippedPath, bool aEncrypt);

protected:
    bool Answers(const std::string &aPath) const override;
};
}
