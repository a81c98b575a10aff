#pragma once

#include "client/net/Buffer.h"
#include "client/net/Packet.h"

#include <functional>
#include <memory>

namespace Quillmark::Framework::Net
{
/// Cuts what a server sends into frames, however the pieces come.
///
///   read up to FreeSpace() bytes to Room(), then Take(count, ...)
class FrameReader
{
public:
    using Taker = std::function<void(std::unique_ptr<Packet>)>;

    /// Longer frames count as damaged, for a broken length must not take all memory.
    static constexpr int32_t LONGEST = 64 << 20;

    uint8_t *Room() { return mIncomingBuffer.Bytes.data() + mIncomingBuffer.Size; }
    int32_t FreeSpace() const { return mIncomingBuffer.FreeSpace(); }
    /// Gives the frames that are whole with these bytes. Throws if they can't be a frame.
    void Take(int32_t aCount, const Taker &aTaker);
    /// Bytes of a frame that is not whole yet.
    int32_t Held() const { return mIncomingBuffer.Size; }

private:
    Buffer mIncomingBuffer;
};
}
