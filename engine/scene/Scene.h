#pragma once

#include "engine/core/Time.h"
#include "engine/scene/SceneObject.h"

namespace Engine
{
/// A set of scene objects that are loaded and left together.
class Scene : public Object
{
public:
    /// The one that new objects go to. There always is one.
    static Scene &Active();
    /// Where objects live that survive all others.
    static Scene &Persistent();
    static const std::vector<Scene *> &Loaded();

    /// Leaves all loaded scenes but the persistent one, and fills a new one by the given function: typically with
    /// copies of a scene's template. The objects are created together, after the function.
    static Scene &Load(std::string aName, const Delegate<void()> &aFill);
    /// Told before that, so that what is to stay can persist.
    static inline Delegate<void()> OnLeave;
    /// Ends all scenes, the persistent one last. What is made meanwhile never runs.
    static void EndAll();

    const std::string &Name() const override { return mName; }
    void SetName(std::string aName) override { mName = std::move(aName); }

    /// The objects at the top, in order.
    const std::vector<Transform *> &Roots() const { return mRoots; }
    /// Seconds of game time since it was loaded.
    double Age() const { return Time::Now() - mLoadedAt; }

    explicit Scene(std::string aName);

protected:
    void OnEnd() override;

private:
    friend class SceneObject;
    friend class Transform;

    /// Lets its objects run.
    void Open();

    std::string mName;
    std::vector<Transform *> mRoots;
    double mLoadedAt = Time::Now();
    bool mOpen = false;
};

/// All components of that class on active objects of the loaded scenes, depth first.
std::vector<Component *> FindAll(const Class &aType);
template <class T>
T *FindFirst()
{
    auto found = FindAll(ClassOf<T>());
    return found.empty() ? nullptr : static_cast<T *>(found.front());
}
}
