#pragma once

#include "engine/animation/AnimationClip.h"

#include <cmath>
#include <unordered_map>

namespace Engine
{
/// The states that an animated object can be in, what it plays in each, and how it comes from one to another.
///
///   { "type": "Engine.AnimatorController", "Parameters": { "Speed": 0.0 },
///     "States": [{ "Name": "Rest", "Clip": "Assets/Crew/rest.anim" },
///                { "Name": "Run", "Clip": "Assets/Crew/run.anim" }],
///     "Transitions": [{ "From": "Rest", "To": "Run", "Parameter": "Speed", "Above": 0.1, "Seconds": 0.2 },
///                     { "To": "Rest", "Trigger": "Halt" }] }
class AnimatorController : public Asset
{
public:
    struct State
    {
        std::string Name{};
        Ref<AnimationClip> Clip{};
        float Speed = 1;
    };
    /// Taken as soon as all that it asks for holds.
    struct Transition
    {
        /// Empty for any other state.
        std::string From{};
        std::string To{};
        /// Set by name, and used up by the transition.
        std::string Trigger{};
        /// A number, or a bool as 0 or 1, that has to be above or below a limit.
        std::string Parameter{};
        float Above = -INFINITY, Below = INFINITY;
        /// Once the clip has come to its end.
        bool AtEnd = false;
        float Seconds = 0;
    };
    /// The first is where it begins.
    std::vector<State> States;
    std::vector<Transition> Transitions;
    /// What scripts steer it by, with the values at the beginning.
    std::unordered_map<std::string, Value> Parameters;
};
}
