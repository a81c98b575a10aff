#pragma once

#include <cstdint>
#include <span>

namespace Engine
{
/// Bytes to read from any place on, by one thread at a time. What fails throws.
class Stream
{
public:
    enum class EOrigin
    {
        BEGIN,
        CURRENT,
        END,
    };

    virtual ~Stream() = default;

    virtual int64_t Length() const = 0;
    /// Gives the new position, counted from the beginning.
    virtual int64_t Seek(int64_t aOffset, EOrigin aOrigin) = 0;
    /// Fills the buffer from that offset on. Gives how many bytes: fewer than wanted only at the end.
    virtual int32_t Read(std::span<uint8_t> aBuffer, int32_t aOffset, int32_t aCount) = 0;

    /// What was read isn't what was once written. From any thread.
    virtual void OnDamage() {}
};
}
