/*
 * Holds the older system's assets in a map ordered by key and drops them when unused. Load gets
 * the bundles, starts loading the asset from the first of them, and stores an entry that keeps
 * both. Users are counted with AddRef and Return; Shrink and ShrinkAll remove entries without
 * users and then let BundleCache follow.
 */
#include "client/assets/legacy/AssetCache.h"

#include "client/assets/AssetStatistics.h"
#include "client/assets/legacy/Utils.h"
#include "client/core/Log.h"
#include "protocol/data/manifest.pb.h"

#include <algorithm>

using namespace Engine;
using Quillmark::AssetTool::AssetStatistics;
using Quillmark::Framework::Log;

namespace Quillmark::Asset
{
std::map<std::string, std::shared_ptr<AssetEntry>> AssetCache::entries;

Object *AssetEntry::Find(const Class &aType) const
{
    const auto objects = mAsset->AllAssets();
    const auto found = std::ranges::find_if(objects, [&](const Object *aObject) { return aObject->Is(aType); });
    return found == objects.end() ? nullptr : *found;
}

void AssetEntry::AddRef()
{
    ++mRetainCount;
    AssetStatistics::Asset(mKey, 1);
}

void AssetEntry::Return(int32_t aTimes)
{
    // The count can't fall below zero, and the statistics get what was really taken: with 2 held,
    // Return(5) takes 2 and Return(-1) takes none.
    const int32_t held = std::clamp(aTimes, 0, mRetainCount);
    mRetainCount -= held;
    AssetStatistics::Asset(mKey, -held);
}

std::shared_ptr<AssetEntry> AssetCache::TryGet(const std::string &aKey)
{
    const auto found = entries.find(aKey);
    return found == entries.end() ? nullptr : found->second;
}

std::shared_ptr<AssetEntry> AssetCache::Load(const std::string &aKey)
{
    // Also finds an asset that is still loading, so no key is loaded twice at a time.
    if (auto known = TryGet(aKey)) return known;
    const pb::AssetInfo *info = Utils::GetAssetInfo(aKey);
    if (!info) return nullptr;
    if (Bundles bundles = BundleCache::Load(info->bundlename()))
    {
        if (auto asset = bundles->front()->Bundle->LoadAssetAsync(info->path(), 0))
            return entries[aKey] = std::make_shared<AssetEntry>(aKey, std::move(bundles), std::move(asset));
        Log::Fatal("the bundle " + info->bundlename() + " has no " + info->path());
    }
    BundleCache::Shrink(); // those loaded before the one that failed
    return nullptr;
}

namespace
{
// The parameter is the map's exact value type, const key included. Any other pair type would be
// converted into a temporary, whose copied pointer raises use_count to 2, and nothing would count
// as unused.
bool IsUnused(const std::pair<const std::string, std::shared_ptr<AssetEntry>> &aEntry)
{
    return !aEntry.second->RetainCount() && aEntry.second.use_count() == 1; // nobody waits for it either
}
}

void AssetCache::Shrink()
{
    // A key, not an iterator, as the entry may be erased between calls. With a, b and c in the map
    // and b looked at last, c comes next, then a again.
    static std::string latest;
    auto next = entries.upper_bound(latest);
    if (next == entries.end()) next = entries.begin();
    if (next == entries.end()) return;
    latest = next->first;
    if (!IsUnused(*next)) return;
    entries.erase(next);
    BundleCache::Shrink();
}

void AssetCache::ShrinkAll()
{
    std::erase_if(entries, &IsUnused);
    BundleCache::Shrink();
}

std::string AssetCache::Print()
{
    std::string text = "AssetCache Print Start\nKey, RetainCount\n";
    for (const auto &[key, entry] : entries) text += key + ", " + std::to_string(entry->RetainCount()) + "\n";
    return text + "AssetCache Print End\n";
}
}
