/*
 * Describes the two number types for particles by name, with their constructors and members, and
 * works out how large such a number can get. The descriptions are static objects, made when the
 * program's static variables are set up.
 */
#include "engine/particles/ParticleRange.h"

#include "engine/core/Describe.h"

#include <algorithm>
#include <cmath>

namespace Engine
{
static const auto range =
    Describe<ParticleRange>("Engine.ParticleRange")
        .Constructor<>()
        .Constructor<float, float>()
        .Constructor<float>()
        .Constructor<AnimationCurve>()
        .Members<&ParticleRange::From, &ParticleRange::To, &ParticleRange::Curve, &ParticleRange::Factor>();
static const auto vector = Describe<ParticleVector>("Engine.ParticleVector")
                               .Constructor<>()
                               .Constructor<ParticleRange, ParticleRange, ParticleRange>()
                               .Members<&ParticleVector::X, &ParticleVector::Y, &ParticleVector::Z>();

float ParticleRange::Most() const
{
    // Chance leads from one end to the other, so the larger end is the limit: -3 to 2 with a
    // factor of 2 gives 6.
    const float most = std::max(std::abs(From), std::abs(To)) * std::abs(Factor);
    const auto &keys = Curve.Keys();
    if (keys.empty()) return most;
    float height = 0, slope = 0;
    for (const AnimationCurve::Key &key : keys)
    {
        height = std::max(height, std::abs(key.Value));
        // A slope that isn't finite is passed over, as it would make the whole result infinite.
        for (const float steep : {key.In, key.Out})
            if (std::isfinite(steep)) slope = std::max(slope, std::abs(steep));
    }
    // A curve rises beyond its keys by no more than that.
    return most * (height + slope * (keys.back().Time - keys.front().Time) * (4.0f / 27));
}
}
