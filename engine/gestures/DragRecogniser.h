#pragma once

#include "engine/gestures/MoveRecogniser.h"

namespace Engine
{
/// One finger that moves, or several that move together.
class DragRecogniser : public MoveRecogniser
{
public:
    int32_t FingerCount = 1;

private:
    size_t Wanted() const override { return size_t(std::max(FingerCount, 1)); }
    float WayOf(const Vector3 &aChange) const override { return glm::length(Vector2(aChange)); }
};
}
