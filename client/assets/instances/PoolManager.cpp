#include "client/assets/instances/PoolManager.h"

#include "client/assets/instances/AssetManager.h"
#include "engine/core/Console.h"
#include "engine/core/Describe.h"
#include "engine/core/Letters.h"
#include "engine/core/Time.h"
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
    current->ReleaseAllPool();
    Destroy(&current->Owner());
    current = nullptr;
}

const std::string &PoolManager::Lower(const std::string &aPath)
{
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
        const Ref<SceneObject> copy = pool->second.back().Copy;
        pool->second.pop_back();
        aObj = copy.Get();
        if (!aObj) AssetManager::instance()->GiveBack(copy); // others have ended it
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
    const std::string &path = Lower(aPath);
    std::vector<Entry> &pool = poolDic[path];
    if (std::ranges::find(pool, Ref(aObj), &Entry::Copy) != pool.end())
        return Console::Error("PutBackPool timeDic already ContainsKey " + path + "\r\n" + aObj->ToText());
    pool.push_back({aObj, Time::UnscaledNow()});
    aObj->Transform().SetParent(&Transform());
    aObj->Transform().SetLocalPosition({});
    aObj->SetActive(false);
}

void PoolManager::DestroyPool(const std::string &aPath)
{
    const auto pool = poolDic.extract(Lower(aPath));
    if (!pool) return Console::Error("DestroyPool doesn't ContainsKey\r\n" + aPath);
    for (const Entry &entry : pool.mapped())
        if (entry.Copy) AssetManager::instance()->DestroyObj(entry.Copy.Get());
        else AssetManager::instance()->GiveBack(entry.Copy);
}

void PoolManager::ReleaseAllPool()
{
    while (!poolDic.empty()) DestroyPool(std::string(poolDic.begin()->first));
}

int32_t PoolManager::getPoolCount() const
{
    size_t count = 0;
    for (const auto &[path, pool] : poolDic) count += pool.size();
    return int32_t(count);
}

void PoolManager::CheckDeleteOutTimeObj()
{
    if (++counter < maxCount || !AssetManager::instance()->autoClearPool) return;
    counter = 0;
    const double now = Time::UnscaledNow();
    for (auto &[path, pool] : poolDic)
        std::erase_if(pool,
                      [&](const Entry &aEntry)
                      {
                          const bool isOver = now - aEntry.Since >= destroyTime - Time::TOLERANCE;
                          if (!aEntry.Copy) AssetManager::instance()->GiveBack(aEntry.Copy);
                          else if (isOver) AssetManager::instance()->DestroyObj(aEntry.Copy.Get());
                          return isOver || !aEntry.Copy;
                      });
}
}
