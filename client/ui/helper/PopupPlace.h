#pragma once

#include "engine/scene/SceneObject.h"

namespace Quillmark::UI
{
/// Puts tips and menus beside what the player has touched, and keeps them on the screen.
class PopupPlace
{
public:
    /// On which side of the point the thing lies: its opposite corner is there.
    enum class EPivotType : int32_t
    {
        BOTTOM_LEFT,
        BOTTOM_RIGHT,
        TOP_LEFT,
        TOP_RIGHT,
        CENTER,
    };

    /// The point is in pixels of the screen. The thing is to be anchored at the middle of something that covers its
    /// canvas. With `aIsAdapting` it lies on the side that the type names, or where there is room if that is none of
    /// the first four; otherwise its own pivot is at the point.
    static void AttachToTargetPosition(const Engine::Vector2 &aPoint, const Engine::SceneObject &aObject,
                                       bool aIsAdapting, int32_t aType);
    /// For a thing of twice that half size, where the screen is that rect; all in units of the canvas.
    static Engine::Vector2 GetAnchoredPosition(const Engine::Vector2 &aPoint, const Engine::Vector2 &aHalfSize,
                                               const Engine::Rect &aScreen, int32_t aType, EPivotType &aPivot);
};
}
