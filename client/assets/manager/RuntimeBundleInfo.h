#pragma once

#include "client/assets/manager/IBundleLoader.h"

#include <string>

namespace Quillmark::AssetManager
{
/// A bundle in memory, or on its way there.
class RuntimeBundleInfo
{
public:
    RuntimeBundleInfo(std::string aBundleKey, std::vector<std::string> aDepBundles)
        : RuntimeBundleKey(std::move(aBundleKey)), DependentBundles(std::move(aDepBundles))
    {
    }

    const std::string RuntimeBundleKey;
    const std::vector<std::string> DependentBundles;
    /// How many assets need it.
    int32_t RefCount = 0;
    /// When the last reference went, by the game's clock; 0 if there never was one.
    double RefZeroTime = 0;
    bool IsLoading = false;

    /// The bundle; none while it isn't loaded.
    Engine::AssetBundle *Bundle() const { return mBundleLoader ? mBundleLoader->assetBundle() : nullptr; }
    bool IsLoaded() const { return Bundle(); }

    void StartLoad(std::unique_ptr<IBundleLoader> aBundleLoader);
    /// True if the load has ended, be it without a bundle.
    bool UpdateLoad();
    void EndLoad();
    /// Ends the load at once.
    Engine::AssetBundle *WaitForAsyncLoadDone();

    /// Give the new count.
    int32_t AddRef() { return ++RefCount; }
    int32_t RemoveRef();
    /// Unloads the bundle with all objects from it.
    void OnRemoveFromMemory();

private:
    void DropLoader();

    std::unique_ptr<IBundleLoader> mBundleLoader; // none once its load has failed
};
}
