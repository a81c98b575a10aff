#pragma once

#include "engine/core/Maths.h"
#include "engine/scene/Component.h"

namespace Engine
{
/// How large the units of the canvas on its object are on the screen.
class CanvasScaler : public Component
{
public:
    enum class EMode : int32_t
    {
        PIXELS, // a unit is a pixel, times `Factor`
        SCREEN, // the screen is as large as `Reference`, in units, whatever its pixels
    };
    /// Where the screen has another shape than the reference.
    enum class EMatch : int32_t
    {
        EXPAND, // it is larger one way, so that all of the reference fits
        SHRINK, // it is smaller one way, and never larger
        WEIGHT, // between: 0 keeps the width, 1 the height
    };

    EMode Mode = EMode::SCREEN;
    float Factor = 1;
    Vector2 Reference{1280, 720};
    /// Whether `Reference` lies or stands as the screen does: its sides change places where they have to.
    bool Turns = false;
    EMatch Match = EMatch::EXPAND;
    float Weight = 0;

    /// As it counts on a screen of that size.
    Vector2 ReferenceFor(const Vector2 &aScreen) const;
    /// Pixels of a unit on a screen of that size.
    float ScaleFor(const Vector2 &aScreen) const;
};
}
