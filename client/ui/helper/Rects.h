#pragma once

#include "engine/ui/ScreenPoint.h"

namespace Quillmark::UI
{
/// Sizes and places of rects. Missing ones are let pass.
class Rects
{
public:
    using RectTransform = Engine::RectTransform;
    using Vector2 = Engine::Vector2;

    /// Across for axis 0, otherwise up.
    static void SetSizeWithCurrentAnchors(RectTransform *aRect, int32_t aAxis, float aSize);
    static void SetInsetAndSizeFromParentEdge(RectTransform *aRect, Engine::EEdge aEdge, float aInset, float aSize);
    /// As large as the root of all screens.
    static void SetBackground(RectTransform *aRect);
    /// Settles the sizes and places on and below it now.
    static void LayoutForceReBuild(RectTransform *aRect);

    /// In the world: bottom left, top left, top right, bottom right.
    static std::vector<Engine::Vector3> GetWorldCorners(const RectTransform *aRect);
    /// The anchored position that puts the rect's pivot at that place in the parent's space.
    static Vector2 GetAnchoredPositionByLocalPosition(const RectTransform *aRect, const RectTransform *aParent,
                                                      const Vector2 &aPosition);
    static bool RectangleContainsScreenPoint(const RectTransform *aRect, const Vector2 &aPoint,
                                             const Engine::Camera *aCamera)
    {
        return aRect && Engine::ScreenPoint::IsIn(*aRect, aPoint, aCamera);
    }
};
}
