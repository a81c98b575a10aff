#pragma once

#include "engine/core/Value.h"

#include <string_view>

namespace Quillmark::Framework::Net
{
/// Bytes that come in, or a frame on its way out: an array that is in use up to `Size`. Scripts know it as a handle
/// only.
class Buffer
{
public:
    static constexpr int32_t MINIMUM_SIZE = 1600;

    explicit Buffer(int32_t aCapacity = MINIMUM_SIZE) : Bytes(size_t(aCapacity)) {}

    /// The frame's bytes. Whoever writes makes room first.
    Engine::Bytes Bytes;
    int32_t Size = 0;
    /// The buffer holds a frame that may still be sent.
    bool Valid = false;

    int32_t Capcity() const { return int32_t(Bytes.size()); }
    int32_t FreeSpace() const { return Capcity() - Size; }

    /// Keeps what is there, and never shrinks.
    void ExpandTo(int32_t aLength);
    /// Drops that many bytes at the front.
    void Consume(int32_t aLength);

    /// These throw `std::out_of_range` where the room is too small, and write nothing then.
    void WriteByte(uint8_t aByte) { *Claim(1) = aByte; }
    /// The highest byte first.
    void WriteInt(int32_t aNumber);
    void WriteBytes(std::string_view aBytes);

    /// Makes it ready for the next user. A long array goes.
    void Recycle();

private:
    uint8_t *Claim(size_t aCount);
};
}
