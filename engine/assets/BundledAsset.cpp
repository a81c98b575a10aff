/*
 * Brings one asset of a bundle from file to finished objects in steps. A task reads the draft;
 * Make then starts loading the references, advances them and finally makes the objects, and each
 * call of Advance tries this once. Done and Begin don't wait for references, while Asset and
 * AllAssets wait until all is through. A failure is written to the console and leaves no objects.
 */
#include "engine/assets/BundledAsset.h"

#include "engine/assets/AssetBundle.h"
#include "engine/assets/AssetUse.h"
#include "engine/assets/BundleFiles.h"
#include "engine/assets/DataAsset.h"
#include "engine/core/Console.h"

#include <algorithm>

namespace Engine
{
BundledAsset::BundledAsset(const std::shared_ptr<const BundleFiles> &aFiles, const std::string &aPath,
                           int32_t aPriority)
    : mPath(aPath), mOwner(aFiles->Owner), mPriority(aPriority)
{
    // Holds copies, among them the shared pointer to the files, and not this: the task doesn't
    // touch the asset itself.
    const auto read = [=]
    {
        AssetFile file = aFiles->Read(aPath);
        file.Priority = aPriority;
        return AssetKind::Read(std::move(file));
    };
    mDraft.emplace(read, aPriority);
}

void BundledAsset::End()
{
    mHasEnded = true;
    // Make may still be going over mReferences, which must not be cleared under it.
    if (mIsAdvancing) return; // `Advance` ends it when it is through
    mDraft.reset();
    mReferences.clear();
    for (const Ref<Object> &object : std::exchange(mObjects, {}))
    {
        if (object) object->SetShared(false);
        DestroyNow(object);
    }
}

bool BundledAsset::IsUsed(const AssetUse &aUse) const
{
    return std::ranges::any_of(mObjects, [&](const Ref<Object> &aObject) { return aUse.Has(aObject.Get()); });
}

void BundledAsset::Begin()
{
    if (mDraft) mDraft->Wait();
    Advance(false);
}

Object *BundledAsset::Asset()
{
    Advance(true);
    return mObjects.empty() ? nullptr : mObjects.front().Get();
}

std::vector<Object *> BundledAsset::AllAssets()
{
    Advance(true);
    std::vector<Object *> objects;
    for (const Ref<Object> &object : mObjects)
        if (object) objects.push_back(object.Get());
    return objects;
}

bool BundledAsset::Advance(bool aWaiting)
{
    // One that refers to itself by way of others finds nothing at that place.
    if (!mDraft || mIsAdvancing) return true;
    if (!aWaiting && !mDraft->IsDone()) return false;

    constexpr int32_t LONGEST_CHAIN = 500; // of assets, each of which refers to the next: all are on the stack
    static int32_t chain = 0;
    const auto alive = shared_from_this(); // what is made may unload its own bundle
    mIsAdvancing = true;
    // An exception leaves this true, so that a broken asset is given up and not tried again at
    // each call.
    bool isDone = true;
    ++chain;
    try
    {
        // The count goes up before the test: the 500th asset of a chain still passes, the 501st
        // throws and stays empty.
        if (chain > LONGEST_CHAIN)
            throw std::runtime_error("it comes behind " + std::to_string(LONGEST_CHAIN) +
                                     " others, each of which refers to the next");
        isDone = Make(aWaiting);
    }
    catch (const std::exception &error)
    {
        Console::Error("can't load " + mPath + ": " + error.what());
    }
    --chain;
    mIsAdvancing = false;
    if (mHasEnded) End();
    if (!isDone) return false;
    // Assets that refer to each other would otherwise keep each other alive through these shared
    // pointers.
    mReferences.clear();
    mDraft.reset();
    return true;
}

bool BundledAsset::Make(bool aWaiting)
{
    const AssetDraft &draft = mDraft->Result();
    if (!std::exchange(mHasReferences, true))
        for (const std::string &reference : draft.References)
        {
            std::string path(SplitReference(reference).first);
            if (auto asset = AssetBundle::LoadPathAsync(path, mPriority, mOwner))
                mReferences.emplace(std::move(path), std::move(asset));
        }

    bool areThere = true;
    // With &= every reference gets its turn in each call, even behind one that isn't ready; &&
    // would stop there.
    for (const auto &[path, reference] : mReferences) areThere &= reference->Advance(aWaiting);
    if (!areThere) return false;
    if (!aWaiting && draft.Rest && !draft.Rest(false)) return false;
    const auto objects =
        draft.Make([this](std::string_view aReference, const Class &aType) { return Find(aReference, aType); });
    // Empty until now: if loading starts with a, a refers to b and b to a, then b is made first
    // and finds nothing in a.
    mObjects.assign(objects.begin(), objects.end());
    for (Object *object : objects)
        if (object) object->SetShared(true);
    return true;
}

Object *BundledAsset::Find(std::string_view aReference, const Class &aType) const
{
    const auto [path, name] = SplitReference(aReference);
    const auto found = mReferences.find(path);
    if (found != mReferences.end())
        for (const Ref<Object> &object : found->second->mObjects)
            if (object && object->Is(aType) && (name.empty() || object->Name() == name)) return object.Get();
    Console::Warn(mPath + " refers to the " + std::string(aType.Label()) + " \"" + std::string(aReference) +
                  "\", which no loaded bundle has");
    return nullptr;
}
}
