#pragma once

#include "engine/audio/Sample.h"
#include "engine/core/Value.h"

#include <memory>
#include <span>

namespace Engine
{
/// A sound as it came from its file: short ones decoded, long ones as they are. Any number of readers may use it, on
/// any thread.
class SoundFile
{
public:
    /// WAV, OGG or FLAC. Throws `std::runtime_error` that says what is wrong.
    static std::shared_ptr<const SoundFile> Read(Bytes aContent);

    virtual ~SoundFile() = default;

    /// Samples a second.
    int32_t Rate() const { return mRate; }
    int64_t Length() const { return mLength; } // in samples
    double Seconds() const { return double(mLength) / mRate; }
    /// In memory.
    virtual int64_t HeldBytes() const { return 0; }

    class Reader
    {
    public:
        virtual ~Reader() = default;
        /// Gives how many there still were.
        virtual size_t Read(std::span<Sample> aTo) = 0;
        /// From the sound's beginning.
        virtual void Seek(int64_t aSample) = 0;
    };
    /// It must not outlive the sound.
    virtual std::unique_ptr<Reader> Open() const = 0;

protected:
    SoundFile(int32_t aRate, int64_t aLength) : mRate(aRate), mLength(aLength) {}

    const int32_t mRate;
    const int64_t mLength;
};
}
