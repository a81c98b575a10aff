#pragma once

#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"

namespace Quillmark::UI
{
/// Small work on the objects of screens. Missing ones are let pass.
class UITools
{
public:
    static void Show(Engine::Transform *aTrans);
    static void Hide(Engine::Transform *aTrans);
    /// Whether the object itself is switched on, whatever those above say.
    static bool IsShowing(const Engine::Transform &aTrans) { return aTrans.Owner().Active(); }

    /// A descendant by a path of names; none if there is no such one.
    static Engine::SceneObject *GetChild(Engine::SceneObject *aObj, const std::string &aSubnode);
    static Engine::Transform *GetChild(Engine::Transform *aTrans, const std::string &aSubnode);
    /// The same, but a missing one is made, an empty object.
    static Engine::Transform &GetMissingTransform(Engine::Transform &aTrans, const std::string &aSubnode);

    template <class T>
    static T *AddMissingComponent(Engine::SceneObject &aObj)
    {
        return aObj.GetOrAdd<T>();
    }
    template <class T>
    static void DestroyComponent(Engine::SceneObject &aObj)
    {
        Engine::Destroy(aObj.Get<T>());
    }
    template <class T>
    static void DestroyImmediateComponent(Engine::SceneObject &aObj)
    {
        Engine::DestroyNow(aObj.Get<T>());
    }

    /// "Root/Panel/Button/".
    static std::string GetPath(const Engine::Transform &aTransform);
    static void SetRectTransform(Engine::RectTransform &aCur, const Engine::RectTransform &aTemplate);

    // These do nothing.
    static Engine::SceneObject *LoadUIObject(const std::string &, Engine::Transform *, bool) { return nullptr; }
    static void DestroyUIObject(Engine::SceneObject *) {}
};
}
