#pragma once

#include "engine/scene/SceneObject.h"

#include <unordered_map>

namespace ResourceManager
{
/// Inactive copies of templates that wait for their next use, by their template's path in any letter case. Those that
/// waited for 15 seconds end. It also finds the copies, pooled or not, that others have ended.
class PoolManager : public Engine::Component
{
public:
    static constexpr int32_t maxCount = 300;  // frames between two looks for those
    static constexpr double destroyTime = 15; // seconds

    /// The one pool, made at the first use on an object that stays through all scenes.
    static PoolManager *instance();
    /// Ends all pooled copies.
    static void DestroyInstance();

    /// The copy that came last, active and at the top of the scene.
    bool TryGetObjFromPool(const std::string &aPath, Engine::SceneObject *&aObj);
    /// Puts a copy into the pool of that path. If it is in a pool already, it stays there, and the console tells.
    void PutBackPool(const std::string &aPath, Engine::SceneObject *aObj);
    void DestroyPool(const std::string &aPath);
    void ReleaseAllPool();
    /// How many idle copies there are.
    int32_t getPoolCount() const { return int32_t(timeDic.size()); }
    /// Is called before a copy ends: nobody gets it from the pool any more.
    static void Forget(const Engine::Ref<Engine::SceneObject> &aCopy);

    void OnUpdate() override { CheckDeleteOutTimeObj(); }
    void CheckDeleteOutTimeObj();

private:
    /// The path in lower case; each is worked out once.
    const std::string &Lower(const std::string &aPath);

    int32_t counter = 0;
    std::unordered_map<std::string, std::vector<Engine::Ref<Engine::SceneObject>>> poolDic;
    /// When each copy was put back. Copies that are missing here have ended, though a pool still lists them.
    std::unordered_map<Engine::Ref<Engine::SceneObject>, double> timeDic;
    std::unordered_map<std::string, std::string> lowPathDict;
};
}
