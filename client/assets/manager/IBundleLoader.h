#pragma once

#include "engine/assets/AssetBundle.h"

namespace Quillmark::AssetManager
{
/// Loads one bundle, once, and keeps what it is read from until the bundle is unloaded.
class IBundleLoader
{
public:
    virtual ~IBundleLoader() = default;

    /// None before the load has ended, and when it failed.
    virtual Engine::AssetBundle *assetBundle() const = 0;
    virtual Engine::AssetBundle *SyncLoad() = 0;
    /// Ends an asynchronous load at once.
    virtual Engine::AssetBundle *WaitForAsyncLoadDone() = 0;
    /// Whether the asynchronous load has ended.
    virtual bool UpdateLoad() = 0;
    virtual void OnStartLoad() = 0;
    /// Is called when the load has ended: from then on `assetBundle` gives the bundle.
    virtual void OnLoaded() = 0;
    /// After the bundle was unloaded, or when nobody wants it any more: ends what is under way and closes the file.
    virtual void OnUnload() = 0;
};
}
