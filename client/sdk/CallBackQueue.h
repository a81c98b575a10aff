/*
 * A queue under one mutex: Add appends, TakeOldest takes from the front without waiting, and
 * Remove drops entries anywhere, while the others keep their order.
 */
#pragma once

#include "client/sdk/SDKRecords.h"

#include <deque>
#include <functional>
#include <mutex>
#include <optional>

namespace SDK
{
/// Brings what other threads tell to the main one, in order. From any thread.
class CallBackQueue
{
public:
    void Add(int32_t aType, std::string aValue)
    {
        const std::lock_guard lock(mMutex);
        mWaiting.push_back({aType, std::move(aValue)});
    }
    std::optional<SDKCallBackType> TakeOldest()
    {
        const std::lock_guard lock(mMutex);
        if (mWaiting.empty()) return std::nullopt;
        SDKCallBackType entry = std::move(mWaiting.front());
        mWaiting.pop_front();
        return entry;
    }
    // aIsOne runs while the mutex is held, so it must not call this queue: the mutex can't be
    // locked twice by one thread.
    void Remove(const std::function<bool(const SDKCallBackType &)> &aIsOne)
    {
        const std::lock_guard lock(mMutex);
        std::erase_if(mWaiting, aIsOne);
    }

private:
    std::mutex mMutex;
    std::deque<SDKCallBackType> mWaiting;
};
}
