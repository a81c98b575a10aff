#pragma once

#include "engine/assets/AssetKind.h"
#include "engine/core/Task.h"

namespace Engine
{
class AssetUse;
class BundleFiles;

/// An asset of a bundle, on its way or there: read and decoded beside the main thread, then whatever it refers to, then
/// made. Main thread only.
class BundledAsset : public std::enable_shared_from_this<BundledAsset>
{
public:
    BundledAsset(const std::shared_ptr<const BundleFiles> &aFiles, const std::string &aPath, int32_t aPriority);
    ~BundledAsset() { End(); }
    /// Stops what is under way, and ends its objects: from then on there is no asset.
    void End();

    /// Waits for its own file alone, so that all that it refers to is on its way too.
    void Begin();
    /// Each call does what has become possible.
    bool Done() { return Advance(false); }
    /// It could not be read, or has ended.
    bool IsLost() const { return !mDraft && (mObjects.empty() || !mObjects.front()); }
    bool IsUsed(const AssetUse &aUse) const;
    /// The asset, or none if it can't be read. If it isn't there yet, this waits for it.
    Object *Asset();
    /// The asset, then its sub-assets in their order.
    std::vector<Object *> AllAssets();

private:
    bool Advance(bool aWaiting);
    bool Make(bool aWaiting);
    Object *Find(std::string_view aPath, const Class &aType) const;

    const std::string mPath;
    const std::string_view mOwner; // of its bundle: see `BundleFiles::Owner`
    const int32_t mPriority;

    std::optional<Task<AssetDraft>> mDraft; // until it is there
    std::map<std::string, std::shared_ptr<BundledAsset>, std::less<>> mReferences;
    bool mHasReferences = false; // whether they have begun to load
    bool mIsAdvancing = false;
    bool mHasEnded = false;

    std::vector<Ref<Object>> mObjects;
};
}
