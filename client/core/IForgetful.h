#pragma once

namespace Quillmark
{
/// For components to which scripts add functions not by events of their own alone.
class IForgetful
{
public:
    /// Whoever fills its row again adds them again: they go, but for the template's listeners.
    virtual void ForgetListeners() = 0;

protected:
    ~IForgetful() = default;
};
}
