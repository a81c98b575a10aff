#pragma once

namespace Quillmark
{
/// For components to which scripts add functions by methods. Those in their events and described delegates go anyway.
class IForgetful
{
public:
    /// Whoever fills its row again adds them again: they go, but for the template's listeners.
    virtual void ForgetListeners() = 0;

protected:
    ~IForgetful() = default;
};
}
