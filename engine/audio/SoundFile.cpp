/*
 * Turns the bytes of a sound file into a sound that many readers can play at once. Short sounds
 * are decoded whole, brought to the mixer's rate and kept as 16-bit values; longer ones keep their
 * encoded bytes, which each reader decodes as it goes. SoundFile::Read makes that choice, and
 * Decoder does the work with libsndfile for both. The data doesn't change once a sound is made,
 * and each reader has a place of its own.
 */
#include "engine/audio/SoundFile.h"

#include "engine/audio/Mixer.h"
#include "engine/audio/SoundMemory.h"

#include <algorithm>
#include <cmath>

namespace Engine
{
namespace
{
constexpr double LONGEST_DECODED = 5; // seconds; what is longer would fill the memory

/// Decodes a file that lies in memory.
class Decoder
{
public:
    explicit Decoder(const Bytes &aContent) : mContent(aContent), mFile(mContent.Open(SFM_READ, Info))
    {
        if (!mFile) throw std::runtime_error(std::string("it can't be read as a sound: ") + sf_strerror(nullptr));
        if (const std::string fault = FaultOf(Info); !fault.empty()) throw std::runtime_error(fault);
        const int format = Info.format & SF_FORMAT_SUBMASK;
        mIsWild = format == SF_FORMAT_FLOAT || format == SF_FORMAT_DOUBLE;
    }
    Decoder(const Decoder &) = delete;

    /// The next samples. Gives how many there still were. One side serves both; of more than two, the first two count.
    size_t Read(std::span<Sample> aTo)
    {
        const auto channels = size_t(Info.channels);
        // Two channels are decoded straight into the samples, whose Left and Right lie side by
        // side. Any other number goes through mValues first.
        if (channels != 2) mValues.resize(aTo.size() * channels);
        float *values = channels == 2 ? &aTo.data()->Left : mValues.data();
        const auto count = size_t(sf_readf_float(mFile.get(), values, sf_count_t(aTo.size())));
        // With one channel the added index is 0, so both sides take the same value. With six,
        // sample 2 takes values 12 and 13.
        if (channels != 2)
            for (size_t i = 0; i < count; ++i) aTo[i] = {values[i * channels], values[i * channels + (channels > 1)]};
        if (mIsWild)
            for (Sample &sample : aTo.first(count)) sample = {Tame(sample.Left), Tame(sample.Right)};
        return count;
    }
    void Seek(int64_t aSample) { sf_seek(mFile.get(), std::clamp<int64_t>(aSample, 0, Info.frames), SEEK_SET); }

    // Has to stay declared before mFile: members are initialised in this order, and the braces
    // would otherwise clear what Open has filled in.
    SF_INFO Info{};

private:
    // Clamping alone would let NaN through; it and the infinities become silence.
    static float Tame(float aValue) { return std::isfinite(aValue) ? std::clamp(aValue, -1.f, 1.f) : 0; }

    // Declared before mFile, so that it exists when the file is opened and is still there when it
    // is closed.
    SoundMemory<const Bytes> mContent;
    SoundMemory<const Bytes>::File mFile;
    bool mIsWild = false; // files of floats can hold anything
    std::vector<float> mValues;
};

/// All samples, at the mixer's rate: then it only has to add them up.
std::vector<Sample> ReadAll(Decoder &aDecoder)
{
    const auto count = size_t(aDecoder.Info.frames);
    // The file's samples lie at 1 to count, with one extra place before them and two after, so
    // that Between has neighbours at both ends.
    std::vector<Sample> samples(count + 3);
    aDecoder.Read({samples.data() + 1, count});
    // At the same rate the extra places are just cut off again.
    if (aDecoder.Info.samplerate == Mixer::RATE) return {samples.begin() + 1, samples.end() - 2};

    samples[0] = samples[count]; // the end and the beginning meet, as they do in loops
    samples[count + 1] = samples[1];
    samples[count + 2] = samples[std::min<size_t>(count, 2)];
    // At least one sample, since a very short sound at a high rate could round down to none.
    std::vector<Sample> result(std::max<size_t>(count * Mixer::RATE / size_t(aDecoder.Info.samplerate), 1));
    for (size_t i = 0; i < result.size(); ++i)
    {
        // Whole numbers keep the place exact, however long the sound. With 3 samples brought to
        // twice the rate, result.size() is 6; for i = 3, at is 9, so 9 / 6 = 1 and part is 3:
        // halfway between the file's second and third sample.
        const size_t at = i * count, part = at % result.size();
        result[i] = Between(&samples[at / result.size()], float(part) / float(result.size()));
    }
    return result;
}

class Decoded : public SoundFile
{
public:
    Decoded(const std::vector<Sample> &aSamples, bool aHasSides)
        : SoundFile(Mixer::RATE, int64_t(aSamples.size())), mHasSides(aHasSides)
    {
        // 0.5 becomes 16384, and Pass makes 0.5 of it again. 1 would become 32768, which 16 bits
        // can't hold, so it is cut to 32767.
        const auto add = [&](float aValue)
        { mValues.push_back(int16_t(std::clamp(std::lround(aValue * 32768), -32768l, 32767l))); };
        mValues.reserve(aSamples.size() * (mHasSides ? 2 : 1));
        for (const Sample &sample : aSamples)
        {
            add(sample.Left);
            // Without sides, left and right are equal, and one value for both halves the memory.
            if (mHasSides) add(sample.Right);
        }
    }

    int64_t HeldBytes() const override { return int64_t(mValues.size() * sizeof mValues[0]); }
    std::unique_ptr<Reader> Open() const override { return std::make_unique<Pass>(*this); }

private:
    class Pass : public Reader
    {
    public:
        explicit Pass(const Decoded &aSound) : mSound(aSound) {}
        size_t Read(std::span<Sample> aTo) override
        {
            constexpr float UNIT = 1 / 32768.f;
            // At the end this is 0, which tells the caller that nothing is left.
            const size_t count = std::min(aTo.size(), size_t(mSound.mLength - mPlace));
            // mPlace counts samples, not values: with two sides, sample 10 begins at value 20.
            const int16_t *from = mSound.mValues.data() + mPlace * (mSound.mHasSides ? 2 : 1);
            if (mSound.mHasSides)
                for (size_t i = 0; i < count; ++i) aTo[i] = {float(from[2 * i]) * UNIT, float(from[2 * i + 1]) * UNIT};
            else
                for (size_t i = 0; i < count; ++i) aTo[i] = float(from[i]) * UNIT;
            mPlace += int64_t(count);
            return count;
        }
        void Seek(int64_t aSample) override { mPlace = std::clamp<int64_t>(aSample, 0, mSound.mLength); }

    private:
        const Decoded &mSound;
        int64_t mPlace = 0;
    };

    const bool mHasSides;
    std::vector<int16_t> mValues;
};

class Encoded : public SoundFile
{
public:
    Encoded(Bytes aContent, const SF_INFO &aInfo)
        : SoundFile(aInfo.samplerate, aInfo.frames), mContent(std::move(aContent))
    {
    }

    int64_t HeldBytes() const override { return int64_t(mContent.size()); }
    // Each reader opens the bytes anew with its own decoder, so this can throw as the Decoder's
    // constructor does.
    std::unique_ptr<Reader> Open() const override { return std::make_unique<Pass>(mContent); }

private:
    class Pass : public Reader
    {
    public:
        explicit Pass(const Bytes &aContent) : mDecoder(aContent) {}
        size_t Read(std::span<Sample> aTo) override { return mDecoder.Read(aTo); }
        void Seek(int64_t aSample) override { mDecoder.Seek(aSample); }

    private:
        Decoder mDecoder;
    };

    const Bytes mContent;
};
}

std::shared_ptr<const SoundFile> SoundFile::Read(Bytes aContent)
{
    // It reads from aContent without a copy, so nothing may be decoded any more once the bytes are
    // moved away below.
    Decoder decoder(aContent);
    const SF_INFO info = decoder.Info;
    // At 48000 samples a second, up to 240000 samples are decoded whole.
    if (double(info.frames) <= LONGEST_DECODED * info.samplerate)
        return std::make_shared<Decoded>(ReadAll(decoder), info.channels > 1);
    Sample first; // libsndfile opens songs of which it can decode nothing, and crashes at a jump in them
    if (!decoder.Read({&first, 1})) throw std::runtime_error("its first sample can't be read");
    return std::make_shared<Encoded>(std::move(aContent), info);
}
}
