/*
 * Collects returned counts in a linked list behind one atomic pointer: Add pushes an entry in
 * front, and TakeAll detaches the whole list before it works through it.
 */
#include "client/assets/manager/ReturnQueue.h"

#include <atomic>
#include <utility>

namespace Quillmark::AssetManager
{
namespace
{
struct ReturnAssetInfo
{
    ReturnQueue::Asset Info;
    int32_t Generation;
    ReturnAssetInfo *Next;
};
std::atomic<ReturnAssetInfo *> last = nullptr;
}

void ReturnQueue::Add(Asset aInfo, int32_t aGeneration)
{
    auto *entry = new ReturnAssetInfo{std::move(aInfo), aGeneration, last.load(std::memory_order_relaxed)};
    // A failed exchange writes the current head into Next, so the retry links to that one.
    while (!last.compare_exchange_weak(entry->Next, entry, std::memory_order_release, std::memory_order_relaxed))
    {
    }
}

void ReturnQueue::TakeAll(const std::function<void(const Asset &, int32_t)> &aUse)
{
    for (ReturnAssetInfo *entry = last.exchange(nullptr, std::memory_order_acquire); entry;)
    {
        aUse(entry->Info, entry->Generation);
        delete std::exchange(entry, entry->Next);
    }
}
}
