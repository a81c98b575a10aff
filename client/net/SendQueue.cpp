#include "client/net/SendQueue.h"

#include "client/net/NetworkMgr.h"

#include <utility>

namespace Quillmark::Framework::Net
{
std::mutex SendQueue::sMutex;

/// Leaves the frame empty, as long as scripts may hold it, and gives what it was; none if somebody took it before.
static std::unique_ptr<Buffer> Empty(Buffer &aFrame)
{
    if (!std::exchange(aFrame.Valid, false)) return nullptr;
    auto taken = std::make_unique<Buffer>(std::move(aFrame));
    aFrame.Size = 0;
    return taken;
}

void SendQueue::Add(std::shared_ptr<Buffer> aFrame)
{
    std::lock_guard lock(sMutex);
    mFrames.push_back(std::move(aFrame));
}

void SendQueue::Take(Engine::Bytes &aBytes)
{
    constexpr size_t ENOUGH = 65536;
    std::lock_guard lock(sMutex);
    for (; !mFrames.empty() && aBytes.size() < ENOUGH; mFrames.pop_front())
        if (auto frame = Empty(*mFrames.front()))
        {
            aBytes.insert(aBytes.end(), frame->Bytes.begin(), frame->Bytes.begin() + frame->Size);
            NetworkMgr::BufferObjectPool.Restore(std::move(frame));
        }
}

void SendQueue::Clear()
{
    std::lock_guard lock(sMutex);
    for (const auto &frame : mFrames) Empty(*frame);
    mFrames.clear();
}

size_t SendQueue::Size() const
{
    std::lock_guard lock(sMutex);
    return mFrames.size();
}

std::unique_ptr<Buffer> SendQueue::Withdraw(Buffer &aFrame)
{
    std::lock_guard lock(sMutex);
    return Empty(aFrame);
}
}
