// Makes scene objects; assets by themselves come from `client/assets/AssetMgr.h`.
#pragma once

#include "client/assets/manager/AssetReference.h"
#include "client/lua/Callbacks.h"
#include "engine/scene/SceneObject.h"

namespace ResourceManager
{
/// Makes scene objects of templates, and keeps each template loaded as long as it has copies. Paths may leave out
/// "Assets/GameResources/".
class AssetManager
{
public:
    /// Made at its first use, and again after `DestroyInstance`.
    static const std::shared_ptr<AssetManager> &instance();

    using Callback = Quillmark::Framework::LuaIntegration::ActionGameObject;
    /// The copy, placed under the parent as the template says; at the top of the scene without one. None, which is
    /// logged, if there is no such template; then the callback isn't called.
    Engine::SceneObject *SyncLoadObj(const std::string &aPath, Engine::Transform *aParent, const Callback &aCallback);
    void AsyncLoadObj(const std::string &aPath, Engine::Transform *aParent, const Callback &aCallback);
    /// For the client's own code: the copy, at the top of the scene; none if that fails, which the log tells once. It
    /// always calls back, and never within this call.
    void AsyncLoadObjOrNone(const std::string &aPath, const Callback &aCallback);
    /// Prefer a pooled copy. That stays where it is in the world.
    Engine::SceneObject *SyncLoadObj_Pool(const std::string &aPath, Engine::Transform *aParent,
                                          const Callback &aCallback);
    void AsyncLoadObj_Pool(const std::string &aPath, Engine::Transform *aParent, const Callback &aCallback);

    /// What wasn't made here is destroyed too, which is logged.
    void DestroyObj(Engine::SceneObject *aObj);
    /// Keeps it for the next one who wants a copy.
    void DestroyObj_Pool(Engine::SceneObject *aObj);
    void DestroyPool(const std::string &aPath);
    /// Ends all copies, pooled or not.
    static void DestroyInstance();

    /// These have nothing to do.
    void Init() {}
    void ShowAssetMgrState() {}

    /// What each living copy keeps loaded.
    std::unordered_map<Engine::Ref<Engine::SceneObject>, Quillmark::AssetManager::AssetReferencePtr> instanceAssetRef;
    /// Whether pooled copies end after a while.
    bool autoClearPool = true;

private:
    friend class PoolManager;

    Engine::SceneObject *TakePooled(const std::string &aPath, Engine::Transform *aParent, const Callback &aCallback);
    Engine::SceneObject *MakeCopy(const Quillmark::AssetManager::AssetReferencePtr &aReference, const char *aLoad,
                                  const std::string &aPath, Engine::Transform *aParent, const Callback &aCallback);
    /// What copies held that ended without `DestroyObj`, such as those of a scene that was left.
    void GiveBackLost();
};
}
