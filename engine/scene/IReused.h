#pragma once

namespace Engine
{
/// For components that hold what somebody has hung onto them or begun with them: a function to call, a speed, a fade.
class IReused
{
public:
    /// Their object serves somebody else from now on, out of a pool or as a row that shows another entry: nothing of
    /// that is for him.
    virtual void OnReused() = 0;

protected:
    ~IReused() = default;
};
}
