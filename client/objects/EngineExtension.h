#pragma once

#include "engine/core/Caller.h"
#include "engine/physics/Physics.h"
#include "engine/scene/SceneObject.h"

#include <concepts>

namespace Quillmark
{
/// Look-ups around scene objects. Where something expected is missing, the console names who asked for it.
class EngineExtension
{
public:
    /// The descendant at that path, such as "Mast/Sail", or none.
    static Engine::Transform *FindChecked(Engine::Transform &tr, std::string_view path) { return tr.Find(path); }
    static Engine::Transform *FindChecked(const Engine::SceneObject &tr, std::string_view path)
    {
        return tr.Transform().Find(path);
    }
    static Engine::SceneObject *FindSceneObjectChecked(Engine::Transform &tr, std::string_view path);

    /// Its component, added if it was missing. Without such a descendant, a warning and none.
    template <class T>
    static T *FindChecked(Engine::Transform &tr, std::string_view path,
                          const Engine::Caller &aCaller = Engine::Caller::Here())
    {
        Engine::Transform *child = FindExpected(tr, path, aCaller);
        return child ? GetChecked<T>(*child) : nullptr;
    }
    template <class T>
    static T *FindChecked(const Engine::SceneObject &tr, std::string_view path,
                          const Engine::Caller &aCaller = Engine::Caller::Here())
    {
        return FindChecked<T>(tr.Transform(), path, aCaller);
    }

    /// The component of the object with that path in the loaded scenes, or none.
    template <class T>
    static T *SceneObjectFindChecked(std::string_view path)
    {
        const Engine::SceneObject *object = Engine::SceneObject::Find(path);
        return object ? object->Get<T>() : nullptr;
    }

    /// The component; if it is missing, it is added with a warning.
    template <class T>
    static T *GetChecked(const Engine::Transform &tr, const Engine::Caller &aCaller = Engine::Caller::Here())
    {
        return static_cast<T *>(GetChecked(tr, Engine::ClassOf<T>(), aCaller));
    }

    /// Adds the component; if it is there already, that one is given, with a warning if so asked.
    template <class T>
    static T *AddChecked(const Engine::Transform &tr, std::same_as<bool> auto warn, // a text isn't taken for a bool
                         const Engine::Caller &aCaller = Engine::Caller::Here())
    {
        return static_cast<T *>(AddChecked(tr, Engine::ClassOf<T>(), warn, aCaller));
    }
    /// The same on a descendant, with the warning. None without such a descendant.
    template <class T>
    static T *AddChecked(Engine::Transform &tr, std::string_view path,
                         const Engine::Caller &aCaller = Engine::Caller::Here())
    {
        const Engine::Transform *child = tr.Find(path);
        return child ? AddChecked<T>(*child, true, aCaller) : nullptr;
    }
    static Engine::Component *AddChecked(const Engine::Transform &tr, const Engine::Class &type,
                                         const Engine::Caller &aCaller = Engine::Caller::Here())
    {
        return AddChecked(tr, type, true, aCaller);
    }

    /// The component, added if it was missing, without a word.
    static Engine::Component *GetCheck(Engine::SceneObject &aObj, const Engine::Class &aType);

    template <class T>
    static T *GetComponentOrNull(const Engine::Ref<Engine::Component> &aComp)
    {
        return aComp ? aComp->Owner().template Get<T>() : nullptr;
    }

    /// Sets the layer of an object and of all below it.
    static void SetLayerRecursively(Engine::SceneObject &aObj, int32_t aNewLayer);

    /// The names from just below the root down to the object, "Mast/Sail"; without a root, from the top.
    static std::string FullPath(const Engine::Transform &aObj, const Engine::Transform *root);
    /// From the topmost object above that has a T; the object's own name if none has.
    template <class T>
    static std::string FullPath(const Engine::Transform &aObj)
    {
        const Engine::Transform *top = &aObj;
        for (const Engine::Transform *above = aObj.Parent(); above; above = above->Parent())
            if (above->Owner().template Get<T>()) top = above;
        return FullPath(aObj, top->Parent());
    }

    /// What the ray meets first, on the usual layers.
    static Engine::RayHit RacastExt(const Engine::Ray &aRay) { return Engine::Physics::Cast(aRay); }

private:
    static Engine::Transform *FindExpected(Engine::Transform &tr, std::string_view path, const Engine::Caller &aCaller);
    static Engine::Component *GetChecked(const Engine::Transform &tr, const Engine::Class &type,
                                         const Engine::Caller &aCaller);
    static Engine::Component *AddChecked(const Engine::Transform &tr, const Engine::Class &type, bool warn,
                                         const Engine::Caller &aCaller);
};
}
