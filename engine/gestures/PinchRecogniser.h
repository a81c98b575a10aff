#pragma once

#include "engine/gestures/MoveRecogniser.h"

namespace Engine
{
/// Two fingers that move apart, or towards each other. The mouse does so with its wheel, where no page is below it.
class PinchRecogniser : public MoveRecogniser
{
public:
    /// How far apart a turn of the wheel brings them: in pixels, as for the threshold.
    float WheelStep = 72;

    void Turn(float aTurns, const Vector2 &aPlace) override;

private:
    size_t Wanted() const override { return 2; }
    float WayOf(const Vector3 &aChange) const override { return std::abs(aChange.z); }
};
}
