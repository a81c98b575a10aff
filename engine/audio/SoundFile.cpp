#include "engine/audio/SoundFile.h"

#include <algorithm>
#include <cstring>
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
        static SF_VIRTUAL_IO memory{&Size, &Seek, &Read, nullptr, &Tell};
        mFile.reset(sf_open_virtual(&memory, SFM_READ, &Info, this));
        if (!mFile) throw std::runtime_error(std::string("it can't be read as a sound: ") + sf_strerror(nullptr));
        if (Info.frames <= 0 || Info.samplerate <= 0 || Info.channels <= 0)
            throw std::runtime_error("there is no sound in it");
    }
    Decoder(const Decoder &) = delete;

    SNDFILE *File() const { return mFile.get(); }

    SF_INFO Info{};

private:
    static Decoder &Self(void *aSelf) { return *static_cast<Decoder *>(aSelf); }
    static sf_count_t Size(void *aSelf) { return sf_count_t(Self(aSelf).mContent.size()); }
    static sf_count_t Tell(void *aSelf) { return Self(aSelf).mPlace; }
    static sf_count_t Seek(sf_count_t aOffset, int aFrom, void *aSelf)
    {
        Decoder &self = Self(aSelf);
        const sf_count_t start = aFrom == SEEK_SET ? 0 : aFrom == SEEK_CUR ? self.mPlace : Size(aSelf);
        return self.mPlace = std::clamp<sf_count_t>(start + aOffset, 0, Size(aSelf));
    }
    static sf_count_t Read(void *aTo, sf_count_t aCount, void *aSelf)
    {
        Decoder &self = Self(aSelf);
        const sf_count_t count = std::min(aCount, Size(aSelf) - self.mPlace);
        std::memcpy(aTo, self.mContent.data() + self.mPlace, size_t(count));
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
        mValues.resize(size_t(aLength * mChannels));
        const sf_count_t read = sf_readf_short(aDecoder.File(), mValues.data(), aLength);
        std::fill(mValues.begin() + read * mChannels, mValues.end(), int16_t(0));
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
            const sf_count_t count = sf_readf_float(mDecoder.File(), mValues.data(), sf_count_t(aTo.size()));
            for (size_t i = 0; i < size_t(count); ++i) aTo[i] = SampleAt(&mValues[i * size_t(channels)], channels, 1);
            return size_t(count);
        }
        void Seek(int64_t aSample) override
        {
            sf_seek(mDecoder.File(), std::clamp<int64_t>(aSample, 0, mDecoder.Info.frames), SEEK_SET);
        }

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
