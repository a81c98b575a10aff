#pragma once

namespace Quillmark
{
/// For components that draw something right above their page.
class IOverPage
{
public:
    /// The page's place in the drawing order has changed.
    virtual void FollowPage() = 0;

protected:
    ~IOverPage() = default;
};
}
