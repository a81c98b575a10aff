#pragma once

#include "engine/gestures/Recogniser.h"

namespace Engine
{
/// What drags and pinches have in common: a number of fingers that go some way together. The gesture begins where the
/// threshold ends, so that what follows it doesn't jump, and ends as soon as other fingers make it up.
class MoveRecogniser : public Recogniser
{
protected:
    virtual size_t Wanted() const = 0;
    /// How much that is of what it looks for, in pixels: the fingers' middle has moved by x and y, and they are further
    /// apart by z.
    virtual float WayOf(const Vector3 &aChange) const = 0;

private:
    void Look(std::span<const Finger> aFingers, PointerChange::EKind aWhat) override;

    Vector3 mPose{}; // the middle, and how far the first two are apart
};
}
