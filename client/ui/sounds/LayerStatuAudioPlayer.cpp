/*
 * Emits the enter sounds on PluginEnter and the exit sounds on PlayExitAudio. PluginHide and
 * PluginDestroy both lead to PlayExitAudio, and nothing is remembered between calls, so two calls
 * play the sounds twice.
 */
#include "client/ui/sounds/LayerStatuAudioPlayer.h"

#include "client/ui/sounds/EmitAll.h"
#include "engine/core/Describe.h"

namespace Quillmark::Game::Audio
{
using Player = LayerStatuAudioPlayer;
static const auto description =
    Engine::Describe<Player, Engine::Component>("Quillmark.Game.Audio.LayerStatuAudioPlayer")
        .Members<&Player::EnterAudioEvtArr, &Player::ExitAudioEvtArr, &Player::PluginEnter, &Player::PluginHide,
                 &Player::PluginDestroy, &Player::PlayExitAudio, &Player::PluginAwake, &Player::PluginReuse,
                 &Player::PluginRecycle>()
        .AlsoNamed("Quillmark.Public.LayerStatuAudioPlayer");

void Player::PluginEnter() { EmitAll(EnterAudioEvtArr); }
void Player::PlayExitAudio() { EmitAll(ExitAudioEvtArr); }
}
