#pragma once

namespace Quillmark
{
/// For components that have begun something which ends by itself later on.
class IPooled
{
public:
    /// Their object goes to a pool: that end isn't for whoever uses it next.
    virtual void OnPooled() = 0;

protected:
    ~IPooled() = default;
};
}
