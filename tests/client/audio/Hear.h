#pragma once

#include "engine/audio/SoundEngine.h"

/// How loud the left side is at the end of what happens, from -1 to 1.
template <class F>
float HearAfter(F &&aHappens)
{
    float heard = 0;
    const Engine::Delegate<void(std::span<const Engine::Sample>)> listener =
        [&](std::span<const Engine::Sample> aSamples) { heard = aSamples.back().Left; };
    Engine::SoundEngine::OnMixed += listener;
    aHappens();
    Engine::SoundEngine::OnMixed -= listener;
    return heard;
}
