/*
 * Turns a bundle's file name into a path in one folder and asks `BundleLoaderWithEncrypt` for a
 * loader of that path. Both creating methods first consult the virtual `Answers`; if it refuses,
 * they return false and leave the error and the loader untouched, so that the caller can try
 * elsewhere. Otherwise they return true even when no loader came, with `Unknown` as the error.
 */
#include "client/assets/list/BundleProvider.h"

#include "client/assets/manager/BundleLoaderWithEncrypt.h"

#include <filesystem>

namespace Quillmark::AssetManager::ResourceProvider
{
BundleProviderBasic::BundleProviderBasic(std::string aBundleShippedPath, bool aEncrypt)
    : mBundleShippedPath(std::move(aBundleShippedPath)), mEncrypt(aEncrypt)
{
    if (!mBundleShippedPath.ends_with('/')) mBundleShippedPath += '/';
}

bool BundleProviderBasic::CreateBundleSyncLoader(const std::string &aBundleName, int32_t aPriority, LoadErrno &aErrno,
                                                 std::unique_ptr<IBundleLoader> &aBundleLoader)
{
    const std::string path = mBundleShippedPath + aBundleName;
    if (!Answers(path)) return false;
    aBundleLoader = BundleLoaderWithEncrypt::CreateSyncLoader(path, aPriority, mEncrypt, mIsApk, mInObb);
    aErrno = aBundleLoader ? LoadErrno::Ok : LoadErrno::Unknown;
    return true;
}

bool BundleProviderBasic::CreateBundleAsyncLoader(const std::string &aBundleName, int32_t aPriority, LoadErrno &aErrno,
                                                  std::unique_ptr<IBundleLoader> &aBundleLoader)
{
    const std::string path = mBundleShippedPath + aBundleName;
    if (!Answers(path)) return false;
    aBundleLoader = BundleLoaderWithEncrypt::CreateAsyncLoader(path, aPriority, mEncrypt, mIsApk, mInObb);
    aErrno = aBundleLoader ? LoadErrno::Ok : LoadErrno::Unknown;
    return true;
}

BundleProviderHotUpdate::BundleProviderHotUpdate(std::string aBundleShippedPath, bool aEncrypt)
    : BundleProviderBasic(std::move(aBundleShippedPath), aEncrypt)
{
    // Set in the body, as a derived class can't initialise its base's members in its own list.
    mIsApk = false;
}

bool BundleProviderHotUpdate::Answers(const std::string &aPath) const
{
    // With an error code the test doesn't throw: a path that can't be examined is just not
    // answered for.
    std::error_code error;
    return std::filesystem::is_regular_file(aPath, error);
}
}
