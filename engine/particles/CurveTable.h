#pragma once

#include "engine/animation/AnimationCurve.h"

#include <cstring>

namespace Engine
{
/// A curve from 0 to 1 in so many small steps that reading it for thousands of particles costs little.
class CurveTable
{
public:
    /// Works out the steps anew if the curve has changed.
    void Follow(const AnimationCurve &aCurve)
    {
        const auto &keys = aCurve.Keys();
        if (!mValues.empty() && keys.size() == mKeys.size() &&
            std::memcmp(keys.data(), mKeys.data(), keys.size() * sizeof keys[0]) == 0)
            return;
        mKeys = keys;
        mValues.resize(STEPS + 2);
        for (size_t i = 0; i < mValues.size(); ++i) mValues[i] = aCurve.Evaluate(float(i) / STEPS);
    }

    /// The time is from 0 to 1.
    float At(float aTime) const
    {
        const float place = aTime * STEPS;
        const int32_t left = int32_t(place);
        const float *values = mValues.data() + left;
        return values[0] + (values[1] - values[0]) * (place - float(left));
    }

private:
    static constexpr int32_t STEPS = 64;

    std::vector<AnimationCurve::Key> mKeys;
    std::vector<float> mValues;
};
}
