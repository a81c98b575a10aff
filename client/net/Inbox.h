#pragma once

#include "client/net/Packet.h"

#include <deque>
#include <memory>
#include <mutex>

namespace Quillmark::Framework::Net
{
/// Frames that came in, and wait for the main thread. As long as they are many, who reads the socket leaves it alone:
/// then the server has to wait, and nothing is lost.
class Inbox
{
public:
    void Add(std::unique_ptr<Packet> aPacket);
    /// The next one, or none.
    std::unique_ptr<Packet> Take();
    void Clear();

    size_t Count() const;
    /// Whether there is room for more frames from the network.
    bool HasRoom() const;

private:
    mutable std::mutex mMutex;
    std::deque<std::unique_ptr<Packet>> mPackets;
    size_t mBytes = 0; // that the packets take
};
}
