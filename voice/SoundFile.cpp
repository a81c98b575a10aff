/*
 * Turns samples into an Ogg Opus file held in memory, and a sound file in memory back into
 * samples. A writer is filled by Add and closed by Finish. A reader opens its bytes at once, then
 * Read decodes piece by piece through an SDL stream that converts to one side at RATE.
 */
#include "SoundFile.h"

#include "Refusal.h"

#include <SDL.h>

VoiceWriter::VoiceWriter()
{
    SF_INFO info{};
    info.samplerate = RATE;
    info.channels = 1;
    info.format = SF_FORMAT_OGG | SF_FORMAT_OPUS;
    mFile = mMemory.Open(SFM_WRITE, info);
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
    // Closing makes libsndfile write the last Ogg pages, so it has to come before the bytes are
    // moved out.
    mFile.reset();
    return std::move(mBytes);
}

VoiceReader::VoiceReader(std::string aFile) : SoundFile(std::move(aFile))
{
    SF_INFO info{};
    mFile = mMemory.Open(SFM_READ, info);
    const std::string fault = mFile ? Engine::FaultOf(info) : "it is no sound";
    if (!fault.empty()) throw Refusal(ERefusal::DAMAGED, fault);
    mSides = info.channels;
    mStream = {SDL_NewAudioStream(AUDIO_F32SYS, Uint8(mSides), info.samplerate, AUDIO_F32SYS, 1, RATE),
               &SDL_FreeAudioStream};
    if (!mStream) throw Refusal(ERefusal::DAMAGED, SDL_GetError());
}

std::vector<float> VoiceReader::Read(size_t aCount)
{
    constexpr sf_count_t PIECE = 4096;
    // A piece is counted in frames: in stereo, 4096 of them take 8192 floats.
    std::vector<float> samples(aCount), read(size_t(PIECE * mSides));
    const int wanted = int(aCount * sizeof(float));
    while (!mIsAtEnd && SDL_AudioStreamAvailable(mStream.get()) < wanted)
    {
        const sf_count_t count = sf_readf_float(mFile.get(), read.data(), PIECE);
        SDL_AudioStreamPut(mStream.get(), read.data(), int(count * mSides * sf_count_t(sizeof(float))));
        if (count == PIECE) continue;
        // A short piece means the end of the file. Without the flush, the last samples would stay
        // in the converter.
        mIsAtEnd = true;
        SDL_AudioStreamFlush(mStream.get());
    }
    const int got = SDL_AudioStreamGet(mStream.get(), samples.data(), wanted);
    samples.resize(size_t(std::max(got, 0)) / sizeof(float));
    return samples;
}
