#pragma once

#include "engine/audio/AudioSource.h"

/// Switches the music of an `AudioSource` on and off, and keeps in the preferences what the player wants.
class MusicHandler : public Engine::Component
{
public:
    /// The one of the scene, or none.
    static MusicHandler *Instance() { return sInstance.Get(); }

    Engine::Ref<Engine::AudioSource> _source;

    void StartAudio(bool aIsOn);

    void OnCreate() override { sInstance = this; }

private:
    static inline Engine::Ref<MusicHandler> sInstance;
};
