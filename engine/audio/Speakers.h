#pragma once

#include "engine/audio/Mixer.h"

#include <atomic>

namespace Engine
{
/// The machine's loudspeakers: they take what the mixer gives, at their own pace.
class Speakers
{
    static constexpr int32_t BLOCK = 1024; // samples, 21 ms: less would crack on slow machines

public:
    /// Seconds until they are heard, in the mean: one block waits while another one plays.
    static constexpr double DELAY = 1.5 * BLOCK / Mixer::RATE;

    /// They pause at first. Throws `std::runtime_error` if there are none.
    explicit Speakers(Mixer &aMixer);
    ~Speakers();
    Speakers(const Speakers &) = delete;

    /// Softly, or it would crack.
    void Pause(bool aPaused) { mIsPaused = aPaused; }

private:
    /// On the system's thread.
    void Fill(std::span<Sample> aTo);

    Mixer &mMixer;
    std::atomic<bool> mIsPaused = true;
    bool mWasPaused = true; // in the last block
    uint32_t mDevice = 0;
};
}
