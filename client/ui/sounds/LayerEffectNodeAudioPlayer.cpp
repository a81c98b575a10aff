/*
 * Emits the sounds in AudioEvtArr, in their order, whenever EffPlayListener is called, and
 * registers both by name with the engine.
 */
#include "client/ui/sounds/LayerEffectNodeAudioPlayer.h"

#include "client/ui/sounds/EmitAll.h"
#include "engine/core/Describe.h"

namespace Quillmark::Game::Audio
{
using Player = LayerEffectNodeAudioPlayer;
static const auto description =
    Engine::Describe<Player, Engine::Component>("Quillmark.Game.Audio.LayerEffectNodeAudioPlayer")
        .Members<&Player::AudioEvtArr, &Player::EffPlayListener>();

void Player::EffPlayListener() { EmitAll(AudioEvtArr); }
}
