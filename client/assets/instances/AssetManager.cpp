/*
 * Turns loaded templates into scene objects and books, for each copy, the asset reference that
 * keeps its template loaded. Synchronous and asynchronous loads both end in MakeCopy, which fills
 * instanceAssetRef; the pooled variants ask PoolManager first and load only if it has nothing.
 * DestroyObj takes the booking out and gives the reference back, whereas DestroyObj_Pool leaves it
 * in place, so an idle copy still holds its template.
 */
#include "client/assets/instances/AssetManager.h"

#include "client/assets/AssetMgr.h"
#include "client/assets/instances/PoolManager.h"
#include "client/assets/instances/PrefabTransInfo.h"
#include "client/core/Log.h"
#include "engine/core/Describe.h"
#include "engine/core/Time.h"
#include "engine/scene/GameEnd.h"
#include "engine/scene/Transform.h"

using namespace Engine;
using Quillmark::AssetManager::AssetReference;
using Quillmark::AssetManager::AssetReferencePtr;
using Quillmark::AssetManager::LoadErrno;
using Quillmark::Framework::Log;
using Quillmark::Framework::AssetManager::AssetLoadPriority;
using Quillmark::Framework::AssetManager::AssetMgr;

namespace ResourceManager
{
static const auto description =
    Describe<AssetManager>("ResourceManager.AssetManager")
        .Property<&AssetManager::instance>()
        .Members<&AssetManager::SyncLoadObj, &AssetManager::AsyncLoadObj, &AssetManager::SyncLoadObj_Pool,
                 &AssetManager::AsyncLoadObj_Pool, &AssetManager::DestroyObj, &AssetManager::DestroyObj_Pool,
                 &AssetManager::DestroyPool, &AssetManager::DestroyInstance, &AssetManager::Init,
                 &AssetManager::ShowAssetMgrState, &AssetManager::instanceAssetRef, &AssetManager::autoClearPool>();
// The comma expression drops the call's result; the variable exists so that the call runs while
// statics are initialised.
static const bool registered = (GameEnd::On(EGameEnd::COPIES, &AssetManager::DestroyInstance), true);

static std::shared_ptr<AssetManager> current;

const std::shared_ptr<AssetManager> &AssetManager::instance()
{
    if (!current) current = std::make_shared<AssetManager>();
    return current;
}

SceneObject *AssetManager::SyncLoadObj(const std::string &aPath, Transform *aParent, const Callback &aCallback)
{
    constexpr double SLOW = 2;
    const std::string path = AssetMgr::FormatPath(aPath);
    const double begin = Time::Real();
    const AssetReferencePtr reference = AssetMgr::Instance->LoadAssetSync(path, AssetLoadPriority::Normal);
    // Times the blocking load alone, without the copying after it: from 10.0 to 12.5 makes 2.5
    // seconds and is logged, 1.9 seconds isn't. The result is used either way.
    if (const double seconds = Time::Real() - begin; seconds >= SLOW)
        Log::Fatal("加载超时,耗时" + Value(seconds).ToText() + "秒\r\n" + path);
    return MakeCopy(reference, "loadSync", path, aParent, aCallback);
}

void AssetManager::AsyncLoadObj(const std::string &aPath, Transform *aParent, const Callback &aCallback)
{
    if (!aCallback) Log::Fatal("AsyncLoad callback = null\r\n" + aPath + Console::ScriptPlace());
    const std::string path = AssetMgr::FormatPath(aPath);
    // Remembered apart from the Ref, which is empty both if no parent was given and if the given
    // one has ended since.
    const bool hasParent = aParent;
    // Captured by value, as the load may finish after this call has returned. The parent goes in
    // as a Ref, which can be tested for an object that has ended; a plain pointer couldn't.
    const auto make = [=, parent = Ref(aParent)](const AssetReferencePtr &aReference)
    {
        // Its copy would have gone with the parent; or the game that wanted it has ended.
        if ((hasParent && !parent) || (aCallback && aCallback.IsGone()))
            return AssetReference::Pool->Restore(aReference);
        // Asks for the instance anew instead of capturing this, as DestroyInstance may have ended
        // the manager during the load.
        instance()->MakeCopy(aReference, "loadAsync", path, parent.Get(), aCallback);
    };
    AssetMgr::Instance->LoadAssetAsync(path, make, AssetLoadPriority::Normal);
}

void AssetManager::AsyncLoadObjOrNone(const std::string &aPath, const Callback &aCallback)
{
    const std::string path = AssetMgr::FormatPath(aPath);
    const auto make = [=](const AssetReferencePtr &aReference)
    {
        // Why a load fails has been logged where it failed.
        const bool isLoaded = aReference->Errno() == LoadErrno::Ok;
        // Leads to one call in each case: MakeCopy calls back itself when it returns a copy, and
        // not when it returns none. A failed load doesn't reach MakeCopy, which would log it a
        // second time.
        if (!isLoaded || !instance()->MakeCopy(aReference, "loadAsync", path, nullptr, aCallback)) aCallback(nullptr);
    };
    AssetMgr::Instance->LoadAssetAsync(path, make, AssetLoadPriority::Normal);
}

// Takes over the reference: it is booked under the new copy, or restored on both ways that return
// none. The name of the load serves the log text only.
SceneObject *AssetManager::MakeCopy(const AssetReferencePtr &aReference, const char *aLoad, const std::string &aPath,
                                    Transform *aParent, const Callback &aCallback)
{
    const auto *pattern = dynamic_cast<const SceneObject *>(aReference->Asset());
    // Tested before the missing template, so that a reset ends quietly instead of being logged as
    // a failure.
    if (aReference->Errno() == LoadErrno::AssetMgrResetting) // not asked for any more: the game begins anew
    {
        AssetReference::Pool->Restore(aReference);
        return nullptr;
    }
    if (!pattern)
    {
        // A load can succeed and still bring something other than a scene object; the text then
        // names its class. Without an asset, the error name has to do.
        const Object *asset = aReference->Asset();
        const std::string kind = asset ? " is no template, but an " + std::string(asset->Type().Label()) : "";
        Log::Fatal(std::string(aLoad) + " failed " + NameOf(aReference->Errno()) + "\r\n" + aPath + kind +
                   Console::ScriptPlace());
        AssetReference::Pool->Restore(aReference);
        return nullptr;
    }
    const PrefabTransInfo place = PrefabTransInfo::Create(*pattern);
    SceneObject *copy = SceneObject::Copy(*pattern);
    // Booked before the callback runs, so that the callback may already pass the copy to
    // DestroyObj or DestroyObj_Pool, which look it up here.
    instanceAssetRef[copy] = aReference;
    PoolManager::instance(); // once it exists, it looks for copies that others have ended
    if (aParent) copy->Transform().SetParent(aParent);
    // Must follow SetParent, which keeps the place in the world and so changes the local values;
    // this puts the template's own back.
    place.Apply(copy->Transform());
    aCallback(copy);
    return copy;
}

SceneObject *AssetManager::TakePooled(const std::string &aPath, Transform *aParent, const Callback &aCallback)
{
    SceneObject *copy = nullptr;
    // Nothing is booked for a pooled copy: its entry from MakeCopy stayed in instanceAssetRef
    // while it was idle.
    if (!PoolManager::instance()->TryGetObjFromPool(AssetMgr::FormatPath(aPath), copy)) return nullptr;
    if (aParent) copy->Transform().SetParent(aParent);
    aCallback(copy);
    return copy;
}

SceneObject *AssetManager::SyncLoadObj_Pool(const std::string &aPath, Transform *aParent, const Callback &aCallback)
{
    SceneObject *copy = TakePooled(aPath, aParent, aCallback);
    return copy ? copy : SyncLoadObj(aPath, aParent, aCallback);
}

void AssetManager::AsyncLoadObj_Pool(const std::string &aPath, Transform *aParent, const Callback &aCallback)
{
    // With a pooled copy the callback runs within this call; otherwise it waits for the load.
    if (!TakePooled(aPath, aParent, aCallback)) AsyncLoadObj(aPath, aParent, aCallback);
}

void AssetManager::GiveBackLost()
{
    // The key of a copy that has ended tests as none, but its entry stays until this sweep.
    // PoolManager runs it every 300 frames.
    std::erase_if(instanceAssetRef,
                  [](const auto &aEntry)
                  {
                      if (!aEntry.first) AssetReference::Pool->Restore(aEntry.second);
                      return !aEntry.first;
                  });
}

void AssetManager::DestroyObj(SceneObject *aObj)
{
    if (!aObj) return;
    // Taking the entry out here keeps GiveBackLost from restoring the same reference again once
    // the object is gone.
    if (const auto entry = instanceAssetRef.extract(aObj)) AssetReference::Pool->Restore(entry.mapped());
    else
        Log::Warn("Terrible ERROR!!!\r\n确认物体是否使用AssetManager方法创建" + aObj->ToText() +
                  Console::ScriptPlace());
    PoolManager::Forget(aObj);
    Destroy(aObj);
}

void AssetManager::DestroyObj_Pool(SceneObject *aObj)
{
    if (!aObj) return;
    const auto entry = instanceAssetRef.find(aObj);
    // The pool's key comes from the reference, not from the caller. An object without a booking or
    // without a key can't be pooled, so it is logged and destroyed below.
    if (entry != instanceAssetRef.end() && !entry->second->LoadAssetKey().empty())
        return PoolManager::instance()->PutBackPool(entry->second->LoadAssetKey(), aObj);
    Log::Fatal("DestroyObj_Pool ERROR!!!\r\ninstanceAssetRef doesn't ContainsKey " + aObj->ToText() +
               Console::ScriptPlace());
    DestroyObj(aObj);
}

void AssetManager::DestroyPool(const std::string &aPath)
{
    PoolManager::instance()->DestroyPool(AssetMgr::FormatPath(aPath));
}

void AssetManager::DestroyInstance()
{
    // The pool goes first, as its copies end through DestroyObj, which needs the bookings that the
    // loop below removes.
    PoolManager::DestroyInstance();
    if (!current) return;
    // Emptied before the walk, so that nothing that runs while copies end can change the map being
    // walked. These references are disposed, not handed back to the reference pool.
    for (const auto &[copy, reference] : std::exchange(current->instanceAssetRef, {}))
    {
        reference->Dispose();
        Destroy(copy);
    }
    current.reset();
}
}
