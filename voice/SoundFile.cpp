#include "SoundFile.h"

#include "Refusal.h"

#include <SDL.h>
#include <algorithm>
#include <cstring>
#include <sndfile.h>

struct SoundFile::Access
{
    static sf_count_t Length(void *aFile) { return sf_count_t(static_cast<SoundFile *>(aFile)->mBytes.size()); }
    static sf_count_t Seek(sf_count_t aOffset, int aFrom, void *aFile)
    {
        int64_t &place = static_cast<SoundFile *>(aFile)->mPlace;
        const int64_t from = aFrom == SEEK_SET ? 0 : aFrom == SEEK_CUR ? place : Length(aFile);
        return place = std::clamp<int64_t>(from + aOffset, 0, Length(aFile));
    }
    static sf_count_t Read(void *aTo, sf_count_t aCount, void *aFile)
    {
        auto &file = *static_cast<SoundFile *>(aFile);
        const sf_count_t count = std::min(aCount, Length(aFile) - file.mPlace);
        std::memcpy(aTo, file.mBytes.data() + file.mPlace, size_t(count));
        file.mPlace += count;
        return count;
    }
    static sf_count_t Write(const void *aFrom, sf_count_t aCount, void *aFile)
    {
        auto &file = *static_cast<SoundFile *>(aFile);
        file.mBytes.replace(size_t(file.mPlace), size_t(aCount), static_cast<const char *>(aFrom), size_t(aCount));
        file.mPlace += aCount;
        return aCount;
    }
    static sf_count_t Tell(void *aFile) { return static_cast<SoundFile *>(aFile)->mPlace; }
};

void SoundFile::Open(int aMode, SF_INFO &aInfo)
{
    static SF_VIRTUAL_IO access{&Access::Length, &Access::Seek, &Access::Read, &Access::Write, &Access::Tell};
    mFile = {sf_open_virtual(&access, aMode, &aInfo, this), &sf_close};
}

VoiceWriter::VoiceWriter()
{
    SF_INFO info{};
    info.samplerate = RATE;
    info.channels = 1;
    info.format = SF_FORMAT_OGG | SF_FORMAT_OPUS;
    Open(SFM_WRITE, info);
    if (!mFile) throw Refusal(ERefusal::CANT_WRITE, "this system's libsndfile doesn't write Opus");
    double quality = 0.07; // some 3 KB a second, at which voices sound as they are
    sf_command(mFile.get(), SFC_SET_VBR_ENCODING_QUALITY, &quality, sizeof quality);
}

void VoiceWriter::Add(std::span<const float> aSamples)
{
    mCount += aSamples.size();
    sf_write_float(mFile.get(), aSamples.data(), sf_count_t(aSamples.size()));
}

std::string VoiceWriter::Finish()
{
    mFile.reset();
    return std::move(mBytes);
}

VoiceReader::VoiceReader(std::string aFile) : SoundFile(std::move(aFile))
{
    SF_INFO info{};
    Open(SFM_READ, info);
    if (!mFile || info.frames <= 0) throw Refusal(ERefusal::DAMAGED, "there is nothing to hear in it");
    mSides = info.channels;
    mStream = {SDL_NewAudioStream(AUDIO_F32SYS, Uint8(std::min(mSides, 255)), info.samplerate, AUDIO_F32SYS, 1, RATE),
               &SDL_FreeAudioStream};
    if (!mStream) throw Refusal(ERefusal::DAMAGED, SDL_GetError());
}

std::vector<float> VoiceReader::Read(size_t aCount)
{
    constexpr sf_count_t PIECE = 4096;
    std::vector<float> samples(aCount), read(size_t(PIECE * mSides));
    const int wanted = int(aCount * sizeof(float));
    while (!mIsAtEnd && SDL_AudioStreamAvailable(mStream.get()) < wanted)
    {
        const sf_count_t count = sf_readf_float(mFile.get(), read.data(), PIECE);
        SDL_AudioStreamPut(mStream.get(), read.data(), int(count * mSides * sf_count_t(sizeof(float))));
        if (count == PIECE) continue;
        mIsAtEnd = true;
        SDL_AudioStreamFlush(mStream.get());
    }
    const int got = SDL_AudioStreamGet(mStream.get(), samples.data(), wanted);
    samples.resize(size_t(std::max(got, 0)) / sizeof(float));
    return samples;
}
