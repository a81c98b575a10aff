#include "client/core/SingletonMono.h"

#include "client/core/Log.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scene.h"

using namespace Engine;

namespace Quillmark::Framework
{
Component *FindOnly(const Class &aType)
{
    const std::vector<Component *> found = FindAll(aType);
    if (found.size() > 1)
        Log::Fatal("[Singleton] Something went really wrong  - there should never be more than 1 singleton! "
                   "Reopening the scene might fix it.");
    return found.empty() ? nullptr : found.front();
}

Component *MakeOnly(const Class &aType)
{
    if (Application::IsQuitting()) return nullptr;
    SceneObject *object = SceneObject::Make();
    Component *component = object->Add(aType);
    object->SetName(std::string(aType.ShortName()));
    object->Persist();
    return component;
}
}
