/*
 * Passes packets between threads and keeps a rough sum of their memory. Each method holds the one
 * mutex, so queue and sum change together.
 */
#include "client/net/Inbox.h"

namespace Quillmark::Framework::Net
{
namespace
{
constexpr size_t ENOUGH = 1 << 20; // bytes, which are some 10,000 small frames

size_t SizeOf(const Packet &aPacket)
{
    constexpr size_t OWN = 100; // bytes that a packet takes without its payload
    return OWN + aPacket.Payload.size();
}
}

void Inbox::Add(std::unique_ptr<Packet> aPacket)
{
    // Adds even when there is no room: the limit holds back further reading, not frames already
    // read.
    std::lock_guard lock(mMutex);
    mBytes += SizeOf(*aPacket);
    mPackets.push_back(std::move(aPacket));
}

std::unique_ptr<Packet> Inbox::Take()
{
    std::lock_guard lock(mMutex);
    if (mPackets.empty()) return nullptr;
    std::unique_ptr<Packet> packet = std::move(mPackets.front());
    mPackets.pop_front();
    // Measures the packet again, so its payload must not change size while it waits.
    mBytes -= SizeOf(*packet);
    return packet;
}

void Inbox::Clear()
{
    std::lock_guard lock(mMutex);
    mPackets.clear();
    mBytes = 0;
}

size_t Inbox::Count() const
{
    std::lock_guard lock(mMutex);
    return mPackets.size();
}

bool Inbox::HasRoom() const
{
    std::lock_guard lock(mMutex);
    return mBytes < ENOUGH;
}
}
