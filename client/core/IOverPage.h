#pragma once

namespace Quillmark
{
/// For components that keep something at a place of its own right over their page.
class IOverPage
{
public:
    /// The page lies elsewhere among the others now.
    virtual void FollowPage() = 0;

protected:
    ~IOverPage() = default;
};
}
