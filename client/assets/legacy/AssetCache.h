#pragma once

#include "client/assets/legacy/BundleCache.h"
#include "engine/assets/BundledAsset.h"

namespace Quillmark::Asset
{
/// An asset in memory, or on its way there. It keeps its bundle loaded, and all that one needs.
class AssetEntry
{
public:
    AssetEntry(std::string aKey, Bundles aBundles, std::shared_ptr<Engine::BundledAsset> aAsset)
        : mKey(std::move(aKey)), mBundles(std::move(aBundles)), mAsset(std::move(aAsset))
    {
    }

    bool IsDone() const { return mAsset->Done(); }
    /// The first object of that class in the file, or none. If it isn't there yet, this waits for it.
    Engine::Object *Find(const Engine::Class &aType) const;

    void AddRef();
    void Return(int32_t aTimes);
    /// How many hold it.
    int32_t RetainCount() const { return mRetainCount; }

private:
    const std::string mKey;
    const Bundles mBundles;
    const std::shared_ptr<Engine::BundledAsset> mAsset;
    int32_t mRetainCount = 0;
};

/// The assets of the older asset system, by key: the path in lower case.
class AssetCache
{
public:
    /// Begins to load what isn't there. None if the manifest doesn't have it, or if a bundle can't be loaded, which is
    /// logged.
    static std::shared_ptr<AssetEntry> Load(const std::string &aKey);
    /// The asset if it is in memory or on its way, or none.
    static std::shared_ptr<AssetEntry> TryGet(const std::string &aKey);

    /// Looks at the next asset, and lets go of it if nobody holds it; bundles that nobody needs are unloaded then.
    static void Shrink();
    /// The same with all assets at once.
    static void ShrinkAll();
    /// A line for each asset, with how many hold it.
    static std::string Print();

    static std::map<std::string, std::shared_ptr<AssetEntry>> entries;
};
}
