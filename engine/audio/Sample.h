#pragma once

#include <cstdint>

namespace Engine
{
/// Whether a sound can have so many samples a second. With fewer, a small file would be unfolded to hours.
constexpr bool IsRate(int32_t aRate) { return aRate >= 4'000 && aRate <= 384'000; }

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

/// Between the second and the third of four samples, on a smooth curve through them.
inline Sample Between(const Sample *aSamples, float aPart)
{
    const Sample a = aSamples[0], b = aSamples[1], c = aSamples[2], d = aSamples[3];
    const Sample slope = (c + a * -1) * 0.5f, next = (d + b * -1) * 0.5f, rise = b + c * -1;
    const Sample cubic = rise * 2 + slope + next, square = rise * -3 + slope * -2 + next * -1;
    return ((cubic * aPart + square) * aPart + slope) * aPart + b;
}
}
