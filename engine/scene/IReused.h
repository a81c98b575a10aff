#pragma once

namespace Engine
{
class Object;
class SceneObject;

/// For components that run something for whoever uses their object, such as a fade, a fall, or a call at an animation's
/// end, or to which scripts add functions by methods. Those in their events and described delegates go anyway.
class IReused
{
public:
    /// Their object serves somebody else from now on: all that runs ends, and nobody is told.
    virtual void OnReused() {}
    /// The same, but their object goes back to a pool. Functions that listen for good stay: scripts add them only once,
    /// when the object is first made.
    virtual void OnPooled() { OnReused(); }
    /// Their row is about to be filled, perhaps for another entry, which adds its own functions: all go but those of
    /// the template.
    virtual void ForgetListeners() {}

protected:
    ~IReused() = default;
};

/// Tells all on the object and below it.
void EndUse(const SceneObject &aObject, void (IReused::*aHow)() = &IReused::OnReused);

/// Removes what was added to the object's events while running, and what scripts have put into its delegates. The
/// template's listeners stay, and those by which the host does its work.
void RemoveListeners(Object &aObject);
}
