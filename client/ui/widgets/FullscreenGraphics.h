#pragma once

#include "engine/core/Maths.h"
#include "engine/scene/Component.h"

/// On a picture that covers the screen behind a page.
class FullscreenGraphics : public Engine::Component
{
public:
    /// As wide as the canvas and in the picture's shape. Otherwise, it is stretched over its parent.
    bool fixedAnchor = false;

    /// Puts it there, moved left and down by the offset. What is stretched is smaller than its parent by the delta.
    void Fix(const Engine::Vector2 &aOffset, const Engine::Vector2 &aDelta, float aCanvasWidth);
};
