#pragma once

namespace Engine
{
/// A moment of sound: both sides, from -1 to 1.
struct Sample
{
    float Left = 0, Right = 0;

    friend Sample operator+(const Sample &aLeft, const Sample &aRight)
    {
        return {aLeft.Left + aRight.Left, aLeft.Right + aRight.Right};
    }
    friend Sample operator*(const Sample &aSample, float aFactor)
    {
        return {aSample.Left * aFactor, aSample.Right * aFactor};
    }
    bool operator==(const Sample &) const = default;
};
}
