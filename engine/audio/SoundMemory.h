/*
 * Lets libsndfile work on bytes in memory as if they were a file. Open gives it a table of
 * callbacks and a pointer to the SoundMemory; each callback gets that pointer back and works on
 * the bytes from one shared place, which reading, writing and seeking move. FaultOf then judges
 * what libsndfile found out about the sound.
 */
#pragma once

#include "engine/audio/Sample.h"

#include <algorithm>
#include <memory>
#include <sndfile.h>
#include <string>

namespace Engine
{
/// What keeps a sound that has been opened from being read; empty if nothing does.
inline std::string FaultOf(const SF_INFO &aSound)
{
    constexpr int MOST_SIDES = 16;
    if (aSound.frames <= 0) return "there is no sound in it";
    if (aSound.frames == SF_COUNT_MAX) return "it doesn't tell how long it is, as if it were cut off";
    if (IsRate(aSound.samplerate) && aSound.channels <= MOST_SIDES) return {};
    return std::to_string(aSound.samplerate) + " samples a second for " + std::to_string(aSound.channels) +
           " loudspeakers can't be";
}

/// The bytes of a sound file, as libsndfile reads them, or writes them if they may change. They must outlive it.
template <class Bytes>
class SoundMemory
{
public:
    using File = std::unique_ptr<SNDFILE, int (*)(SNDFILE *)>;

    explicit SoundMemory(Bytes &aBytes) : mBytes(aBytes) {}
    // An open file keeps a pointer to this very object, so it must neither move nor go before the
    // file is closed.
    SoundMemory(const SoundMemory &) = delete;

    /// None if it can't be; then `sf_strerror(nullptr)` says why.
    File Open(int aMode, SF_INFO &aInfo)
    {
        // One table can serve all objects of this type, as it holds only functions; the object
        // itself comes in through the last argument of sf_open_virtual.
        static SF_VIRTUAL_IO access{&Length, &Seek, &Read, &Write, &Tell};
        return {sf_open_virtual(&access, aMode, &aInfo, this), &sf_close};
    }

private:
    static SoundMemory &Self(void *aSelf) { return *static_cast<SoundMemory *>(aSelf); }
    static sf_count_t Length(void *aSelf) { return std::ssize(Self(aSelf).mBytes); }
    static sf_count_t Tell(void *aSelf) { return Self(aSelf).mPlace; }
    static sf_count_t Seek(sf_count_t aOffset, int aFrom, void *aSelf)
    {
        sf_count_t &place = Self(aSelf).mPlace;
        // Whatever is neither SEEK_SET nor SEEK_CUR counts from the end: in 100 bytes, an offset
        // of -10 leads to 90. The result is kept within the bytes, which Read relies on.
        const sf_count_t start = aFrom == SEEK_SET ? 0 : aFrom == SEEK_CUR ? place : Length(aSelf);
        return place = std::clamp<sf_count_t>(start + aOffset, 0, Length(aSelf));
    }
    static sf_count_t Read(void *aTo, sf_count_t aCount, void *aSelf)
    {
        sf_count_t &place = Self(aSelf).mPlace;
        // Near the end fewer bytes are given than asked for, and at the end none.
        const sf_count_t count = std::min(aCount, Length(aSelf) - place);
        std::copy_n(Self(aSelf).mBytes.begin() + place, count, static_cast<typename Bytes::value_type *>(aTo));
        place += count;
        return count;
    }
    static sf_count_t Write(const void *aFrom, sf_count_t aCount, void *aSelf)
    {
        // Decided when compiling, since constant bytes have no resize that could be called.
        if constexpr (std::is_const_v<Bytes>) return 0;
        else
        {
            Bytes &bytes = Self(aSelf).mBytes;
            sf_count_t &place = Self(aSelf).mPlace;
            // Grows but never shrinks: in 100 bytes, writing 20 at 90 makes 110, while writing 20
            // at 10 leaves 100 and keeps what follows.
            bytes.resize(size_t(std::max(Length(aSelf), place + aCount)));
            std::copy_n(static_cast<const typename Bytes::value_type *>(aFrom), aCount, bytes.begin() + place);
            place += aCount;
            return aCount;
        }
    }

    Bytes &mBytes;
    sf_count_t mPlace = 0;
};
}
