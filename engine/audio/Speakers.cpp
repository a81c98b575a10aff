/*
 * Opens the system's default sound device through SDL, which then calls Fill from a thread of its
 * own whenever it needs another block from the mixer. The constructor throws if there is no
 * device.
 */
#include "engine/audio/Speakers.h"

#include "engine/audio/SystemSound.h"

#include <SDL.h>

#include <algorithm>
#include <utility>

namespace Engine
{
Speakers::Speakers(Mixer &aMixer) : mMixer(aMixer)
{
    SilenceSystemSound();
    const struct Cleanup
    {
        ~Cleanup() { SDL_TLSCleanup(); }
    } cleanup; // of what SDL keeps for this thread
    SDL_AudioSpec wanted{};
    wanted.freq = Mixer::RATE;
    wanted.format = AUDIO_F32SYS;
    wanted.channels = 2;
    wanted.samples = BLOCK;
    wanted.callback = [](void *aSpeakers, Uint8 *aTo, int aBytes) {
        static_cast<Speakers *>(aSpeakers)->Fill({reinterpret_cast<Sample *>(aTo), size_t(aBytes) / sizeof(Sample)});
    };
    wanted.userdata = this;
    // No changes are allowed, so SDL converts for the device, and Fill can count on floats for two
    // sides.
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) == 0) mDevice = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
    if (!mDevice)
    {
        // Copied first, as shutting down could change SDL's message.
        const std::string reason = SDL_GetError();
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
        throw std::runtime_error("there are no loudspeakers: " + reason);
    }
    SDL_PauseAudioDevice(mDevice, 0);
}

Speakers::~Speakers()
{
    // Ends the callbacks before the object they use is gone.
    SDL_CloseAudioDevice(mDevice);
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

void Speakers::Fill(std::span<Sample> aTo)
{
    const bool isPaused = mIsPaused, wasPaused = std::exchange(mWasPaused, isPaused);
    if (isPaused && wasPaused)
    {
        std::ranges::fill(aTo, Sample{});
        return;
    }
    mMixer.Mix(aTo);
    if (isPaused == wasPaused) return;
    // The block in which the pause changes is still mixed, but faded to avoid a click. With 4
    // samples, pausing multiplies by 1, 0.75, 0.5, 0.25, and waking by 0, 0.25, 0.5, 0.75.
    for (size_t i = 0; i < aTo.size(); ++i)
        aTo[i] = aTo[i] * (float(isPaused ? aTo.size() - i : i) / float(aTo.size()));
}
}
