/*
 * Passes calls to begin or stop sounds on to the AudioEventTrigger of its own object, which is
 * looked up when first needed and then kept. Without one, they do nothing.
 */
#include "client/audio/UISoundAutoLoader.h"

#include "engine/core/Describe.h"
#include "engine/scene/SceneObject.h"

using namespace Engine;
using Loader = UISoundAutoLoader;

static const auto info =
    Describe<Loader::AudioInfo>("UISoundAutoLoader.AudioInfo")
        .Members<&Loader::AudioInfo::audioId, &Loader::AudioInfo::delayTime, &Loader::AudioInfo::isLoop>();
static const auto description =
    Describe<Loader, Component>("UISoundAutoLoader")
        .Members<&Loader::audioInfo, &Loader::stopAudio, &Loader::PlayAudio, &Loader::StopAudio>();

AudioEventTrigger *Loader::Trigger()
{
    // Looks again as long as none was found, so a trigger added later still counts.
    if (!m_audioEventTrigger) m_audioEventTrigger = Owner().Get<AudioEventTrigger>();
    return m_audioEventTrigger.Get();
}

void Loader::PlayAudio()
{
    if (AudioEventTrigger *trigger = Trigger()) trigger->BeginEffects();
}

void Loader::StopAudio()
{
    if (AudioEventTrigger *trigger = Trigger()) trigger->StopAll();
}

void Loader::OnDisable()
{
    if (stopAudio) StopAudio();
}
