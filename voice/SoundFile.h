#pragma once

#include "engine/audio/SoundMemory.h"

#include <span>
#include <string>
#include <vector>

struct _SDL_AudioStream;

/// Samples a second, of a single side. Voices are in that form everywhere here.
constexpr int32_t RATE = 48'000;

/// A file in memory.
class SoundFile
{
protected:
    explicit SoundFile(std::string aBytes = {}) : mBytes(std::move(aBytes)) {}

    std::string mBytes;
    Engine::SoundMemory<std::string> mMemory{mBytes};
    Engine::SoundMemory<std::string>::File mFile{nullptr, nullptr};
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
