#pragma once

#include <cstdint>
#include <vector>

namespace Engine
{
/// How far all around a letter's edge is, from the letter drawn smoothly: that tells where the edge runs within a
/// pixel.
///
/// Both pictures are rows from the top down. This one has `Letters::DISTANCE_REACH` more pixels on each side; that far
/// outside it is 0, that far inside 255, and 128 on the edge.
std::vector<uint8_t> ToDistances(const uint8_t *aRows, int32_t aWidth, int32_t aHeight, int32_t aRowLength);
}
