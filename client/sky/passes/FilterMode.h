#pragma once

#include <cstdint>

/// How a texture looks where it is drawn in another size.
enum class FilterMode : int32_t
{
    Point, // each pixel is a square
    Bilinear,
    Trilinear, // the same here: smaller copies are mixed wherever there are some
};
