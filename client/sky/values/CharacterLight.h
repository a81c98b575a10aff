#pragma once

#include "engine/core/Maths.h"

/// The light that falls on characters, whatever lights the scene around them.
struct CharacterLight
{
    float CharacterLightIntensity = 1, CharacterShadowIntensity = 1;
    Engine::Color CharacterLightColor, CharacterAmbientColor{0, 0, 0, 1}, CharacterShadowColor{0, 0, 0, 1};
    /// For tools; the game doesn't read it.
    Engine::Vector3 roleShadowPos{};

    void TellShaders() const;
};
