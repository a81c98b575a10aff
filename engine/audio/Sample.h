#pragma once

namespace Engine
{
/// A moment of sound: both sides, from -1 to 1.
struct Sample
{
    float Left, Right;

    constexpr Sample(float aBoth = 0) : Sample(aBoth, aBoth) {}
    constexpr Sample(float aLeft, float aRight) : Left(aLeft), Right(aRight) {}

    friend Sample operator+(const Sample &aLeft, const Sample &aRight)
    {
        return {aLeft.Left + aRight.Left, aLeft.Right + aRight.Right};
    }
    friend Sample operator*(const Sample &aSample, const Sample &aFactor)
    {
        return {aSample.Left * aFactor.Left, aSample.Right * aFactor.Right};
    }
    bool operator==(const Sample &) const = default;
};
}
