#pragma once

#include "engine/audio/AudioClip.h"
#include "engine/scene/Component.h"

namespace Engine
{
/// Plays one sound without a bank, as long as its object is there.
class AudioSource : public Component
{
public:
    Ref<AudioClip> Clip;
    float Volume = 1;
    bool Loops = false;
    /// As soon as it is active.
    bool PlaysAtStart = true;
    /// As those of a bank's `Sound`.
    float Near = 0, Far = 0;

    /// Goes on after a pause, and otherwise begins anew unless it plays. Another clip takes the place of the last one.
    void Play();
    void Pause();
    void Stop();
    bool IsPlaying() const;
    /// Ends those that scripts have made. What has come with a clip goes on, as its scene does.
    static void LeaveGame();

    void OnCreate() override { mCameWithClip = bool(Clip); }
    void OnEnable() override;
    void OnDisable() override { Stop(); }
    void OnLateUpdate() override;

private:
    Sample Loudness() const;

    Ref<AudioClip> mHeard;
    int32_t mVoice = 0;
    bool mIsPaused = false, mCameWithClip = false;
};
}
