#pragma once

#include "client/ui/backdrops/MainCityDrag.h"
#include "engine/ui/Graphic.h"

/// Covers the screen but for one widget, the only one that can be pressed then. Without a target it covers all; one
/// that has ended frees all, so that nobody is locked in.
class HollowOutMask : public Engine::Graphic, public Engine::IPointerFilter
{
public:
    HollowOutMask() { SetColor({0, 0, 0, 0.7f}); }

    Engine::RectTransform *Target() const { return mTarget.Get(); }
    /// On any canvas. The hole follows it.
    void SetTarget(Engine::RectTransform *aTarget);
    /// While it is dragged, pointers go through; by itself, the mask finds that of the scene.
    Engine::Ref<MainCityDrag> mainCity;

    bool LetsThrough(const Engine::Vector2 &aScreenPoint, const Engine::Camera *aCamera) const override;
    void OnEnable() override;
    void OnDisable() override;
    void OnResized() override;

protected:
    void Fill(Engine::UIMesh &aMesh) override;

private:
    void Watch();
    /// Every frame, while there is a target.
    void Follow();
    /// In the mask's space; empty without a target.
    Engine::Rect FindHole() const;

    Engine::Ref<Engine::RectTransform> mTarget;
    Engine::Rect mHole{};
};
