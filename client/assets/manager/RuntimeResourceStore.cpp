/*
 * Holds assets and bundles by key and decides when they leave memory. An asset counts once on its
 * own bundle and on each dependency, so these must be in the store before it, and gives the counts
 * back when it is removed. That happens as soon as its last reference is returned, whereas an
 * unreferenced bundle waits for RemoveUnusedAssets. Clear moves the bundles to an older store,
 * chained by mOld, so that new loads start with empty maps while the old bundles wait until they
 * are out of use.
 */
#include "client/assets/manager/RuntimeResourceStore.h"

#include "client/assets/manager/Log.h"
#include "engine/assets/AssetUse.h"
#include "engine/core/Time.h"

#include <algorithm>
#include <optional>

namespace Quillmark::AssetManager
{
namespace
{
template <class Map>
const typename Map::mapped_type &Find(const Map &aMap, std::string_view aKey)
{
    // A missing key gives this shared empty value, so callers can take a reference either way. A
    // reference to a found value ends with its entry.
    static const typename Map::mapped_type none;
    const auto found = aMap.find(aKey);
    return found == aMap.end() ? none : found->second;
}
}

RuntimeResourceStore::~RuntimeResourceStore()
{
    for (const auto &[key, bundle] : mRuntimeBundleMap) bundle->OnRemoveFromMemory();
}

const RuntimeResourceStore::Asset &RuntimeResourceStore::TryGetRuntimeAsset(std::string_view aAssetKey) const
{
    return Find(mRuntimeAssetMap, aAssetKey);
}

const RuntimeResourceStore::Bundle &RuntimeResourceStore::TryGetRuntimeBundle(std::string_view aBundleKey) const
{
    return Find(mRuntimeBundleMap, aBundleKey);
}

bool RuntimeResourceStore::IsAssetLoaded(std::string_view aAssetKey) const
{
    const Asset &asset = TryGetRuntimeAsset(aAssetKey);
    return asset && asset->IsLoaded;
}

LoadErrno RuntimeResourceStore::AddRuntimeAsset(const Asset &aInfo)
{
    // Adding the same key again must not count its bundles twice, since removal gives them back
    // once.
    if (mRuntimeAssetMap.contains(aInfo->AssetKey))
    {
        Log::Warn("RuntimeAsset:" + aInfo->AssetKey + " already exist in store");
        return LoadErrno::Ok;
    }
    const auto find = [&](const std::string &aKey)
    {
        const Bundle &bundle = TryGetRuntimeBundle(aKey);
        if (!bundle) Log::Fatal("bundle:" + aKey + " not in store. add asset:" + aInfo->AssetKey + " failed");
        return bundle.get();
    };
    RuntimeBundleInfo *own = find(aInfo->BundleKey);
    if (!own) return LoadErrno::RuntimeBundleNotFound;
    std::vector<RuntimeBundleInfo *> needed{own};
    for (const std::string &key : own->DependentBundles)
    {
        needed.push_back(find(key));
        if (!needed.back()) return LoadErrno::RuntimeBundleNotFound;
    }
    // Counted only now that all are found, so a missing bundle leaves no counts behind. An asset
    // in A, which depends on B and C, adds 1 to each of the three.
    for (RuntimeBundleInfo *bundle : needed) bundle->AddRef();
    Log::Debug([&] { return "add asset:" + aInfo->AssetKey + " to memory"; });
    mRuntimeAssetMap[aInfo->AssetKey] = aInfo;
    return LoadErrno::Ok;
}

void RuntimeResourceStore::AddRuntimeBundle(const Bundle &aInfo)
{
    if (!mRuntimeBundleMap.emplace(aInfo->RuntimeBundleKey, aInfo).second)
        return Log::Warn("RuntimeBundleInfo:" + aInfo->RuntimeBundleKey + " already exist in store");
    Log::Debug([&] { return "add bundle:" + aInfo->RuntimeBundleKey + " to memory"; });
}

bool RuntimeResourceStore::AddAssetRef(std::string_view aAssetKey)
{
    const Asset &asset = TryGetRuntimeAsset(aAssetKey);
    if (asset) asset->AddRef();
    return bool(asset);
}

// Compares the info itself and not just the key: after Clear the key may belong to a newly loaded
// asset, which a late return must leave alone.
void RuntimeResourceStore::ReturnAsset(const Asset &aInfo)
{
    // It may have gone already, with all others.
    if (aInfo->RemoveRef() <= 0 && TryGetRuntimeAsset(aInfo->AssetKey) == aInfo) doRemoveAsset(aInfo);
}

void RuntimeResourceStore::RemoveAsset(std::string_view aAssetKey)
{
    const Asset &asset = TryGetRuntimeAsset(aAssetKey);
    if (!asset) Log::Warn("not found asset:" + std::string(aAssetKey) + " when remove asset");
    else if (asset->RefCount <= 0) doRemoveAsset(asset);
}

// Takes its argument by value because RemoveAsset passes a reference into the map. The copy keeps
// the info, and the key that refers into it, alive past the erase.
void RuntimeResourceStore::doRemoveAsset(Asset aInfo)
{
    const std::string &key = aInfo->AssetKey;
    if (aInfo->RefCount > 0)
        return Log::Warn("asset:" + key + " has ref:" + std::to_string(aInfo->RefCount) + " cant remove");
    const auto find = [&](const std::string &aBundleKey)
    {
        const Bundle &bundle = TryGetRuntimeBundle(aBundleKey);
        if (!bundle) Log::Fatal("not found bundle:" + aBundleKey + " when remove asset:" + key);
        return bundle.get();
    };
    RuntimeBundleInfo *own = find(aInfo->BundleKey);
    if (!own) return;
    own->RemoveRef();
    // A missing dependency is logged and passed over, so the others still get their counts back.
    for (const std::string &dependency : own->DependentBundles)
        if (RuntimeBundleInfo *bundle = find(dependency)) bundle->RemoveRef();
    Log::Debug([&] { return "remove asset:" + key + " from memory"; });
    mRuntimeAssetMap.erase(key);
}

// True if a bundle was unloaded, here or in an older store.
bool RuntimeResourceStore::RemoveUnusedAssets(float aDelay, double aSpan)
{
    const bool haveOldGone = mOld && mOld->RemoveUnusedAssets(aDelay, aSpan);
    // The next older store is taken over before the emptied one ends; it would otherwise end too
    // and unload its bundles, used or not.
    if (mOld && mOld->mRuntimeBundleMap.empty()) mOld = std::exchange(mOld->mOld, nullptr);

    double latest = Engine::Time::Now() - aDelay + Engine::Time::TOLERANCE;
    // Reads `latest` by reference, so the narrower limit set below holds for the second pass.
    const auto isDue = [&](const auto &aEntry)
    { return aEntry.second->RefCount <= 0 && aEntry.second->RefZeroTime <= latest; };
    std::optional<double> first;
    for (const auto &entry : mRuntimeBundleMap)
        if (isDue(entry)) first = std::min(entry.second->RefZeroTime, first.value_or(latest));
    if (!first) return haveOldGone;
    // Limits one call to bundles that fell out of use at about the same time. At 100 with a delay
    // of 30, `latest` is about 70; if bundles were released at 40, 42 and 60 and the span is 5, it
    // becomes 45: the first two are due, the third waits for a later call.
    latest = std::min(latest, *first + aSpan);

    const auto shown = ShownBundles();
    std::vector<Bundle> unused;
    for (const auto &entry : mRuntimeBundleMap)
        if (isDue(entry) && !shown.contains(entry.second.get())) unused.push_back(entry.second);
    // They wait the full delay again. For a dependency that still has references this changes
    // nothing, since RemoveRef stamps it anew at 0.
    for (RuntimeBundleInfo *bundle : shown)
        bundle->RefZeroTime = Engine::Time::Now(); // so that all are looked at again together
    // Runs over a separate list because erasing would upset a loop over the map. The list also
    // keeps the bundle alive between the erase and its unloading.
    for (const Bundle &bundle : unused)
    {
        mRuntimeBundleMap.erase(bundle->RuntimeBundleKey);
        bundle->OnRemoveFromMemory();
    }
    return haveOldGone || !unused.empty();
}

std::unordered_set<RuntimeBundleInfo *> RuntimeResourceStore::ShownBundles() const
{
    const Engine::AssetUse use;
    std::unordered_set<RuntimeBundleInfo *> shown;
    for (const auto &[key, bundle] : mRuntimeBundleMap)
    {
        // A bundle with references can't be due, so the check for use is spent on unreferenced,
        // loaded ones.
        if (bundle->RefCount > 0 || !bundle->IsLoaded() || !bundle->Bundle()->IsUsed(use)) continue;
        shown.insert(bundle.get());
        // What it refers to there is found only once, when an asset is made.
        for (const std::string &dependency : bundle->DependentBundles)
            if (const Bundle &needed = TryGetRuntimeBundle(dependency)) shown.insert(needed.get());
    }
    return shown;
}

void RuntimeResourceStore::Clear()
{
    for (const auto &entry : std::exchange(mRuntimeAssetMap, {}))
        Log::Debug([&] { return "remove asset:" + entry.second->AssetKey + " from memory"; });
    auto old = std::make_unique<RuntimeResourceStore>();
    old->mRuntimeBundleMap = std::exchange(mRuntimeBundleMap, {});
    old->mOld = std::exchange(mOld, nullptr);
    // RefZeroTime keeps its old value, 0 for a bundle that never lost its last reference, so
    // without a delay these are due at once.
    for (const auto &[key, bundle] : old->mRuntimeBundleMap) bundle->RefCount = 0;
    mOld = std::move(old);
    RemoveUnusedAssets(0);
}

// Replaces what both maps held. Bundles waiting in older stores aren't reported.
void RuntimeResourceStore::ReportAssetUsage(Usage &aAssets, Usage &aBundles) const
{
    aAssets.clear();
    aBundles.clear();
    for (const auto &[key, asset] : mRuntimeAssetMap) aAssets.emplace(key, asset->RefCount);
    for (const auto &[key, bundle] : mRuntimeBundleMap) aBundles.emplace(key, bundle->RefCount);
}
}
