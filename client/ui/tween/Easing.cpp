/*
 * Turns a part of the time into a value between two others. Shape gives the way from 0 to 1, and
 * Ease stretches it to the start and end. Only the curves that ease in are written out, in EaseIn;
 * Shape makes the other two of each family by mirroring.
 */
#include "client/ui/tween/Easing.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace SlidewellUI::Slidewell
{
namespace
{
constexpr double PI = std::numbers::pi;

/// A ball that comes to rest at 1.
double Bounce(double aX)
{
    // STEEP is WIDTH squared, so an arc is (2.75 * x - middle) squared plus its height, and
    // neighbours meet at 1. At x = 2 / 2.75 the second gives 0.25 + 0.75 and the third 0.0625 +
    // 0.9375.
    constexpr double STEEP = 7.5625, WIDTH = 2.75;
    const auto arc = [&](double aMiddle, double aHeight)
    { return STEEP * (aX - aMiddle / WIDTH) * (aX - aMiddle / WIDTH) + aHeight; };
    if (aX < 1 / WIDTH) return arc(0, 0);
    if (aX < 2 / WIDTH) return arc(1.5, 0.75);
    if (aX < 2.5 / WIDTH) return arc(2.25, 0.9375);
    return arc(2.625, 0.984375);
}

/// How those that ease in get from 0 to 1; the others mirror them. aReach tells how far back they swing.
double EaseIn(TweenType aIn, double aX, double aReach)
{
    switch (aIn)
    {
    case TweenType::easeInQuad: return aX * aX;
    case TweenType::easeInCubic: return aX * aX * aX;
    case TweenType::easeInQuart: return aX * aX * aX * aX;
    case TweenType::easeInQuint: return aX * aX * aX * aX * aX;
    case TweenType::easeInSine: return 1 - std::cos(aX * PI / 2);
    case TweenType::easeInExpo: return std::exp2(10 * (aX - 1));
    case TweenType::easeInCirc: return 1 - std::sqrt(1 - aX * aX);
    case TweenType::easeInBounce: return 1 - Bounce(1 - aX);
    case TweenType::easeInBack: return aX * aX * ((aReach + 1) * aX - aReach);
    case TweenType::easeInElastic:
    {
        constexpr double PERIOD = 0.3;
        // At 0 the formula below would give about -0.0005, so both ends are returned exactly.
        if (aX == 0 || aX == 1) return aX;
        return std::exp2(10 * (aX - 1)) * std::cos((aX - 1) * 2 * PI / PERIOD);
    }
    default: return 0;
    }
}

double Shape(TweenType aType, double aX)
{
    if (aType == TweenType::immediate) return 1;
    const double x = std::clamp(aX, 0.0, 1.0);
    if (aType == TweenType::linear) return x;
    if (aType == TweenType::spring)
        return (std::sin(x * PI * (0.2 + 2.5 * x * x * x)) * std::pow(1 - x, 2.2) + x) * (1 + 1.2 * (1 - x));

    // Behind those, they come by threes: in, out, and both.
    constexpr double REACH = 1.70158;
    // This relies on the order of the enum. For easeOutCubic the number is 4, the rest 1, and one
    // step back is easeInCubic.
    const int32_t number = int32_t(aType) - int32_t(TweenType::easeInQuad);
    const auto in = TweenType(int32_t(aType) - number % 3);
    if (number % 3 == 0) return EaseIn(in, aX, REACH);
    if (number % 3 == 1) return 1 - EaseIn(in, 1 - aX, REACH);
    // Each half is the ease-in curve at double speed and half height, the second one turned
    // around: easeInOutQuad at 0.75 takes 0.5, gets 0.125 and returns 0.875. The larger reach
    // keeps the swing of easeInOutBack at about a tenth despite the halving.
    const double half = EaseIn(in, aX < 0.5 ? 2 * aX : 2 - 2 * aX, REACH * 1.525) / 2;
    return aX < 0.5 ? half : 1 - half;
}
}

double Ease(TweenType aType, double aStart, double aEnd, double aPart)
{
    return aStart + (aEnd - aStart) * Shape(aType, aPart);
}
}
