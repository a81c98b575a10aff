#pragma once

#include "engine/core/Value.h"

/// The game's banks and sounds, by their names in the folder "audio".
class SoundFiles
{
public:
    static bool Has(const std::string &aName);
    /// Throws where there is none.
    static Engine::Bytes Read(const std::string &aName);
};
