#pragma once

#include "engine/assets/Asset.h"
#include "engine/core/Value.h"

#include <unordered_map>

namespace Engine
{
/// The states that an animated object can be in, and what it plays in each.
class AnimatorController : public Asset
{
public:
    struct State
    {
        std::string Name;
        Ref<Asset> Clip;
        float Speed = 1;
    };
    /// The first is where it begins.
    std::vector<State> States;
    /// What scripts steer it by, with the values at the beginning.
    std::unordered_map<std::string, Value> Parameters;
};
}
