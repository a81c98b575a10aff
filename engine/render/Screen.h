#pragma once

#include "engine/core/Maths.h"

#include <string>

namespace Engine
{
/// What the player sees the game on, in pixels. The origin is at the lower left.
class Screen
{
public:
    static int32_t Width() { return int32_t(Size().x); }
    static int32_t Height() { return int32_t(Size().y); }
    /// 1280 x 720 where nothing is drawn.
    static Vector2 Size();
    /// Somebody may look at it: it is a window.
    static bool IsWindow();
    /// What draws, as its maker calls it; empty where nothing is drawn.
    static std::string CardName();
    /// There is no card: the processor draws.
    static bool IsDrawnByProcessor() { return CardName().starts_with("llvmpipe"); }
};
}
