#pragma once

namespace Engine
{
class Object;
class SceneObject;

/// For components that run something for whoever uses their object: a fade, a fall, or a call at an animation's end.
class IReused
{
public:
    /// Their object serves somebody else from now on: all that ends, and nobody is told.
    virtual void OnReused() = 0;

protected:
    ~IReused() = default;
};

/// Tells all on the object and below it.
void EndUse(const SceneObject &aObject);

/// Removes what was added to the object's events while running, and what scripts have put into its delegates. The
/// template's listeners stay, and those by which the host does its work.
void RemoveListeners(Object &aObject);
}
