/*
 * Serves a byte array through the engine's stream interface, with one position that Seek sets and
 * Read moves on.
 */
#pragma once

#include "engine/assets/Stream.h"
#include "engine/core/Value.h"

#include <algorithm>

/// A bundle's bytes without a file. `Open` counts the streams there are.
class MemoryStream : public Engine::Stream
{
public:
    explicit MemoryStream(Engine::Bytes aBytes) : mBytes(std::move(aBytes)) { ++Open; }
    ~MemoryStream() override { --Open; }

    int64_t Length() const override { return int64_t(mBytes.size()); }
    // The origin is ignored: offsets count from the start.
    int64_t Seek(int64_t aOffset, EOrigin) override { return mPosition = aOffset; }
    int32_t Read(std::span<uint8_t> aBuffer, int32_t aOffset, int32_t aCount) override
    {
        // With 10 bytes, position 8 and 5 asked for, 2 are copied; at the end it is 0.
        const auto count = std::clamp<int64_t>(Length() - mPosition, 0, aCount);
        std::copy_n(mBytes.begin() + mPosition, count, aBuffer.begin() + aOffset);
        mPosition += count;
        return int32_t(count);
    }

    static inline int Open = 0;

private:
    Engine::Bytes mBytes;
    int64_t mPosition = 0;
};
