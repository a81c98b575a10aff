#pragma once

#include "engine/scene/SceneObject.h"

namespace Engine
{
/// A set of scene objects that are loaded and left together.
class Scene : public Object
{
public:
    /// The one that new objects go to. There always is one.
    static Scene &Active();
    static const std::vector<Scene *> &Loaded();
    /// Where objects live that survive all others.
    static Scene &Persistent();

    /// Leaves all loaded scenes but the persistent one, and fills a new one by the given function: typically copies of
    /// a scene's template. The objects are created together, after the function.
    static Scene &Load(std::string aName, const std::function<void()> &aFill);

    const std::string &Name() const override { return mName; }
    void SetName(std::string aName) override { mName = std::move(aName); }

    /// The objects at the top, in order.
    const std::vector<Transform *> &Roots() const { return mRoots; }

    explicit Scene(std::string aName);

protected:
    void OnEnd() override;

private:
    friend class SceneObject;
    friend class Transform;

    std::string mName;
    std::vector<Transform *> mRoots;
};

/// All components of that class in the loaded scenes, depth first; active ones only.
std::vector<Component *> FindAll(const Class &aType);
template <class T>
T *FindFirst()
{
    auto found = FindAll(ClassOf<T>());
    return found.empty() ? nullptr : static_cast<T *>(found.front());
}
}
