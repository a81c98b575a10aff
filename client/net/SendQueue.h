#pragma once

#include "client/net/Buffer.h"

#include <deque>
#include <memory>
#include <mutex>

namespace Quillmark::Framework::Net
{
/// Frames that wait for the network thread. Their sender may take them back as long as they do.
class SendQueue
{
public:
    void Add(std::shared_ptr<Buffer> aFrame);
    /// Puts frames that wait behind the bytes, so that they go out in one piece. Not all at once if they are many.
    void Take(Engine::Bytes &aBytes);
    void Clear();
    size_t Size() const;

    /// Leaves the frame empty, and gives what it was; none if somebody took it before.
    static std::unique_ptr<Buffer> Withdraw(Buffer &aFrame);

private:
    static std::mutex sMutex; // one for all, for a frame doesn't know its queue
    std::deque<std::shared_ptr<Buffer>> mFrames;
};
}
