#pragma once

#include <memory>
#include <span>
#include <string>
#include <vector>

struct sf_private_tag;
struct _SDL_AudioStream;

/// Samples a second, of a single side. Voices are in that form everywhere here.
constexpr int32_t RATE = 48'000;

/// A file in memory, as libsndfile reads and writes it.
class SoundFile
{
protected:
    explicit SoundFile(std::string aBytes = {}) : mBytes(std::move(aBytes)) {}
    SoundFile(const SoundFile &) = delete;
    ~SoundFile() = default;

    /// None if the bytes are no sound.
    void Open(int aMode, struct SF_INFO &aInfo);

    std::string mBytes;
    int64_t mPlace = 0;
    std::unique_ptr<sf_private_tag, int (*)(sf_private_tag *)> mFile{nullptr, nullptr};

private:
    struct Access;
};

/// Makes the file that is sent: Opus in Ogg.
class VoiceWriter : SoundFile
{
public:
    /// Throws `Refusal` where the system can't.
    VoiceWriter();

    void Add(std::span<const float> aSamples);
    /// How many it has.
    size_t Count() const { return mCount; }
    /// The whole file. The writer is of no use then.
    std::string Finish();

private:
    size_t mCount = 0;
};

/// Reads any file with sound, of whatever rate and number of sides.
class VoiceReader : SoundFile
{
public:
    /// Throws `Refusal` if there is nothing to hear.
    explicit VoiceReader(std::string aFile);

    /// The next ones; fewer at the end.
    std::vector<float> Read(size_t aCount);

private:
    int32_t mSides = 1;
    bool mIsAtEnd = false;
    std::unique_ptr<_SDL_AudioStream, void (*)(_SDL_AudioStream *)> mStream{nullptr, nullptr};
};
