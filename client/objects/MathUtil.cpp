#include "client/objects/MathUtil.h"

#include <algorithm>
#include <cmath>

using namespace Engine;

namespace Quillmark::Framework
{
float MathUtil::VectorAngle(const Vector2 &aFrom, const Vector2 &aTo)
{
    constexpr float NOTHING = 9.99999944e-11f;
    const auto square = [](const Vector2 &aWay) { return glm::dot(aWay, aWay); };
    if (square(aFrom - aTo) < NOTHING) return 0;
    if (square(aFrom + aTo) < NOTHING) return 180;
    const float lengths = std::sqrt(square(aFrom) * square(aTo));
    const float angle =
        lengths < 1e-15f ? 0 : std::acos(std::clamp(glm::dot(aFrom, aTo) / lengths, -1.0f, 1.0f)) * 57.29578f;
    return aFrom.x * aTo.y - aFrom.y * aTo.x < 0 ? angle : 360 - angle;
}
}
