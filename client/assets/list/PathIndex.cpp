/*
 * Hash table with open addressing that leads from an asset's full path to the numbers of its
 * bundle and of the asset in it. `Add` sizes the table once, hashes a bundle's root with its slash
 * once and goes on from there for the assets; `Find` hashes the whole path and confirms a hit by
 * comparing it with root and sub-path. The table doesn't grow later, so `Add` is meant for an
 * index that is still empty.
 */
#include "client/assets/list/PathIndex.h"

#include <algorithm>
#include <bit>

namespace Quillmark::AssetManager::ResourceProvider
{
namespace
{
constexpr uint64_t BEGIN = 0xcbf29ce484222325; // FNV-1a: it can go on from the hash of a path's beginning

char Lower(char aLetter) { return aLetter >= 'A' && aLetter <= 'Z' ? char(aLetter + ('a' - 'A')) : aLetter; }
}

uint64_t PathIndex::Hash(std::string_view aPart, uint64_t aBefore) const
{
    constexpr uint64_t PRIME = 0x100000001b3;
    for (const char letter : aPart) aBefore = (aBefore ^ uint8_t(mIgnoresCase ? Lower(letter) : letter)) * PRIME;
    // 0 marks a free slot, so a path with that hash gets 1.
    return aBefore ? aBefore : 1;
}

bool PathIndex::Same(std::string_view aLeft, std::string_view aRight) const
{
    return mIgnoresCase ? std::ranges::equal(aLeft, aRight, {}, Lower, Lower) : aLeft == aRight;
}

template <class F>
size_t PathIndex::SlotOf(uint64_t aHash, const F &aIsIt) const
{
    // The mask keeps the low bits, so the high half is folded in first. Probing goes on from the
    // last slot to slot 0 and ends because `Add` leaves free slots.
    size_t slot = (aHash ^ aHash >> 32) & (mSlots.size() - 1);
    while (mSlots[slot].Hash && !(mSlots[slot].Hash == aHash && aIsIt(mSlots[slot].At)))
        slot = (slot + 1) & (mSlots.size() - 1);
    return slot;
}

std::string PathIndex::Add(const BundleFileMap &aBundles)
{
    size_t count = 0;
    for (const auto &[name, info] : aBundles) count += info->AssetSubPathArr.size();
    // 3 assets give 7, rounded up to 8 slots; none gives 1, so that there is a free slot even
    // then.
    mSlots.resize(std::bit_ceil(count * 2 + 1));
    mBundles.reserve(aBundles.size());
    for (const auto &[name, info] : aBundles)
    {
        const uint32_t bundle = uint32_t(mBundles.size());
        mBundles.push_back({name, info});
        const uint64_t root = info->AssetPathRoot.empty() ? BEGIN : Hash("/", Hash(info->AssetPathRoot, BEGIN));
        for (uint32_t asset = 0; asset < info->AssetSubPathArr.size(); ++asset)
        {
            const Place place{bundle, asset};
            const uint64_t hash = Hash(info->AssetSubPathArr[asset], root);
            Slot &slot = mSlots[SlotOf(hash, [&](const Place &aOther) { return IsAt(PathOf(place), aOther); })];
            // A taken slot means an equal path, not just an equal hash. Both spellings are given
            // if they differ, as they can when case is ignored.
            if (slot.Hash)
                return "the bundles " + BundleOf(slot.At) + " and " + name + " have the asset " + PathOf(place) +
                       (PathOf(place) == PathOf(slot.At) ? "" : " and " + PathOf(slot.At));
            slot = {hash, place};
        }
    }
    return {};
}

const PathIndex::Place *PathIndex::Find(std::string_view aPath) const
{
    if (mSlots.empty()) return nullptr;
    const Slot &slot = mSlots[SlotOf(Hash(aPath, BEGIN), [&](const Place &aPlace) { return IsAt(aPath, aPlace); })];
    return slot.Hash ? &slot.At : nullptr;
}

bool PathIndex::IsAt(std::string_view aPath, const Place &aPlace) const
{
    const BundleFileInfo &info = *mBundles[aPlace.Bundle].Info;
    if (aPlace.Asset >= info.AssetSubPathArr.size()) return false; // a script has changed it since
    const std::string &root = info.AssetPathRoot, &path = info.AssetSubPathArr[aPlace.Asset];
    if (root.empty()) return Same(aPath, path);
    // Length first, which keeps the index in range: root "UI" and "a.png" need 8 characters, with
    // the slash at 2.
    return aPath.size() == root.size() + 1 + path.size() && aPath[root.size()] == '/' &&
           Same(aPath.substr(root.size() + 1), path) && Same(aPath.substr(0, root.size()), root);
}

std::string PathIndex::PathOf(const Place &aPlace) const
{
    const BundleFileInfo &info = *mBundles[aPlace.Bundle].Info;
    const std::string root = info.AssetPathRoot.empty() ? "" : info.AssetPathRoot + "/";
    return aPlace.Asset < info.AssetSubPathArr.size() ? root + info.AssetSubPathArr[aPlace.Asset] : "";
}

std::vector<std::string> PathIndex::Paths() const
{
    std::vector<std::string> paths;
    for (const Slot &slot : mSlots)
        if (slot.Hash) paths.push_back(PathOf(slot.At));
    return paths;
}
}
