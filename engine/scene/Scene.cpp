/*
 * Holds the list of loaded scenes with the active and the persistent one, and loads and ends them.
 * A scene is listed from its constructor on but closed, so its objects sleep until Open wakes them
 * together. On its end it closes first, which puts its objects to sleep, then ends them, and only
 * then leaves the list.
 */
#include "engine/scene/Scene.h"

#include "engine/core/Describe.h"

#include <algorithm>

namespace Engine
{
static std::vector<Transform *> RootsOf(const Scene &aScene) { return aScene.Roots(); }

static const auto description = Describe<Scene, Object>("Engine.Scene")
                                    .Members<&Scene::Active, &Scene::Persistent, &Scene::Load, &FindAll>()
                                    .Derived<&RootsOf>("Roots")
                                    .Derived<&Scene::Age>();

namespace
{
std::vector<Scene *> loaded;
Scene *active = nullptr;
Scene *persistent = nullptr;
bool allEnd = false;

/// Hooks may load further scenes meanwhile: those are left too.
void Leave(bool aPersistentToo)
{
    auto stays = [&](const Scene *aScene) { return aScene->IsEnding() || (aScene == persistent && !aPersistentToo); };
    for (;;)
    {
        // Searched anew each time, as ending a scene changes the list. Scenes that are ending
        // already are passed over, or the loop would find them again and again.
        const auto scene = std::find_if_not(loaded.begin(), loaded.end(), stays);
        if (scene == loaded.end()) return;
        DestroyNow(*scene);
    }
}
}

Scene::Scene(std::string aName) : mName(std::move(aName)) { loaded.push_back(this); }

Scene &Scene::Active()
{
    if (!active)
    {
        active = New<Scene>("Scene");
        active->Open();
    }
    return *active;
}

Scene &Scene::Persistent()
{
    if (!persistent)
    {
        persistent = New<Scene>("Persistent");
        persistent->Open();
    }
    return *persistent;
}

const std::vector<Scene *> &Scene::Loaded() { return loaded; }

Scene &Scene::Load(std::string aName, const Delegate<void()> &aFill)
{
    OnLeave();
    Leave(false);
    Scene &scene = *New<Scene>(std::move(aName));
    // Active before the fill, so that what the function makes at the top goes to this scene.
    active = &scene;
    try
    {
        aFill();
    }
    catch (...)
    {
        scene.Open(); // what is there lives all the same
        throw;
    }
    scene.Open();
    return scene;
}

void Scene::EndAll()
{
    allEnd = true;
    Leave(false);
    Leave(true);
    allEnd = false;
}

void Scene::Open()
{
    mOpen = !allEnd;
    SceneObject::Update(mRoots);
}

void Scene::OnEnd()
{
    mOpen = false;
    SceneObject::Update(mRoots);
    SceneObject::EndAll(mRoots);
    std::erase(loaded, this);
    // With the pointers cleared, Active and Persistent make a new scene when next asked.
    if (active == this) active = nullptr;
    if (persistent == this) persistent = nullptr;
}

std::vector<Component *> FindAll(const Class &aType)
{
    std::vector<Component *> found;
    for (const Scene *scene : loaded)
        for (const Transform *root : scene->Roots())
            if (root->Owner().IsActiveInScene())
            {
                // GetAllBelow takes the object itself even when it is inactive, hence the check of
                // the root.
                const auto below = root->Owner().GetAllBelow(aType);
                found.insert(found.end(), below.begin(), below.end());
            }
    return found;
}
}
