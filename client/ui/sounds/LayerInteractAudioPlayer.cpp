/*
 * Emits one list of sounds when the main pointer goes down and another when it clicks. The list
 * named for the pointer's going up is played by the click handler, not by a release. The sounds of
 * states are only gathered into a map on creation.
 */
#include "client/ui/sounds/LayerInteractAudioPlayer.h"

#include "client/core/Log.h"
#include "client/ui/sounds/EmitAll.h"
#include "engine/core/Describe.h"

using namespace Engine;

namespace Quillmark::Game::Audio
{
using Player = LayerInteractAudioPlayer;
static const auto state = Describe<Player::StateAudioInfo>("Quillmark.Game.Audio.StateAudioInfo")
                              .Members<&Player::StateAudioInfo::StateName, &Player::StateAudioInfo::AudioEvt>();
static const auto description =
    Describe<Player, Component>("Quillmark.Game.Audio.LayerInteractAudioPlayer")
        .Members<&Player::PointDownAudioEvtArr, &Player::PointUpAudioEvtArr, &Player::StateAudioInfoList>()
        .AlsoNamed("Quillmark.Public.LayerInteractAudioPlayer");

void Player::OnCreate()
{
    // The first entry for a state wins: try_emplace leaves it in place, and a second one is
    // logged.
    for (const auto &[name, event] : StateAudioInfoList)
        if (!State2AudioRuntimeDict.try_emplace(name, event).second)
            Framework::Log::Warn(Owner().ToText() + " has two sounds for the state " + name);
}

void Player::OnPointerDown(PointerEvent &aEvent)
{
    if (aEvent.IsMain()) EmitAll(PointDownAudioEvtArr);
}

void Player::OnPointerClick(PointerEvent &aEvent)
{
    if (aEvent.IsMain()) EmitAll(PointUpAudioEvtArr);
}
}
