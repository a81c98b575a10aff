#pragma once

#include <cstdint>

namespace SlidewellUI::Slidewell
{
/// How something goes from one value to another.
enum class TweenType : int32_t
{
    immediate, // without a way between
    linear,
    spring,
    easeInQuad,
    easeOutQuad,
    easeInOutQuad,
    easeInCubic,
    easeOutCubic,
    easeInOutCubic,
    easeInQuart,
    easeOutQuart,
    easeInOutQuart,
    easeInQuint,
    easeOutQuint,
    easeInOutQuint,
    easeInSine,
    easeOutSine,
    easeInOutSine,
    easeInExpo,
    easeOutExpo,
    easeInOutExpo,
    easeInCirc,
    easeOutCirc,
    easeInOutCirc,
    easeInBounce,
    easeOutBounce,
    easeInOutBounce,
    easeInBack,
    easeOutBack,
    easeInOutBack,
    easeInElastic,
    easeOutElastic,
    easeInOutElastic,
};

/// The value at a part of the time, from 0 to 1. Some kinds go beyond the end on their way.
double Ease(TweenType aType, double aStart, double aEnd, double aPart);
}
