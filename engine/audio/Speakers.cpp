#include "engine/audio/Speakers.h"

#include "engine/audio/SystemSound.h"

#include <SDL.h>

namespace Engine
{
static void Fill(void *aMixer, Uint8 *aTo, int aBytes)
{
    static_cast<Mixer *>(aMixer)->Mix({reinterpret_cast<Sample *>(aTo), size_t(aBytes) / sizeof(Sample)});
}

Speakers::Speakers(Mixer &aMixer)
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
    wanted.callback = &Fill;
    wanted.userdata = &aMixer;
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) == 0) mDevice = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
    if (!mDevice)
    {
        const std::string reason = SDL_GetError();
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
        throw std::runtime_error("there are no loudspeakers: " + reason);
    }
}

Speakers::~Speakers()
{
    SDL_CloseAudioDevice(mDevice);
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

void Speakers::Pause(bool aPaused) { SDL_PauseAudioDevice(mDevice, aPaused); }
}
