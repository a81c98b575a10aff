/*
 * Gives a value for any time from keys with a slope on either side. `SetKeys` keeps the keys in
 * order of time, which the search in `Evaluate` relies on. `Evaluate` first brings a time outside
 * the keys back between them, as `Before` or `After` says, then follows a cubic curve from one key
 * to the next.
 */
#include "engine/animation/AnimationCurve.h"

#include "engine/core/Describe.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

namespace Engine
{
static const auto key = Describe<AnimationCurve::Key>("Engine.AnimationKey")
                            .Constructor<>()
                            .Constructor<float, float>()
                            .Constructor<float, float, float, float>()
                            .Members<&AnimationCurve::Key::Time, &AnimationCurve::Key::Value, &AnimationCurve::Key::In,
                                     &AnimationCurve::Key::Out>();
static const auto wrap =
    Describe<AnimationCurve::EWrap>("Engine.AnimationWrap")
        .Members<AnimationCurve::EWrap::CLAMP, AnimationCurve::EWrap::LOOP, AnimationCurve::EWrap::PING_PONG>();
static const auto description =
    Describe<AnimationCurve>("Engine.AnimationCurve")
        .Constructor<>()
        .Constructor<std::vector<AnimationCurve::Key>>()
        .Members<&AnimationCurve::Constant, &AnimationCurve::Linear, &AnimationCurve::EaseInOut,
                 &AnimationCurve::Evaluate, &AnimationCurve::Before, &AnimationCurve::After>()
        .Property<&AnimationCurve::Keys, &AnimationCurve::SetKeys>();

AnimationCurve AnimationCurve::Linear(float aBegin, float aFrom, float aEnd, float aTo)
{
    // With this slope at both ends the cubic is a straight line: from 1 at time 0 to 5 at time 2
    // it is 2. Without any time between the keys it is 0, to avoid dividing by 0.
    const float slope = aEnd == aBegin ? 0 : (aTo - aFrom) / (aEnd - aBegin);
    return AnimationCurve({{aBegin, aFrom, slope, slope}, {aEnd, aTo, slope, slope}});
}

AnimationCurve AnimationCurve::EaseInOut(float aBegin, float aFrom, float aEnd, float aTo)
{
    // Flat at both ends: from 0 to 10, a quarter of the time gives about 1.56, and half of it 5.
    return AnimationCurve({{aBegin, aFrom, 0, 0}, {aEnd, aTo, 0, 0}});
}

void AnimationCurve::SetKeys(std::vector<Key> aKeys)
{
    if (std::ranges::any_of(aKeys, [](const Key &aKey) { return std::isnan(aKey.Time); }))
        throw std::invalid_argument("a curve's key has a time that is no number");
    // Keys of the same time stay in the order given, which allows a sudden jump between them.
    std::ranges::stable_sort(aKeys, {}, &Key::Time);
    mKeys = std::move(aKeys);
}

float AnimationCurve::Evaluate(float aTime) const
{
    if (mKeys.empty()) return 0;
    const float begin = mKeys.front().Time, end = mKeys.back().Time, length = end - begin;
    // `CLAMP` also stands for a time within the keys, which needs no change.
    const EWrap wrapping = aTime < begin ? Before : aTime > end ? After : EWrap::CLAMP;
    if (wrapping != EWrap::CLAMP && length > 0)
    {
        const float rounds = std::floor((aTime - begin) / length);
        // With keys from 1 to 3 and a time of 3.5, `rounds` is 1 and `past` 0.5: `LOOP` gives 1.5,
        // `PING_PONG` 2.5.
        const float past = aTime - begin - rounds * length;
        aTime = wrapping == EWrap::PING_PONG && std::fmod(rounds, 2.0f) != 0 ? end - past : begin + past;
    }
    // Also true for a time that is no number, which so gets the first value.
    if (!(aTime > begin)) return mKeys.front().Value;
    if (aTime >= end) return mKeys.back().Value;

    // The time is now strictly between the first and last key, so there is a key on both sides,
    // and `span` is above 0.
    const auto next = std::ranges::upper_bound(mKeys, aTime, {}, &Key::Time);
    const Key &left = next[-1], &right = *next;
    // An infinite slope makes a step: the left value holds until the next key.
    if (!std::isfinite(left.Out) || !std::isfinite(right.In)) return left.Value;
    const float span = right.Time - left.Time, t = (aTime - left.Time) / span, rest = 1 - t;
    // Cubic Hermite form. Slopes are per unit of time while `t` runs from 0 to 1, hence the factor
    // `span`.
    return rest * rest * ((1 + 2 * t) * left.Value + t * span * left.Out) +
           t * t * ((3 - 2 * t) * right.Value - rest * span * right.In);
}
}
