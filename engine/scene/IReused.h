#pragma once

#include <cstdint>

namespace Engine
{
class AnyDelegate;
class Component;
class Object;

/// How an object comes to serve somebody else.
enum class EReuse : uint8_t
{
    ROW,  // it is a row that shows another entry, for which all functions are set anew
    POOL, // it waits for its next user; who listens to it stays, as games add that once, when it is first made
};

/// For components that hold what somebody has begun with them: a speed, a fade, or a function that waits for an end.
class IReused
{
public:
    /// Their object serves somebody else from now on: nothing of that is for him, and nobody is told of its end.
    virtual void OnReused(EReuse aWay) = 0;

protected:
    ~IReused() = default;
};

/// Ends what was begun with the component, and the calls that scripts have asked it for.
void EndUse(Component &aComponent, EReuse aWay);

/// Removes what was added to the object's events while running, and what scripts have put into its delegates. The
/// template's listeners stay, and those by which the host does its work.
void RemoveListeners(Object &aObject);
/// Removes the functions of scripts from the delegate.
void RemoveFunctions(AnyDelegate &aDelegate);
}
