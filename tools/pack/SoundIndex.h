#pragma once

#include "tools/pack/Content.h"

/// The index of the sound banks, as the package knows it without its hash. A game may bring one of its own.
constexpr const char *SOUND_INDEX = "audio/SoundbanksInfo.xml";

/// Writes which bank has which events, how long they last, and the numbers of what sounds choose by. Banks with faults
/// are left out.
void MakeSoundIndex(const std::vector<Source> &aSources, const std::filesystem::path &aFile);
