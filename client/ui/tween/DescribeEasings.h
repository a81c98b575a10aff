#pragma once

#include "client/ui/tween/Easing.h"
#include "engine/core/Describe.h"

#include <utility>

/// For sources that describe a class.
namespace SlidewellUI::Slidewell
{
constexpr int TWEEN_TYPES = int(TweenType::easeInOutElastic) + 1;

template <TweenType Type>
float EaseAs(float aStart, float aEnd, float aPart)
{
    return float(Ease(Type, aStart, aEnd, aPart));
}

/// Gives a class a function for each way between two values: `easeInQuad(start, end, part)`.
template <class Description>
Description DescribeEasings(const Description &aDescription)
{
    [&]<int... I>(std::integer_sequence<int, I...>)
    {
        (aDescription.template Method<&EaseAs<TweenType(I + 1)>>(Engine::NameOf<TweenType(I + 1)>()), ...);
    }
    (std::make_integer_sequence<int, TWEEN_TYPES - 1>());
    return aDescription;
}
}
