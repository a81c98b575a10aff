#pragma once

namespace Quillmark
{
/// For components that tell others what happens not by events of their own alone.
class IForgetful
{
public:
    /// Its object is to serve another purpose: whoever was told so far, but for the template's listeners, isn't any
    /// more.
    virtual void ForgetListeners() = 0;

protected:
    ~IForgetful() = default;
};
}
