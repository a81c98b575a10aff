#pragma once

#include "engine/assets/Asset.h"
#include "engine/audio/SoundFile.h"

namespace Engine
{
/// A sound in the content: what a WAV, OGG or FLAC becomes there.
class AudioClip : public Asset
{
public:
    AudioClip(std::string aName, std::shared_ptr<const SoundFile> aSound)
        : Asset(std::move(aName)), Sound(std::move(aSound))
    {
    }

    const std::shared_ptr<const SoundFile> Sound;
    /// In seconds.
    float Length() const { return float(Sound->Seconds()); }
};
}
