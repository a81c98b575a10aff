#pragma once

namespace Quillmark
{
/// For components to which scripts add functions by methods. Those in their events and described delegates go anyway.
class IForgetful
{
public:
    /// The component's row is about to be filled for another entry, which adds its own functions: all go but those of
    /// the template.
    virtual void ForgetListeners() = 0;

protected:
    ~IForgetful() = default;
};
}
