/*
 * Appends to and drops from a byte array whose used part ends at `Size`. Writes get their place
 * from `Claim`, which checks the room first and never grows the array.
 */
#include "client/net/Buffer.h"

#include "engine/core/Describe.h"

#include <algorithm>
#include <stdexcept>

namespace Quillmark::Framework::Net
{
static const auto description = Engine::Describe<Buffer>("Quillmark.Framework.Net.Buffer");

void Buffer::ExpandTo(int32_t aLength)
{
    if (Capcity() < aLength) Bytes.resize(size_t(aLength));
}

void Buffer::Consume(int32_t aLength)
{
    // The count must not exceed `Size`. With 10 bytes in use and 4 to drop, bytes 4 to 9 move to 0
    // to 5, and 6 remain.
    std::copy(Bytes.begin() + aLength, Bytes.begin() + Size, Bytes.begin());
    Size -= aLength;
}

void Buffer::WriteInt(int32_t aNumber)
{
    uint8_t *bytes = Claim(4);
    for (int shift = 24; shift >= 0; shift -= 8) *bytes++ = uint8_t(uint32_t(aNumber) >> shift);
}

void Buffer::WriteBytes(std::string_view aBytes) { std::ranges::copy(aBytes, Claim(aBytes.size())); }

void Buffer::Recycle()
{
    Size = 0;
    // A new array, because shrinking a vector in place would keep its memory.
    if (Capcity() != MINIMUM_SIZE) Bytes = Engine::Bytes(MINIMUM_SIZE);
}

uint8_t *Buffer::Claim(size_t aCount)
{
    if (aCount > size_t(FreeSpace()))
        throw std::out_of_range("a buffer of " + std::to_string(Capcity()) + " bytes has no room for " +
                                std::to_string(aCount) + " more");
    uint8_t *bytes = Bytes.data() + Size;
    Size += int32_t(aCount);
    return bytes;
}
}
