#pragma once

#include "engine/core/Value.h"

namespace Quillmark::Framework::Net
{
/// A frame that came in, on its way to the main thread.
class Packet
{
public:
    /// Whether it is a ping or its answer, which have no payload.
    bool IsPing = false;
    bool IsPong = false;
    Engine::Bytes Payload;

    void Copy(const uint8_t *aBytes, int32_t aLength) { Payload.assign(aBytes, aBytes + aLength); }
    /// A payload's memory stays for the next one, unless it is long.
    void Recycle()
    {
        constexpr size_t SHORT = 4096;
        IsPing = IsPong = false;
        if (Payload.capacity() > SHORT) Payload = Engine::Bytes(); // `{}` would keep the memory
    }
};
}
