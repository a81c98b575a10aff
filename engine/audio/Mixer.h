#pragma once

#include "engine/audio/SoundFile.h"

#include <map>
#include <mutex>
#include <optional>

namespace Engine
{
/// Adds up what its voices play. From any thread: the loudspeakers take the sum on one of their own.
class Mixer
{
public:
    /// Samples a second.
    static constexpr int32_t RATE = 48'000;
    /// Seconds that a change takes at least, or it would crack.
    static constexpr double SMOOTH = 0.01;

    Mixer();
    ~Mixer();
    Mixer(const Mixer &) = delete;

    /// Begins a sound, and gives the voice's number. It ends by itself unless it loops. Each side has its volume.
    int32_t Play(std::shared_ptr<const SoundFile> aSound, bool aLoops, Sample aVolume, float aPitch,
                 double aFadeIn = 0);

    // Voices that have ended are let pass.
    void SetVolume(int32_t aVoice, Sample aVolume, double aSeconds = SMOOTH);
    /// 2 is an octave higher, and twice as fast.
    void SetPitch(int32_t aVoice, float aPitch);
    void Pause(int32_t aVoice, bool aPaused);
    void Seek(int32_t aVoice, double aSeconds);
    void Stop(int32_t aVoice, double aFadeOut = SMOOTH);

    /// How many seconds of its sound have been played, all rounds of a loop together; none once it has ended.
    std::optional<double> Played(int32_t aVoice) const;

    /// The next samples of the sum. Where they would be too loud, all is turned down for a while.
    void Mix(std::span<Sample> aTo);

private:
    class Voice;
    Voice *Find(int32_t aVoice) const;

    mutable std::mutex mMutex;
    std::map<int32_t, std::unique_ptr<Voice>> mVoices;
    int32_t mLast = 0;
    float mLoudness = 1;
};
}
