#include "client/assets/manager/ReturnQueue.h"

#include <algorithm>
#include <utility>

namespace Quillmark::AssetManager
{
void ReturnQueue::Add(ReturnAssetInfo aInfo)
{
    auto *node = new Node{std::move(aInfo), mLast.load(std::memory_order_relaxed)};
    while (!mLast.compare_exchange_weak(node->Next, node, std::memory_order_release, std::memory_order_relaxed))
    {
    }
}

std::vector<ReturnAssetInfo> ReturnQueue::TakeAll()
{
    std::vector<ReturnAssetInfo> infos;
    for (Node *node = mLast.exchange(nullptr, std::memory_order_acquire); node;)
    {
        infos.push_back(std::move(node->Info));
        delete std::exchange(node, node->Next);
    }
    std::ranges::reverse(infos); // the last one came first
    return infos;
}
}
