/*
 * Describes the audio clip and makes clips of sound files: the sound is read at once, the clip
 * itself only when the draft is made.
 */
#include "engine/audio/AudioClip.h"

#include "engine/assets/AssetKind.h"
#include "engine/core/Describe.h"

namespace Engine
{
static const auto description = Describe<AudioClip, Asset>("Engine.AudioClip").Property<&AudioClip::Length>();

static AssetDraft ReadSound(AssetFile aFile)
{
    return {{},
            [name = std::string(aFile.Stem()), sound = SoundFile::Read(std::move(aFile.Content))](const AssetFinder &)
            { return std::vector<Object *>{New<AudioClip>(name, sound)}; }};
}

static const AssetKind sounds({".wav", ".ogg", ".flac"}, &ReadSound);
}
