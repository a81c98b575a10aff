/*
 * Builds, finds, wakes and ends trees of scene objects. A new object or copy is first made outside
 * any scene; then Enter gives it a scene and a parent and calls Update, which compares what the
 * switches say with mAwake and runs the hooks of the components whose state changed. SetActive,
 * Persist, the opening of a scene and the end of an object go through Update too. It sets mAwake
 * only where the object and all above it are switched on and the scene is open. The transform is
 * the first entry of mComponents, and MakeRect relies on that.
 */
#include "engine/scene/SceneObject.h"

#include "engine/core/Call.h"
#include "engine/core/Describe.h"
#include "engine/scene/Copier.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/Scene.h"

#include <algorithm>

namespace Engine
{
// These functions are overloaded, so the casts pick the one that takes the class as an argument; a
// bare address would be ambiguous in the description.
static constexpr auto ADD = static_cast<Component *(SceneObject::*)(const Class &)>(&SceneObject::Add);
static constexpr auto GET = static_cast<Component *(SceneObject::*)(const Class &) const>(&SceneObject::Get);
static constexpr auto GET_ABOVE =
    static_cast<Component *(SceneObject::*)(const Class &, bool) const>(&SceneObject::GetAbove);
static constexpr auto GET_BELOW =
    static_cast<Component *(SceneObject::*)(const Class &, bool) const>(&SceneObject::GetBelow);
static constexpr auto GET_ALL_BELOW =
    static_cast<std::vector<Component *> (SceneObject::*)(const Class &, bool) const>(&SceneObject::GetAllBelow);

static std::vector<Component *> ComponentsOf(const SceneObject &aObject) { return aObject.Components(); }

static const auto description = Describe<SceneObject, Object>("Engine.SceneObject")
                                    .MadeBy<&SceneObject::Make>()
                                    .Members<&SceneObject::MakeTemplate, &SceneObject::Copy, &SceneObject::Find>()
                                    .Derived<&SceneObject::Transform>()
                                    .Property<&SceneObject::Active, &SceneObject::SetActive>()
                                    .Derived<&SceneObject::IsActiveInScene>()
                                    .Property<&SceneObject::Layer, &SceneObject::SetLayer>()
                                    .Members<&SceneObject::NameLayer, &SceneObject::LayerOf>()
                                    .Derived<&SceneObject::IsTemplate>()
                                    .Derived<&SceneObject::Scene>()
                                    .Derived<&ComponentsOf>("Components")
                                    .Members<ADD, GET, GET_ABOVE, GET_BELOW, GET_ALL_BELOW, &SceneObject::Send,
                                             &SceneObject::MakeRect, &SceneObject::Persist>()
                                    .Defaults<&SceneObject::Make>({"Object", nullptr})
                                    .Defaults<&SceneObject::Copy>({nullptr})
                                    .Defaults<GET_ABOVE>({false})
                                    .Defaults<GET_BELOW>({false})
                                    .Defaults<GET_ALL_BELOW>({false})
                                    .Defaults<&SceneObject::Send>({nullptr});

namespace
{
/// Calls the function for each component on the object and below it, until it says that this is enough.
template <class F>
bool Walk(const SceneObject &aObject, bool aInactiveToo, F &&aEnough)
{
    for (Component *component : aObject.Components())
        if (aEnough(component)) return true;
    // Only the children are checked: the object that the walk starts at counts even if it is
    // inactive.
    for (const Transform *child : aObject.Transform().Children())
        if ((aInactiveToo || child->Owner().Active()) && Walk(child->Owner(), aInactiveToo, aEnough)) return true;
    return false;
}

/// The first active object among them, or below if aDeep, that the path leads to.
SceneObject *FindIn(const std::vector<Transform *> &aTransforms, std::string_view aPath, bool aDeep)
{
    // For "Arm/Hand" end is 3: "Arm" is matched here and "Hand" among its children. Without a
    // slash find gives npos, and the whole path is the name.
    const size_t end = std::min(aPath.find('/'), aPath.size());
    for (const Transform *transform : aTransforms)
    {
        SceneObject &object = transform->Owner();
        if (!object.IsActiveInScene()) continue;
        if (object.Name() == aPath.substr(0, end))
        {
            if (end == aPath.size()) return &object;
            if (SceneObject *found = FindIn(transform->Children(), aPath.substr(end + 1), false)) return found;
        }
        if (aDeep)
            if (SceneObject *found = FindIn(transform->Children(), aPath, true)) return found;
    }
    return nullptr;
}
}

SceneObject::SceneObject() : SceneObject(*New<Engine::Transform>()) {}

SceneObject::SceneObject(Engine::Transform &aTransform) : mTransform(&aTransform) { Attach(aTransform); }

SceneObject *SceneObject::Make(std::string aName, Engine::Transform *aParent)
{
    if (aParent) aParent->Owner().CheckLives();
    SceneObject *object = MakeTemplate(std::move(aName));
    object->Enter(aParent);
    return object;
}

SceneObject *SceneObject::MakeTemplate(std::string aName)
{
    auto *object = New<SceneObject>();
    object->mName = std::move(aName);
    return object;
}

SceneObject *SceneObject::Copy(const SceneObject &aOriginal, Engine::Transform *aParent)
{
    if (aParent) aParent->Owner().CheckLives();
    SceneObject *copy = Copier().Copy(aOriginal);
    copy->Enter(aParent);
    return copy;
}

SceneObject *SceneObject::Find(std::string_view aPath)
{
    const bool isPath = aPath.find('/') != aPath.npos;
    for (const Engine::Scene *scene : Scene::Loaded())
        if (SceneObject *found = FindIn(scene->Roots(), aPath, !isPath)) return found;
    return nullptr;
}

// Swaps the transform in place: the list, the pointers of all components and the references are
// turned to the new one, which then takes over parent and children, and only after that is the old
// one destroyed.
RectTransform &SceneObject::MakeRect()
{
    if (RectTransform *rect = mTransform->AsRect()) return *rect;
    CheckLives();
    Engine::Transform &old = *mTransform;
    auto *rect = New<RectTransform>();
    rect->mOwner = this;
    // StopAllOf skips components without this flag, so routines that pass to the new transform
    // could no longer be stopped through it.
    rect->mHasRoutines = old.mHasRoutines;
    mTransform = rect;
    mComponents.front() = rect;
    for (Component *component : mComponents) component->mTransform = rect;
    Objects::Replace(old, *rect);
    rect->Succeed(old);
    DestroyNow(&old);
    rect->Create();
    rect->Settle();
    return *rect;
}

void SceneObject::SetActive(bool aActive)
{
    // False when the switch already stood that way: the parent hears only of real changes, not of
    // a second SetActive(true).
    const bool isNew = std::exchange(mActive, aActive) != aActive;
    Update({&mTransform, 1});
    const Engine::Transform *parent = mTransform->Parent();
    if (isNew && parent) parent->Owner().Tell<&Component::OnChildChanged>();
}

static void CheckLayer(const std::string &aName, int32_t aLayer)
{
    if (aLayer < 0 || aLayer > 31)
        throw std::out_of_range("\"" + aName + "\" can't go to layer " + std::to_string(aLayer) +
                                ": there are 0 to 31");
}

void SceneObject::SetLayer(int32_t aLayer)
{
    CheckLayer(mName, aLayer);
    mTransform->mLayer = uint8_t(aLayer);
}

/// Rooms may name theirs before this file's own statics are there.
static std::array<std::string, 32> &LayerNames()
{
    static std::array<std::string, 32> names;
    return names;
}

void SceneObject::NameLayer(int32_t aLayer, const std::string &aName)
{
    CheckLayer(aName, aLayer);
    LayerNames()[size_t(aLayer)] = aName;
}

int32_t SceneObject::LayerOf(const std::string &aName)
{
    const auto &names = LayerNames();
    // Layers without a name hold empty strings, so an empty name would find one of them. Of two
    // layers with the same name the lower one is found.
    const auto found = aName.empty() ? names.end() : std::ranges::find(names, aName);
    return found == names.end() ? -1 : int32_t(found - names.begin());
}

void SceneObject::Persist()
{
    if (IsTemplate() || IsEnding()) return;
    mTransform->SetParent(nullptr);
    mTransform->Detach();
    EnterScene(&Scene::Persistent());
    mTransform->Attach(nullptr);
    // An object made in the function given to Scene::Load sleeps until that scene opens; moved to
    // the persistent scene, which is open, it wakes here if it is switched on.
    Update({&mTransform, 1});
}

Component *SceneObject::Add(const Class &aType)
{
    if (aType.Is(ClassOf<RectTransform>())) return &MakeRect();
    if (!aType.IsDescribed())
        throw std::invalid_argument(std::string(aType.SourceName) + " has no description: it can't be added to \"" +
                                    mName + "\"");
    if (!aType.Is(ClassOf<Component>()) || aType.Is(ClassOf<Engine::Transform>()) || !aType.Create)
        throw std::invalid_argument(std::string(aType.Name) + " can't be added to \"" + mName + "\"");
    CheckLives();

    auto *component = static_cast<Component *>(aType.Create());
    Attach(*component);
    // On a sleeping object the component is created later, when Update wakes the object.
    if (mAwake)
    {
        component->Create();
        component->Settle();
    }
    return component;
}

Component *SceneObject::Get(const Class &aType) const
{
    for (Component *component : mComponents)
        if (component->Is(aType)) return component;
    return nullptr;
}

Component *SceneObject::GetAbove(const Class &aType, bool aActiveOnly) const
{
    // With aActiveOnly a sleeping object is passed over and the search goes on above it, where a
    // parent may be awake.
    for (const Engine::Transform *above = mTransform; above; above = above->Parent())
        if (above->Owner().mAwake || !aActiveOnly)
            if (Component *component = above->Owner().Get(aType)) return component;
    return nullptr;
}

Component *SceneObject::GetBelow(const Class &aType, bool aInactiveToo) const
{
    Component *found = nullptr;
    Walk(*this, aInactiveToo, [&](Component *aComponent) { return aComponent->Is(aType) && (found = aComponent); });
    return found;
}

std::vector<Component *> SceneObject::GetAllBelow(const Class &aType, bool aInactiveToo) const
{
    std::vector<Component *> found;
    Walk(*this, aInactiveToo,
         [&](Component *aComponent)
         {
             if (aComponent->Is(aType)) found.push_back(aComponent);
             return false;
         });
    return found;
}

bool SceneObject::Send(std::string_view aMethod, const Value &aArgument) const
{
    bool sent = false;
    const std::vector<Component *> components = mComponents;
    for (Component *component : components)
    {
        // Asked right before its call, so that a component switched off by an earlier one is left
        // out.
        if (!component->IsActive() || !component->Type().Find(aMethod)) continue;
        Guard([&] { return component->CallName(aMethod); }, [&]
              { CallByName(*component, aMethod, aArgument.IsNone() ? std::vector<Value>() : std::vector{aArgument}); });
        sent = true;
    }
    return sent;
}

void SceneObject::CheckLives() const
{
    if (IsEnding()) throw std::logic_error(ToText() + " has ended: nothing can be added to it");
}

// Scene and parent come first, then the sizes, then Update, so that the hooks find the object in
// its place with its rect worked out. Under a template mScene is null and the parent sleeps, so
// the new object becomes part of the template and does not run.
void SceneObject::Enter(Engine::Transform *aParent)
{
    EnterScene(aParent ? aParent->Owner().mScene : &Scene::Active());
    mTransform->Attach(aParent);
    std::vector<SceneObject *> resized; // nobody on the new object lives yet, so nobody is told
    mTransform->FollowParent(resized);
    Update({&mTransform, 1});
    if (aParent) aParent->Owner().Tell<&Component::OnChildrenChanged>();
}

void SceneObject::EnterScene(Engine::Scene *aScene)
{
    mScene = aScene;
    for (const Engine::Transform *child : mTransform->Children()) child->Owner().EnterScene(aScene);
}

void SceneObject::Attach(Component &aComponent)
{
    aComponent.mOwner = this;
    aComponent.mTransform = mTransform;
    mComponents.push_back(&aComponent);
}

// Goes from the whole to the parts: the tree falls asleep, the components say goodbye while the
// children are still there, then the children end, and then the components, the last first and
// thus the transform at the very end.
void SceneObject::OnEnd()
{
    Update({&mTransform, 1});
    const std::vector<Component *> components = mComponents;
    for (Component *component : components) component->SayGoodbye();
    EndAll(mTransform->Children());
    while (!mComponents.empty())
    {
        Component *component = mComponents.back();
        // Taken off the list before it ends, so that nothing called meanwhile finds it there.
        mComponents.pop_back();
        Objects::End(*component);
    }
    const Engine::Transform *parent = mTransform->Parent();
    mTransform->Detach();
    mScene = nullptr;
    if (parent) parent->Owner().Tell<&Component::OnChildrenChanged>();
}

// Works in passes: first all flags are set and the changed components gathered, then the trees are
// told, then the components are created and settled. No hook thus sees half of the flags updated,
// and none can change the lists of children while they are walked.
void SceneObject::Update(Trees aRoots)
{
    std::vector<Component *> changed;
    auto collect = [&](auto &&aCollect, const Engine::Transform &aTransform, bool aAwakeAbove) -> void
    {
        SceneObject &object = aTransform.Owner();
        const bool awake = aAwakeAbove && object.mActive && !object.IsEnding();
        // A child that is switched off was asleep before and stays so, and its whole branch is
        // skipped. This rests on mAwake being false everywhere below a sleeping object.
        if (awake == object.mAwake) return; // nothing below it changes then
        object.mAwake = awake;
        changed.insert(changed.end(), object.mComponents.begin(), object.mComponents.end());
        for (const Engine::Transform *child : aTransform.Children()) aCollect(aCollect, *child, awake);
    };
    for (const Engine::Transform *root : aRoots)
    {
        const SceneObject &object = root->Owner();
        // Without a parent the scene decides: an object in no scene or in a closed one stays
        // asleep.
        collect(collect, *root,
                root->Parent() ? root->Parent()->Owner().mAwake : object.mScene && object.mScene->mOpen);
    }

    if (changed.empty()) return;
    for (Engine::Transform *root : aRoots) root->TreeChanged();
    // The flag is read anew, as an earlier hook may have switched the object off again.
    for (Component *component : changed)
        if (component->mOwner->mAwake) component->Create();
    for (Component *component : changed)
    {
        if (!component->mOwner->mAwake) component->StopRoutines();
        component->Settle();
    }
}

void SceneObject::EndAll(const std::vector<Engine::Transform *> &aRoots)
{
    // The list shrinks as each object detaches itself in OnEnd, so the last one is looked up anew
    // each time, and objects added meanwhile are ended too.
    while (!aRoots.empty())
        if (Engine::Transform &last = *aRoots.back(); last.Owner().IsEnding())
            last.Detach(); // one of the callers is ending it already
        else DestroyNow(&last.Owner());
}
}
