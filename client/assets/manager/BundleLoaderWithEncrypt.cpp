/*
 * Opens a bundle's file as a stream and lets the engine load the bundle from it, either in one
 * call or through a request that is polled. Both factories go through Open, so a loader exists
 * only with an open file. A synchronous load sets the bundle directly; an asynchronous one leaves
 * it in the request until OnLoaded takes it over.
 */
#include "client/assets/manager/BundleLoaderWithEncrypt.h"

#include "client/assets/manager/Log.h"

using Engine::AssetBundle;

namespace Quillmark::AssetManager
{
std::unique_ptr<BundleLoaderWithEncrypt> BundleLoaderWithEncrypt::Open(const std::string &aBundlePath, bool aEncrypt,
                                                                       bool aInApk, bool aInObb)
{
    // Shared, because the engine is given the stream too and may read from it after this loader
    // has let go.
    auto stream = std::make_shared<BundleFileStream>();
    if (!stream->OpenFile(aBundlePath, aEncrypt, aInApk, aInObb))
    {
        Log::Warn("open bundle:" + aBundlePath + " failed");
        return nullptr;
    }
    auto loader = std::make_unique<BundleLoaderWithEncrypt>();
    loader->mPath = aBundlePath;
    loader->mFileStream = std::move(stream);
    return loader;
}

std::unique_ptr<IBundleLoader> BundleLoaderWithEncrypt::CreateSyncLoader(const std::string &aBundlePath,
                                                                         int32_t /*aPriority*/, bool aEncrypt,
                                                                         bool aInApk, bool aInObb)
{
    return Open(aBundlePath, aEncrypt, aInApk, aInObb);
}

std::unique_ptr<IBundleLoader> BundleLoaderWithEncrypt::CreateAsyncLoader(const std::string &aBundlePath,
                                                                          int32_t aPriority, bool aEncrypt, bool aInApk,
                                                                          bool aInObb)
{
    auto loader = Open(aBundlePath, aEncrypt, aInApk, aInObb);
    // The load starts here and not in OnStartLoad, which does nothing.
    if (loader) loader->mBundleCreateRequest = AssetBundle::LoadAsync(loader->mFileStream, aBundlePath, aPriority);
    return loader;
}

AssetBundle *BundleLoaderWithEncrypt::SyncLoad()
{
    mBundle = AssetBundle::Load(mFileStream, mPath);
    return mBundle.Get();
}

AssetBundle *BundleLoaderWithEncrypt::WaitForAsyncLoadDone()
{
    // Null for a loader without a request, which is the case for a synchronous one and after
    // OnLoaded.
    return mBundleCreateRequest ? mBundleCreateRequest->Bundle() : nullptr;
}

void BundleLoaderWithEncrypt::OnLoaded()
{
    // After a synchronous load the bundle is already set and must be kept.
    if (!mBundleCreateRequest) return;
    mBundle = mBundleCreateRequest->Bundle();
    // From here on UpdateLoad reports done, and assetBundle() gives the result.
    mBundleCreateRequest.reset();
}

void BundleLoaderWithEncrypt::OnUnload()
{
    // Can run twice, first by a call and then by the destructor; resetting an empty pointer does
    // nothing.
    mBundleCreateRequest.reset();
    mFileStream.reset(); // which closes the file, unless the bundle is still there and reads from it
}
}
