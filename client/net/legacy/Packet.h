#pragma once

#include "engine/core/Value.h"

#include <memory>

namespace Quillmark::Net
{
/// A frame that came in, on its way to the main thread.
class Packet
{
public:
    /// From the pool, to which it goes back by `Recycle`. From any thread.
    static std::unique_ptr<Packet> Create();
    static void Recycle(std::unique_ptr<Packet> aPacket);

    /// Then there is no payload.
    bool IsPing = false;
    Engine::Bytes Msg;

    int32_t Count() const { return int32_t(Msg.size()); }
    void Copy(const uint8_t *aBuffer, int32_t aOffset, int32_t aCount)
    {
        Msg.assign(aBuffer + aOffset, aBuffer + aOffset + aCount);
    }
};
}
