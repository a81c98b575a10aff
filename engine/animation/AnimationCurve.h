#pragma once

#include "engine/core/Type.h"
#include "engine/core/TypeOf.h"

#include <vector>

namespace Engine
{
/// A curve through keys, smooth between them. Several holders may share one.
class AnimationCurve
{
public:
    struct Key
    {
        float Time = 0, Value = 0;
        /// How steep it arrives at the key and leaves it. An infinite one makes a step.
        float In = 0, Out = 0;
    };
    /// What there is before the first key and after the last.
    enum class EWrap : int32_t
    {
        CLAMP, // the value of the nearest key
        LOOP,
        PING_PONG,
    };

    AnimationCurve() = default;
    explicit AnimationCurve(std::vector<Key> aKeys) { SetKeys(std::move(aKeys)); }
    static AnimationCurve Constant(float aValue) { return AnimationCurve({{0, aValue, 0, 0}}); }
    static AnimationCurve Linear(float aBegin, float aFrom, float aEnd, float aTo);
    /// Level at both ends.
    static AnimationCurve EaseInOut(float aBegin, float aFrom, float aEnd, float aTo);

    /// 0 if there are no keys.
    float Evaluate(float aTime) const;

    /// By time.
    const std::vector<Key> &Keys() const { return mKeys; }
    void SetKeys(std::vector<Key> aKeys);

    EWrap Before = EWrap::CLAMP, After = EWrap::CLAMP;

private:
    std::vector<Key> mKeys;
};
}

template <>
inline constexpr bool Engine::IS_VALUE<Engine::AnimationCurve::Key> = true;
