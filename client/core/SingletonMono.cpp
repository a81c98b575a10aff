#include "client/core/SingletonMono.h"

#include "client/core/Log.h"
#include "engine/scene/Frame.h"
#include "engine/scene/GameEnd.h"
#include "engine/scene/Scene.h"

using namespace Engine;

namespace Quillmark::Framework
{
/// The components that were made here. They outlast the game, and serve the next one too.
static std::vector<Ref<Component>> made;

/// Switches on what scripts have switched off.
static void SwitchOnAll()
{
    for (const Ref<Component> &one : std::vector(made)) // a copy, for what is switched on may make others
        if (one)
        {
            one->SetEnabled(true);
            one->Owner().SetActive(true);
        }
}

static const bool registered = (GameEnd::On(EGameEnd::SETTINGS, &SwitchOnAll), true);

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
    made.emplace_back(component);
    return component;
}
}
