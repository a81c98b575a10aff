/*
 * Cuts the received bytes into packets in one pass, then moves the unfinished rest to the front
 * and makes room for more.
 */
#include "client/net/FrameReader.h"

#include "client/net/Frame.h"
#include "client/net/NetworkMgr.h"

#include <stdexcept>

namespace Quillmark::Framework::Net
{
using namespace Frame;

void FrameReader::Take(int32_t aCount, const Taker &aTaker)
{
    mIncomingBuffer.Size += aCount;
    const uint8_t *bytes = mIncomingBuffer.Bytes.data();
    int32_t at = 0, wanted = 0;
    while (mIncomingBuffer.Size - at >= HEAD_LEN)
    {
        const uint8_t flags = bytes[at + 4];
        const bool isControl = flags & (PING | PONG);
        // A ping or pong is a bare header, whatever length it states.
        const int32_t length = isControl ? HEAD_LEN : LengthAt(bytes + at); // the header included
        if (length < HEAD_LEN || length > LONGEST)
            throw std::runtime_error("the server sent a frame of " + std::to_string(length) + " bytes");
        if (mIncomingBuffer.Size - at < length)
        {
            wanted = length;
            break;
        }
        auto packet = NetworkMgr::PacketObjectPool.New();
        packet->IsPing = flags & PING;
        packet->IsPong = flags & PONG;
        packet->Copy(bytes + at + HEAD_LEN, length - HEAD_LEN);
        at += length;
        aTaker(std::move(packet));
    }
    // Only after the loop, because `bytes` and `at` refer to the old positions.
    mIncomingBuffer.Consume(at);
    constexpr int32_t STEP = Buffer::MINIMUM_SIZE;
    // Rounds up to whole steps: a frame of 5000 bytes gets 6400. With nothing wanted this is 0,
    // which changes nothing.
    mIncomingBuffer.ExpandTo((wanted + STEP - 1) / STEP * STEP);
}
}
