#pragma once

#include "engine/scene/Transform.h"

#include <vector>

namespace Engine
{
class Scene;

/// A thing in a scene: a name, a transform and the components that make it what it is. One that was read from a
/// template or made by `MakeTemplate` belongs to no scene and never runs: it is there to be copied.
class SceneObject : public Object
{
public:
    /// Under the parent, or at the top of the active scene.
    static SceneObject *Make(std::string aName = "Object", Engine::Transform *aParent = nullptr);
    static SceneObject *MakeTemplate(std::string aName);

    /// Copies the object with all below it. References inside the original become references inside the copy;
    /// components are created before the call returns if the copy is active. Listeners that were added while running
    /// stay with the original.
    static SceneObject *Copy(const SceneObject &aOriginal, Engine::Transform *aParent = nullptr);

    /// By name, or by a path that starts at a top object: the first active one in the loaded scenes.
    static SceneObject *Find(std::string_view aPath);

    const std::string &Name() const override { return mName; }
    void SetName(std::string aName) override { mName = std::move(aName); }

    Engine::Transform &Transform() const { return *mTransform; }
    /// Makes the transform a rect transform. References to it hold.
    RectTransform &MakeRect();

    /// Its own switch; it acts only while all objects above are active too.
    bool Active() const { return mActive; }
    void SetActive(bool aActive);
    bool IsActiveInScene() const { return mAwake; }

    /// 0 to 31: chosen by cameras and rays. Throws beyond.
    int32_t Layer() const { return mTransform->Layer(); }
    void SetLayer(int32_t aLayer);
    /// Layers may have names, for those who ask by them; -1 if there is none of that name.
    static void NameLayer(int32_t aLayer, const std::string &aName);
    static int32_t LayerOf(const std::string &aName);

    bool IsTemplate() const { return mScene == nullptr; }
    /// None for a template.
    Engine::Scene *Scene() const { return mScene; }
    /// Stays when scenes are left. It goes to the top of the hierarchy.
    void Persist();

    template <class T>
    T *Add()
    {
        return static_cast<T *>(Add(ClassOf<T>()));
    }
    /// Throws if that class can't be added.
    Component *Add(const Class &aType);

    /// The first component of that class or a derived one, or none.
    template <class T>
    T *Get() const
    {
        return static_cast<T *>(Get(ClassOf<T>()));
    }
    Component *Get(const Class &aType) const;

    template <class T>
    T *GetOrAdd()
    {
        T *component = Get<T>();
        return component ? component : Add<T>();
    }

    /// The nearest on itself and upwards; of objects that are active in the scene only, if so asked.
    template <class T>
    T *GetAbove(bool aActiveOnly = false) const
    {
        return static_cast<T *>(GetAbove(ClassOf<T>(), aActiveOnly));
    }
    Component *GetAbove(const Class &aType, bool aActiveOnly = false) const;

    /// The first on itself and below, depth first. Objects below that are switched off are left out with all that is
    /// under them, unless asked for.
    template <class T>
    T *GetBelow(bool aInactiveToo = false) const
    {
        return static_cast<T *>(GetBelow(ClassOf<T>(), aInactiveToo));
    }
    Component *GetBelow(const Class &aType, bool aInactiveToo = false) const;

    /// All on itself and below, in the same order.
    template <class T>
    std::vector<T *> GetAllBelow(bool aInactiveToo = false) const
    {
        std::vector<T *> found;
        for (Component *component : GetAllBelow(ClassOf<T>(), aInactiveToo))
            found.push_back(static_cast<T *>(component));
        return found;
    }
    std::vector<Component *> GetAllBelow(const Class &aType, bool aInactiveToo = false) const;

    /// In the order in which they were added; the transform is the first.
    const std::vector<Component *> &Components() const { return mComponents; }

    /// Calls a hook, such as `&Component::OnDraw` or one of an interface, of each active component that has it. They
    /// may end meanwhile; what one throws is logged. False if none has it.
    template <auto Hook, class... Args>
    bool Tell(Args &&...aArgs) const
    {
        const std::vector<Component *> components = mComponents; // the hooks may change the list
        return Engine::Tell<Hook>(components, aArgs...);
    }
    /// Calls the described method of that name of each active component that has it, with the argument unless that is
    /// none. False if no component has it.
    bool Send(std::string_view aMethod, const Value &aArgument = {}) const;

    SceneObject();

protected:
    void OnEnd() override;

private:
    friend class Component;
    friend class Copier;
    friend class Engine::Scene;
    friend class Engine::Transform;

    explicit SceneObject(Engine::Transform &aTransform);

    /// Throws if nothing can be put on or below it any more.
    void CheckLives() const;
    /// Takes a newly made tree to its place, where it begins to live.
    void Enter(Engine::Transform *aParent);
    void EnterScene(Engine::Scene *aScene);
    void Attach(Component &aComponent);

    using Trees = std::span<Engine::Transform *const>;
    /// Brings the trees to what their switches say: all are created before the first is enabled.
    static void Update(Trees aRoots);
    /// The last first.
    static void EndAll(const std::vector<Engine::Transform *> &aRoots);

    bool mActive = true;
    bool mAwake = false;
    std::string mName;
    Engine::Transform *mTransform = nullptr;
    std::vector<Component *> mComponents;
    Engine::Scene *mScene = nullptr;
};
}
