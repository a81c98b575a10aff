#pragma once

#include "engine/scene/SceneObject.h"

namespace Quillmark::Framework
{
/// The one component of that class in the loaded scenes, or none. Of several, the first; that there are more is told
/// once.
Engine::Component *FindOnly(const Engine::Class &aType);
/// Adds the component to a new object, named after the class, that stays through all scenes. None while the app quits.
Engine::Component *MakeOnly(const Engine::Class &aType);

/// Base of managers that are components: there should be one of each.
template <class T>
class SingletonMono : public Engine::Component
{
public:
    /// Looked for in the scenes, and made if there is none. Main thread only; none while the app quits.
    static T *Instance()
    {
        if (!Existing()) sInstance = static_cast<T *>(MakeOnly(Engine::ClassOf<T>()));
        return sInstance.Get();
    }

    /// As `Instance`, but makes none.
    static T *Existing()
    {
        if (!sInstance) sInstance = static_cast<T *>(FindOnly(Engine::ClassOf<T>()));
        return sInstance.Get();
    }

private:
    static inline Engine::Ref<T> sInstance;
};
}
