#pragma once

#include "client/core/IOverPage.h"
#include "client/ui/pages/UIPageBase.h"

namespace Quillmark::UI
{
/// Has all that is drawn by itself below its object, such as particles, appear just over the page that it is on.
class UISortEffectComponent : public Engine::Component, public IOverPage
{
public:
    /// For scripts.
    Engine::Ref<UIPageBase> page;
    /// How far over the page.
    int32_t orderSort = 1;
    /// That of the nearest canvas above, unless the template says another.
    std::string sortLayerName;
    /// The former, as far as it has taken that over.
    std::string mPageLayer;

    /// Of what is below its own object, or another one.
    void FreshRenderSorrOrder(const Engine::SceneObject *aSub);
    std::string GetParentCanvasSortLayerName() const;
    /// Of the page; without one, of the nearest canvas above.
    int32_t GetCanvasBaseOrder() const;

    void FollowPage() override;
    void OnStart() override;
    void OnChildrenChanged() override;

private:
    bool mIsStarted = false;
};
}
