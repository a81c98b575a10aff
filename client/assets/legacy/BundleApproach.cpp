/*
 * Serves assets by path and counts whoever gets one as a holder until Return. RequestSync loads
 * and waits; RequestAsync answers at once if the asset is ready, and otherwise queues a task.
 * Update first lets the cache shrink, then works on the front task alone.
 */
#include "client/assets/legacy/BundleApproach.h"

#include "client/assets/legacy/Utils.h"
#include "client/core/Log.h"
#include "engine/core/LowerCase.h"

#include <algorithm>

using namespace Engine;
using Quillmark::Framework::Log;

namespace Quillmark::Asset
{
namespace
{
std::string KeyOf(const std::string &aPath)
{
    // "UI/Icon.png" becomes "assets/gameresources/ui/icon.png". A finished key comes out
    // unchanged, so IsAssetExist can be given a path or a key.
    const std::string key = ToLower(aPath);
    return key.starts_with("assets") ? key : "assets/gameresources/" + key;
}

/// Whoever gets the asset holds it from then on.
void Answer(const Response &aResponse, const std::string &aKey, AssetEntry *aAsset)
{
    // Asks for an object of any class. If the file has none of the wanted class, the answer is
    // still valid and counted, but brings no object.
    const bool isValid = aAsset && aAsset->Find(ClassOf<Object>());
    // Counted before the callback, so that a Return from within it has something to take back.
    if (isValid) aAsset->AddRef();
    Guard("answering a request for " + aKey,
          [&] {
              aResponse.Callback(isValid, {aKey, aResponse.State, isValid ? aAsset->Find(*aResponse.Type) : nullptr});
          });
}
}

BundleApproach::BundleApproach() { Utils::LoadManifest(); }

Object *BundleApproach::RequestSync(const std::string &aPath, const Class &aType)
{
    const std::string key = KeyOf(aPath);
    if (!Utils::GetAssetInfo(key))
        Console::Error("BundleApproach Object RequestSync resPath=" + key + "\r\nException=it is not in the manifest");
    const auto asset = AssetCache::Load(key);
    Object *object = asset ? asset->Find(aType) : nullptr;
    if (object) asset->AddRef();
    return object;
}

void BundleApproach::RequestAsync(const std::string &aPath, const Response &aResponse)
{
    const std::string key = KeyOf(aPath);
    const auto task = std::ranges::find(mTasks, key, &TaskAsync::Key);
    // Later requests join the waiting task, and are answered in the order they came.
    if (task != mTasks.end()) return task->Responses.push_back(aResponse);

    const auto asset = AssetCache::TryGet(key);
    if (asset && asset->IsDone()) return Answer(aResponse, key, asset.get());
    if (IsAssetExist(key)) return mTasks.push_back({key, {aResponse}});
    // An empty path gets its answer without a log entry.
    if (!aPath.empty()) Log::Fatal("Asset with key " + key + " does not exist in \"Manifest\", maybe need rebuild");
    Answer(aResponse, key, nullptr);
}

void BundleApproach::Return(const std::string &aPath, int32_t aTimes)
{
    if (const auto asset = AssetCache::TryGet(KeyOf(aPath))) asset->Return(aTimes);
}

bool BundleApproach::IsAssetExist(const std::string &aPath) { return Utils::GetAssetInfo(KeyOf(aPath)); }

void BundleApproach::Update()
{
    // The exchange clears the flag, so one UnloadUnused leads to one full pass; other frames look
    // at a single entry.
    if (std::exchange(mIsUnloading, false)) AssetCache::ShrinkAll();
    else AssetCache::Shrink();
    UpdateTasks();
}

void BundleApproach::UpdateTasks()
{
    if (mTasks.empty()) return;
    TaskAsync &first = mTasks.front();
    if (!first.Asset) first.Asset = AssetCache::Load(first.Key);
    // While the front asset loads, later tasks wait. If Load gave none, the task goes on and its
    // requests are answered with none.
    if (first.Asset && !first.Asset->IsDone()) return;

    // Moved out because pop_front destroys the element that first refers to. The local task also
    // keeps the asset alive until all answers are given.
    const TaskAsync task = std::move(first);
    mTasks.pop_front(); // before the answers, in which scripts may request more
    for (const Response &response : task.Responses) Answer(response, task.Key, task.Asset.get());
}
}
