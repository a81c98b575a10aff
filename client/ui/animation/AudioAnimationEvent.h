#pragma once

#include <string>

namespace Quillmark::UI
{
/// The sound that goes with an animation.
struct AudioAnimationEvent
{
    std::string audioEventName, animationEventName;
};
}
