#include "engine/audio/SoundFile.h"

#include <algorithm>
#include <cmath>
#include <sndfile.h>

namespace Engine
{
namespace
{
constexpr double LONGEST_DECODED = 5; // seconds; what is longer would fill the memory

/// Decodes a file that lies in memory.
class Decoder
{
public:
    explicit Decoder(const Bytes &aContent) : mContent(aContent)
    {
        static SF_VIRTUAL_IO memory{&Size, &SeekByte, &ReadBytes, nullptr, &Tell};
        mFile.reset(sf_open_virtual(&memory, SFM_READ, &Info, this));
        if (!mFile) throw std::runtime_error(std::string("it can't be read as a sound: ") + sf_strerror(nullptr));
        if (Info.frames <= 0 || Info.samplerate <= 0 || Info.channels <= 0)
            throw std::runtime_error("there is no sound in it");
    }
    Decoder(const Decoder &) = delete;

    /// The next samples, with their channels beside each other. Gives how many there still were.
    size_t Read(float *aTo, size_t aCount)
    {
        const auto count = size_t(sf_readf_float(mFile.get(), aTo, sf_count_t(aCount)));
        for (float &value : std::span(aTo, count * size_t(Info.channels)))
            value = std::isfinite(value) ? std::clamp(value, -1.f, 1.f) : 0; // files of floats can hold anything
        return count;
    }
    void Seek(int64_t aSample) { sf_seek(mFile.get(), std::clamp<int64_t>(aSample, 0, Info.frames), SEEK_SET); }

    SF_INFO Info{};

private:
    static Decoder &Self(void *aSelf) { return *static_cast<Decoder *>(aSelf); }
    static sf_count_t Size(void *aSelf) { return sf_count_t(Self(aSelf).mContent.size()); }
    static sf_count_t Tell(void *aSelf) { return Self(aSelf).mPlace; }
    static sf_count_t SeekByte(sf_count_t aOffset, int aFrom, void *aSelf)
    {
        Decoder &self = Self(aSelf);
        const sf_count_t start = aFrom == SEEK_SET ? 0 : aFrom == SEEK_CUR ? self.mPlace : Size(aSelf);
        return self.mPlace = std::clamp<sf_count_t>(start + aOffset, 0, Size(aSelf));
    }
    static sf_count_t ReadBytes(void *aTo, sf_count_t aCount, void *aSelf)
    {
        Decoder &self = Self(aSelf);
        const sf_count_t count = std::min(aCount, Size(aSelf) - self.mPlace);
        std::copy_n(self.mContent.begin() + self.mPlace, count, static_cast<uint8_t *>(aTo));
        self.mPlace += count;
        return count;
    }

    struct Close
    {
        void operator()(SNDFILE *aFile) const { sf_close(aFile); }
    };

    const Bytes &mContent;
    sf_count_t mPlace = 0;
    std::unique_ptr<SNDFILE, Close> mFile;
};

/// One side serves both; of more than two, the first two count.
template <class T>
Sample SampleAt(const T *aValues, int aChannels, float aFactor)
{
    return Sample{float(aValues[0]), float(aValues[aChannels > 1])} * aFactor;
}

class Decoded : public SoundFile
{
public:
    Decoded(Decoder &aDecoder, int64_t aLength) : SoundFile(aDecoder.Info.samplerate, aLength)
    {
        mChannels = aDecoder.Info.channels;
        std::vector<float> values(size_t(aLength * mChannels));
        aDecoder.Read(values.data(), size_t(aLength));
        mValues.reserve(values.size());
        for (const float value : values) mValues.push_back(int16_t(std::min(std::lround(value * 32768), 32767l)));
    }

    std::unique_ptr<Reader> Open() const override { return std::make_unique<Pass>(*this); }

private:
    class Pass : public Reader
    {
    public:
        explicit Pass(const Decoded &aSound) : mSound(aSound) {}
        size_t Read(std::span<Sample> aTo) override
        {
            const size_t count = std::min(aTo.size(), size_t(mSound.mLength - mPlace));
            for (size_t i = 0; i < count; ++i, ++mPlace)
                aTo[i] = SampleAt(&mSound.mValues[size_t(mPlace * mSound.mChannels)], mSound.mChannels, 1 / 32768.f);
            return count;
        }
        void Seek(int64_t aSample) override { mPlace = std::clamp<int64_t>(aSample, 0, mSound.mLength); }

    private:
        const Decoded &mSound;
        int64_t mPlace = 0;
    };

    int mChannels = 0;
    std::vector<int16_t> mValues;
};

class Encoded : public SoundFile
{
public:
    Encoded(Bytes aContent, const SF_INFO &aInfo)
        : SoundFile(aInfo.samplerate, aInfo.frames), mContent(std::move(aContent))
    {
    }

    std::unique_ptr<Reader> Open() const override { return std::make_unique<Pass>(mContent); }

private:
    class Pass : public Reader
    {
    public:
        explicit Pass(const Bytes &aContent) : mDecoder(aContent) {}
        size_t Read(std::span<Sample> aTo) override
        {
            const int channels = mDecoder.Info.channels;
            mValues.resize(aTo.size() * size_t(channels));
            const size_t count = mDecoder.Read(mValues.data(), aTo.size());
            for (size_t i = 0; i < count; ++i) aTo[i] = SampleAt(&mValues[i * size_t(channels)], channels, 1);
            return count;
        }
        void Seek(int64_t aSample) override { mDecoder.Seek(aSample); }

    private:
        Decoder mDecoder;
        std::vector<float> mValues;
    };

    const Bytes mContent;
};
}

std::shared_ptr<const SoundFile> SoundFile::Read(Bytes aContent)
{
    Decoder decoder(aContent);
    const SF_INFO info = decoder.Info;
    if (double(info.frames) > LONGEST_DECODED * info.samplerate)
        return std::make_shared<Encoded>(std::move(aContent), info);
    return std::make_shared<Decoded>(decoder, info.frames);
}
}
