#pragma once

#include "client/ui/tween/Easing.h"
#include "engine/scene/Component.h"
#include "engine/scene/Routine.h"

namespace SlidewellUI::Slidewell
{
/// Takes any number from one value to another.
class Tween : public Engine::Component
{
public:
    /// Gets the value, and how far it went since the last time.
    using Updated = Engine::Delegate<void(float aValue, float aDelta)>;

    /// Runs at once, and with each frame until the time has passed, whatever the speed of the game. The number stops
    /// it.
    int64_t TweenPosition(TweenType aTweenType, float aTime, float aStart, float aEnd, const Updated &aTweenUpdated,
                          const Engine::Delegate<void()> &aTweenComplete);

private:
    static Engine::Routine Run(TweenType aTweenType, float aTime, float aStart, float aEnd, Updated aTweenUpdated,
                               Engine::Delegate<void()> aTweenComplete);
};
}
