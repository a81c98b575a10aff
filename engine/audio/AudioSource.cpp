/*
 * Steers one voice of the shared mixer by its number, which is all that it keeps of it: Play
 * begins or resumes it, OnLateUpdate sends its present loudness, and Stop gives the number up.
 * Whether the sound still plays is asked of the mixer and not stored here.
 */
#include "engine/audio/AudioSource.h"

#include "engine/audio/AudioListener.h"
#include "engine/audio/Mixer.h"
#include "engine/audio/SoundEngine.h"
#include "engine/core/Describe.h"
#include "engine/scene/GameEnd.h"
#include "engine/scene/Scene.h"

namespace Engine
{
static const bool registered = (GameEnd::On(EGameEnd::LEFT, &AudioSource::LeaveGame), true);
static const auto description =
    Describe<AudioSource, Component>("Engine.AudioSource")
        .Members<&AudioSource::Clip, &AudioSource::Volume, &AudioSource::Loops, &AudioSource::PlaysAtStart,
                 &AudioSource::Near, &AudioSource::Far, &AudioSource::Play, &AudioSource::Pause, &AudioSource::Stop>()
        .Property<&AudioSource::IsPlaying>();

void AudioSource::Play()
{
    if (!IsActive()) return;
    // Another clip ends the old voice first; otherwise the check below would find that voice alive
    // and merely resume it.
    if (std::exchange(mHeard, Clip) != Clip) Stop();
    if (!Clip) return;
    Mixer &mixer = SoundEngine::Output();
    if (!mixer.Played(mVoice)) mVoice = mixer.Play(Clip->Sound, Loops, Loudness(), 1);
    mixer.Pause(mVoice, mIsPaused = false);
}

void AudioSource::Pause()
{
    mIsPaused = true;
    SoundEngine::Output().Pause(mVoice, true);
}

// Voice numbers begin at 1, so a second Stop, or one before Play, passes 0 and finds no voice.
void AudioSource::Stop() { SoundEngine::Output().Stop(std::exchange(mVoice, 0)); }

void AudioSource::LeaveGame()
{
    for (Component *component : FindAll(ClassOf<AudioSource>()))
        if (auto &source = static_cast<AudioSource &>(*component); !source.mCameWithClip) source.Stop();
}

bool AudioSource::IsPlaying() const { return !mIsPaused && SoundEngine::Output().Played(mVoice); }

void AudioSource::OnEnable()
{
    if (PlaysAtStart) Play();
}

void AudioSource::OnLateUpdate() { SoundEngine::Output().SetVolume(mVoice, Loudness()); }

Sample AudioSource::Loudness() const
{
    const Sample here = Far > 0 ? AudioListener::Hear(Transform().Position(), Near, Far) : 1;
    return here * (Volume > 0 ? std::min(Volume, 1.f) : 0); // also if it is NaN
}
}
