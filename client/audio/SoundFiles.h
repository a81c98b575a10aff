#pragma once

#include "engine/core/Value.h"

/// The game's banks and sounds, by their names in the folder "audio".
class SoundFiles
{
public:
    static bool Has(const std::string &aName);
    /// The path of a sound's file. Throws if there is none.
    static std::string Find(const std::string &aName);
    /// What was found, on any thread. Throws if it can't be read.
    static Engine::Bytes Read(const std::string &aPlace);

    /// What lies in this folder too is taken from there; none if it is empty.
    static std::string Folder;
};
