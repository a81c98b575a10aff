/*
 * Finds a colour by blending the two keys around a time. `SetKeys` is the only way in for keys and
 * leaves them sorted, which the binary search in `Evaluate` depends on.
 */
#include "engine/animation/Gradient.h"

#include "engine/core/Describe.h"

#include <algorithm>
#include <cmath>

namespace Engine
{
static const auto key = Describe<Gradient::Key>("Engine.GradientKey")
                            .Constructor<>()
                            .Constructor<float, Color>()
                            .Members<&Gradient::Key::Time, &Gradient::Key::Color>();
static const auto description = Describe<Gradient>("Engine.Gradient")
                                    .Constructor<>()
                                    .Constructor<std::vector<Gradient::Key>>()
                                    .Members<&Gradient::Evaluate>()
                                    .Property<&Gradient::Keys, &Gradient::SetKeys>();

void Gradient::SetKeys(std::vector<Key> aKeys)
{
    // A time that is no number has no place in an order, and would break both the sorting and the
    // search.
    if (std::ranges::any_of(aKeys, [](const Key &aKey) { return std::isnan(aKey.Time); }))
        throw std::invalid_argument("a gradient's key has a time that is no number");
    // Stable, so keys of the same time keep their order and make a hard step: the first ends the
    // blend before it, the last begins the one after.
    std::ranges::stable_sort(aKeys, {}, &Key::Time);
    mKeys = std::move(aKeys);
}

Color Gradient::Evaluate(float aTime) const
{
    if (mKeys.empty()) return {};
    // Written as a negation so that a time that is no number also ends here.
    if (!(aTime > mKeys.front().Time)) return mKeys.front().Color;
    // The first key strictly later than the time, so the divisor below can't be zero. With keys at
    // 0 and 0.7, time 0.35 gives a part of 0.5.
    const auto next = std::ranges::upper_bound(mKeys, aTime, {}, &Key::Time);
    if (next == mKeys.end()) return mKeys.back().Color;
    const Key &left = next[-1];
    const float part = (aTime - left.Time) / (next->Time - left.Time);
    return left.Color * (1 - part) + next->Color * part;
}
}
