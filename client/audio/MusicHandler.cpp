/*
 * Stores the player's choice before it looks for a source, so the wish is kept even where _source
 * is not set; only then does it start or pause the music.
 */
#include "client/audio/MusicHandler.h"

#include "engine/core/Describe.h"
#include "engine/core/Preferences.h"

using namespace Engine;

static const auto description = Describe<MusicHandler, Component>("MusicHandler")
                                    .Members<&MusicHandler::_source, &MusicHandler::StartAudio>()
                                    .Property<&MusicHandler::Instance>();

void MusicHandler::StartAudio(bool aIsOn)
{
    // 1 means on and -1 off; 0 is not written here.
    Preferences::SetInt("Play_Music", aIsOn ? 1 : -1);
    if (!_source) return;
    _source->PlaysAtStart = aIsOn; // also when it is hidden and shown again
    if (aIsOn) _source->Play();
    else _source->Pause();
}
