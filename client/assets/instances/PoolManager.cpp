/*
 * Keeps idle copies in two tables: poolDic lists them by lower-case path, and timeDic tells when
 * each was put back and whether a listed one still counts. Forget clears only the time, so lists
 * may hold stale entries, which are skipped or dropped when met. OnUpdate drives the sweep that
 * ends old copies through AssetManager.
 */
#include "client/assets/instances/PoolManager.h"

#include "client/assets/instances/AssetManager.h"
#include "engine/core/Console.h"
#include "engine/core/Describe.h"
#include "engine/core/LowerCase.h"
#include "engine/core/Time.h"
#include "engine/scene/IReused.h"
#include "engine/scene/Transform.h"

using namespace Engine;

namespace ResourceManager
{
static const auto description =
    Describe<PoolManager, Component>("ResourceManager.PoolManager")
        .Property<&PoolManager::instance>()
        .Members<&PoolManager::TryGetObjFromPool, &PoolManager::PutBackPool, &PoolManager::DestroyPool,
                 &PoolManager::ReleaseAllPool, &PoolManager::DestroyInstance, &PoolManager::getPoolCount>();

static Ref<PoolManager> current;

PoolManager *PoolManager::instance()
{
    if (current) return current.Get();
    SceneObject *root = SceneObject::Make("@poolRoot");
    root->Transform().SetPosition({0, 666, 0});
    root->Persist();
    current = root->Add<PoolManager>();
    return current.Get();
}

void PoolManager::DestroyInstance()
{
    if (!current) return;
    // Idle copies are children of this object and would go down with it; ending them first gives
    // their references back through DestroyObj.
    current->ReleaseAllPool();
    Destroy(&current->Owner());
    current = nullptr;
}

const std::string &PoolManager::Lower(const std::string &aPath)
{
    // References into an unordered_map outlast later insertions, so callers may keep the result.
    std::string &lower = lowPathDict[aPath];
    if (lower.empty()) lower = ToLower(aPath);
    return lower;
}

bool PoolManager::TryGetObjFromPool(const std::string &aPath, SceneObject *&aObj)
{
    aObj = nullptr;
    const auto pool = poolDic.find(Lower(aPath));
    if (pool == poolDic.end()) return false;
    while (!aObj && !pool->second.empty())
    {
        const Ref<SceneObject> copy = pool->second.back();
        pool->second.pop_back();
        // Only a copy that still has its time counts. With A and B listed and B forgotten, B is
        // popped and skipped, then A is returned.
        if (timeDic.erase(copy)) aObj = copy.Get();
    }
    if (!aObj)
    {
        poolDic.erase(pool);
        return false;
    }
    aObj->Transform().SetParent(nullptr);
    aObj->SetActive(true);
    return true;
}

void PoolManager::PutBackPool(const std::string &aPath, SceneObject *aObj)
{
    if (!aObj) return;
    const std::string &path = Lower(aPath);
    // A second emplace for the same copy fails, so it can't be listed twice and handed to two
    // users.
    if (!timeDic.emplace(aObj, Time::UnscaledNow()).second)
        return Console::Error("PutBackPool timeDic already ContainsKey " + path + "\r\n" + aObj->ToText());
    poolDic[path].push_back(aObj);
    EndUse(*aObj, &IReused::OnPooled);
    aObj->Transform().SetParent(&Transform());
    // SetParent left it where it was in the world; this moves it to the pool's own place.
    aObj->Transform().SetLocalPosition({});
    aObj->SetActive(false);
}

void PoolManager::Forget(const Ref<SceneObject> &aCopy)
{
    if (current) current->timeDic.erase(aCopy);
}

void PoolManager::DestroyPool(const std::string &aPath)
{
    const auto pool = poolDic.extract(Lower(aPath));
    if (!pool) return Console::Error("DestroyPool doesn't ContainsKey\r\n" + aPath);
    for (const Ref<SceneObject> &copy : pool.mapped())
        if (timeDic.erase(copy)) AssetManager::instance()->DestroyObj(copy.Get());
}

// The key is copied because DestroyPool removes the entry that owns it. Listed keys are in lower
// case already, so each pass finds its list and the loop ends.
void PoolManager::ReleaseAllPool()
{
    while (!poolDic.empty()) DestroyPool(std::string(poolDic.begin()->first));
}

void PoolManager::CheckDeleteOutTimeObj()
{
    AssetManager &objects = *AssetManager::instance();
    if (++counter % maxCount == 0) objects.GiveBackLost();
    // With autoClearPool off the counter runs on, so switching it on at 450 starts a sweep in the
    // next frame.
    if (counter < maxCount || !objects.autoClearPool) return;
    counter = 0;
    // Copies put back at this time or earlier end: at 100 seconds the limit is about 85, so one
    // from 84 ends and one from 90 stays.
    const double latest = Time::UnscaledNow() - destroyTime + Time::TOLERANCE;
    for (auto &[path, pool] : poolDic)
        std::erase_if(pool,
                      [&](const Ref<SceneObject> &aCopy)
                      {
                          const auto since = timeDic.find(aCopy);
                          if (since == timeDic.end()) return true;
                          if (aCopy && since->second > latest) return false;
                          timeDic.erase(since);
                          // Does nothing for a copy that others have ended. For a living one it
                          // calls Forget, which leaves the list being walked alone.
                          objects.DestroyObj(aCopy.Get());
                          return true;
                      });
}
}
