/*
 * Runs a number from a start to an end in a routine that hands over one value per frame, then the
 * exact end, then calls the completion.
 */
#include "client/ui/tween/Tween.h"

#include "client/ui/tween/DescribeEasings.h"
#include "engine/core/Time.h"

using namespace Engine;

namespace SlidewellUI::Slidewell
{
template <int... I>
static auto DescribeTypes(std::integer_sequence<int, I...>)
{
    return Describe<TweenType>("SlidewellUI.Slidewell.Slidewell.TweenType").Members<TweenType(I)...>();
}
static const auto types = DescribeTypes(std::make_integer_sequence<int, TWEEN_TYPES>());
// The same enum under a second name.
static const Describe<TweenType> sameTypes("SlidewellUI.Slidewell.Tween.TweenType");
static const auto description =
    DescribeEasings(Describe<Tween, Component>("SlidewellUI.Slidewell.Tween").Members<&Tween::TweenPosition>())
        .Defaults<&Tween::TweenPosition>({nullptr});

int64_t Tween::TweenPosition(TweenType aTweenType, float aTime, float aStart, float aEnd, const Updated &aTweenUpdated,
                             const Delegate<void()> &aTweenComplete)
{
    return Start(Run(aTweenType, aTime, aStart, aEnd, aTweenUpdated, aTweenComplete));
}

// The delegates come by value, since the routine lives on over many frames, after the caller's
// references may be gone.
Routine Tween::Run(TweenType aTweenType, float aTime, float aStart, float aEnd, Updated aTweenUpdated,
                   Delegate<void()> aTweenComplete)
{
    float last = 0;
    // A time of 0 or less skips the loop, as `immediate` does, so nothing is divided by zero.
    for (double elapsed = 0; aTweenType != TweenType::immediate && elapsed < aTime;)
    {
        const auto value = float(Ease(aTweenType, aStart, aEnd, elapsed / aTime));
        aTweenUpdated(value, value - last);
        last = value;
        elapsed += Time::UnscaledDelta();
        co_await NextFrame();
    }
    // Frame times rarely add up to the whole time, so the end is set exactly.
    aTweenUpdated(aEnd, 0);
    aTweenComplete();
}
}
