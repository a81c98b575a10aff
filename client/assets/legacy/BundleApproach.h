#pragma once

#include "client/assets/legacy/AssetCache.h"
#include "client/assets/legacy/IApproach.h"

#include <list>

namespace Quillmark::Asset
{
/// Loads assets from the bundles that the manifest lists. Paths may be in any letter case, and without
/// "Assets/GameResources/". Asynchronous requests are served one after another.
class BundleApproach : public IApproach
{
public:
    /// Reads the manifest.
    BundleApproach();

    Engine::Object *RequestSync(const std::string &aPath, const Engine::Class &aType) override;
    /// Answers at once if the asset is there already.
    void RequestAsync(const std::string &aPath, const Response &aResponse) override;
    void Return(const std::string &aPath, int32_t aTimes) override;
    /// Whether the manifest has it.
    bool IsAssetExist(const std::string &aPath) override;
    void UnloadUnused() override { mIsUnloading = true; }
    void Update() override;

private:
    /// All who wait for the same asset.
    struct TaskAsync
    {
        std::string Key;
        std::vector<Response> Responses;
        /// The asset, once it is this task's turn to be loaded.
        std::shared_ptr<AssetEntry> Asset = nullptr;
    };
    void UpdateTasks();

    std::list<TaskAsync> mTasks;
    bool mIsUnloading = false;
};
}
