#include "Devices.h"

#include "Refusal.h"
#include "engine/audio/SystemSound.h"

#include <SDL.h>
#include <chrono>
#include <fstream>
#include <sndfile.h>

namespace
{
/// Samples that are due as time goes by.
class Pace
{
public:
    size_t Take()
    {
        const Clock::time_point now = Clock::now();
        if (mIsPaused) mLast = now;
        const auto due = std::chrono::duration_cast<Samples>(now - mLast);
        mLast += std::chrono::duration_cast<Clock::duration>(due);
        return size_t(due.count());
    }
    void Pause(bool aPaused)
    {
        mIsPaused = aPaused;
        mLast = Clock::now();
    }

private:
    using Clock = std::chrono::steady_clock;
    using Samples = std::chrono::duration<int64_t, std::ratio<1, RATE>>;

    Clock::time_point mLast = Clock::now();
    bool mIsPaused = false;
};

/// One of the system's, of either kind.
class Device
{
public:
    explicit Device(bool aHears)
    {
        Engine::SilenceSystemSound();
        SDL_AudioSpec wanted{};
        wanted.freq = RATE;
        wanted.format = AUDIO_F32SYS;
        wanted.channels = 1;
        wanted.samples = 1024;
        if (SDL_InitSubSystem(SDL_INIT_AUDIO) == 0) Id = SDL_OpenAudioDevice(nullptr, aHears, &wanted, nullptr, 0);
        Pause(false);
    }
    Device(const Device &) = delete;
    ~Device()
    {
        if (Id) SDL_CloseAudioDevice(Id);
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
    }

    void Pause(bool aPaused) { SDL_PauseAudioDevice(Id, aPaused); }
    /// Samples that it has heard and nobody has taken, or has taken and not played.
    size_t Waiting() const { return SDL_GetQueuedAudioSize(Id) / sizeof(float); }

    SDL_AudioDeviceID Id = 0; // 0 if there is none
};

class RealMicrophone : public Microphone
{
public:
    RealMicrophone()
    {
        if (!mDevice.Id) throw Refusal(ERefusal::NO_MICROPHONE, SDL_GetError());
    }
    std::vector<float> Hear() override
    {
        std::vector<float> heard(mDevice.Waiting());
        heard.resize(SDL_DequeueAudio(mDevice.Id, heard.data(), Uint32(heard.size() * sizeof(float))) / sizeof(float));
        return heard;
    }
    void Pause(bool aPaused) override { mDevice.Pause(aPaused); }

private:
    Device mDevice{true};
};

class FileMicrophone : public Microphone
{
public:
    explicit FileMicrophone(std::string aFile) : mFile(std::move(aFile)) {}
    std::vector<float> Hear() override
    {
        const size_t due = mPace.Take();
        std::vector<float> heard = mFile.Read(due);
        heard.resize(due);
        return heard;
    }
    void Pause(bool aPaused) override { mPace.Pause(aPaused); }

private:
    VoiceReader mFile;
    Pace mPace;
};

class RealLoudspeakers : public Loudspeakers
{
public:
    bool AreThere() const { return mDevice.Id != 0; }
    size_t Room() override
    {
        constexpr size_t AHEAD = RATE; // so late the next ones may come before there is a gap
        return AHEAD - std::min(mDevice.Waiting(), AHEAD);
    }
    void Play(std::span<const float> aSamples) override
    {
        SDL_QueueAudio(mDevice.Id, aSamples.data(), Uint32(aSamples.size_bytes()));
    }
    bool IsSilent() override { return mDevice.Waiting() == 0; }
    void Pause(bool aPaused) override { mDevice.Pause(aPaused); }

private:
    Device mDevice{false};
};

class FileLoudspeakers : public Loudspeakers
{
public:
    explicit FileLoudspeakers(const std::string &aFile)
    {
        if (aFile.empty()) return;
        SF_INFO info{};
        info.samplerate = RATE;
        info.channels = 1;
        info.format = SF_FORMAT_WAV | SF_FORMAT_PCM_16;
        mFile.reset(sf_open(aFile.c_str(), SFM_WRITE, &info));
        if (!mFile) throw Refusal(ERefusal::CANT_WRITE, aFile + ": " + sf_strerror(nullptr));
    }
    size_t Room() override { return mPace.Take(); }
    void Play(std::span<const float> aSamples) override
    {
        if (mFile) sf_write_float(mFile.get(), aSamples.data(), sf_count_t(aSamples.size()));
    }
    bool IsSilent() override { return true; }
    void Pause(bool aPaused) override { mPace.Pause(aPaused); }

private:
    std::unique_ptr<SNDFILE, int (*)(SNDFILE *)> mFile{nullptr, &sf_close};
    Pace mPace;
};
}

std::unique_ptr<Microphone> Microphone::Open(const std::string &aFile)
{
    if (aFile.empty()) return std::make_unique<RealMicrophone>();
    std::ifstream file(aFile, std::ios::binary);
    if (!file) throw Refusal(ERefusal::NO_MICROPHONE, "can't read " + aFile);
    return std::make_unique<FileMicrophone>(std::string(std::istreambuf_iterator(file), {}));
}

std::unique_ptr<Loudspeakers> Loudspeakers::Open(const std::string &aFile)
{
    if (aFile.empty())
        if (auto real = std::make_unique<RealLoudspeakers>(); real->AreThere()) return real;
    return std::make_unique<FileLoudspeakers>(aFile);
}
