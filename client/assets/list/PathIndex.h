#pragma once

#include "client/assets/list/AssetListParser.h"

namespace Quillmark::AssetManager::ResourceProvider
{
/// Finds the bundles of assets by the assets' paths. It compares with the paths that the bundles have, in place of
/// keeping its own: for tens of thousands, copies would take most of the time in which a list is loaded.
class PathIndex
{
public:
    explicit PathIndex(bool aIgnoresCase) : mIgnoresCase(aIgnoresCase) {}

    /// Gives what is wrong, or nothing.
    std::string Add(const BundleFileMap &aBundles);

    struct Place
    {
        uint32_t Bundle, Asset;
    };
    /// Where an asset is, or none if there is no such asset.
    const Place *Find(std::string_view aPath) const;
    const std::string &BundleOf(const Place &aPlace) const { return mBundles[aPlace.Bundle].Name; }
    std::string PathOf(const Place &aPlace) const;

    /// The paths of all assets.
    std::vector<std::string> Paths() const;

private:
    struct Bundle
    {
        std::string Name;
        std::shared_ptr<const BundleFileInfo> Info;
    };
    struct Slot
    {
        uint64_t Hash = 0; // 0: free
        Place At{};
    };

    uint64_t Hash(std::string_view aPart, uint64_t aBefore) const;
    bool IsAt(std::string_view aPath, const Place &aPlace) const;
    bool Same(std::string_view aLeft, std::string_view aRight) const;
    /// Where the path is, or would be.
    template <class F>
    size_t SlotOf(uint64_t aHash, const F &aIsIt) const;

    bool mIgnoresCase;
    std::vector<Bundle> mBundles;
    std::vector<Slot> mSlots; // a power of two, at most half full
};
}
