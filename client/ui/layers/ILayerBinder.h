#pragma once

#include <memory>

namespace Quillmark::Framework::UI
{
class UILayerBinder;

/// Ties widgets of a screen to its binder module, and hears what happens to the screen.
class ILayerBinder
{
public:
    virtual ~ILayerBinder() = default;
    /// Set before all else.
    std::shared_ptr<UILayerBinder> LayerBinder;

    virtual void OnBinderAwake() = 0;
    virtual void OnBinderEnter() {}
    virtual void OnBinderHide() {}
    virtual void OnBinderDestroy() {}
    /// The screen goes into a pool, and comes back from it.
    virtual void OnBinderRecyle() {}
    virtual void OnBinderReuse() {}
};
}
