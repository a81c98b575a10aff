#pragma once

#include "engine/core/Maths.h"

#include <vector>

namespace Engine
{
/// Colours that go over into each other, from 0 to 1.
///
///   "Colors": [[0, "#ffd080"], [0.7, "#ff4010"], [1, "#ff401000"]]
class Gradient
{
public:
    struct Key
    {
        float Time = 0;
        Engine::Color Color;
    };

    Gradient() = default;
    Gradient(std::vector<Key> aKeys) { SetKeys(std::move(aKeys)); }

    /// White if there are no keys.
    Color Evaluate(float aTime) const;

    /// By time.
    const std::vector<Key> &Keys() const { return mKeys; }
    void SetKeys(std::vector<Key> aKeys);

private:
    std::vector<Key> mKeys;
};
}

template <>
inline constexpr bool Engine::IS_VALUE<Engine::Gradient::Key> = true;
