#pragma once

#include "client/assets/manager/BundleFileStream.h"
#include "client/assets/manager/IBundleLoader.h"

namespace Quillmark::AssetManager
{
/// Loads a bundle from a file of the native library, which stays open as long as the bundle.
class BundleLoaderWithEncrypt : public IBundleLoader
{
public:
    /// None, which is logged, if the file can't be opened. The asynchronous one begins at once.
    static std::unique_ptr<IBundleLoader> CreateAsyncLoader(const std::string &aBundlePath, int32_t aPriority,
                                                            bool aEncrypt, bool aInApk, bool aInObb);
    static std::unique_ptr<IBundleLoader> CreateSyncLoader(const std::string &aBundlePath, int32_t aPriority,
                                                           bool aEncrypt, bool aInApk, bool aInObb);
    ~BundleLoaderWithEncrypt() override { OnUnload(); }

    Engine::AssetBundle *assetBundle() const override { return mBundle.Get(); }
    Engine::AssetBundle *SyncLoad() override;
    Engine::AssetBundle *WaitForAsyncLoadDone() override;
    bool UpdateLoad() override { return !mBundleCreateRequest || mBundleCreateRequest->Done(); }
    void OnStartLoad() override {}
    void OnLoaded() override;
    void OnUnload() override;

private:
    static std::unique_ptr<BundleLoaderWithEncrypt> Open(const std::string &aBundlePath, bool aEncrypt, bool aInApk,
                                                         bool aInObb);

    std::string mPath;
    std::shared_ptr<BundleFileStream> mFileStream;
    std::shared_ptr<Engine::BundleRequest> mBundleCreateRequest; // until it has ended
    Engine::Ref<Engine::AssetBundle> mBundle;
};
}
