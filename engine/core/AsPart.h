#pragma once

#include <algorithm>

namespace Engine
{
/// A part of a whole: within 0 and 1. What is no number, such as a part of nothing, counts as 0.
inline float AsPart(float aValue) { return std::min(std::max(0.0f, aValue), 1.0f); }
}
