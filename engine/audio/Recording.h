#pragma once

#include "engine/audio/SoundFile.h"

#include <filesystem>

struct sf_private_tag;

namespace Engine
{
/// Writes what would be heard to a WAV file, as long as it lives. Only where there are no loudspeakers.
class Recording
{
public:
    /// Throws `std::runtime_error` if the file can't be written.
    explicit Recording(const std::filesystem::path &aFile);
    ~Recording();
    Recording(const Recording &) = delete;

private:
    void Write(std::span<const Sample> aSamples);

    sf_private_tag *mFile;
};
}
