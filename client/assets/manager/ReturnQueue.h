#pragma once

#include <atomic>
#include <string>
#include <vector>

namespace Quillmark::AssetManager
{
/// A reference that was given back.
struct ReturnAssetInfo
{
    std::string RuntimeAssetKey;
    int32_t Generation = 0;
};

/// References that any thread gives back and the main thread takes, in their order and without a lock.
class ReturnQueue
{
public:
    ReturnQueue() = default;
    ~ReturnQueue() { TakeAll(); }
    ReturnQueue(const ReturnQueue &) = delete;

    void Add(ReturnAssetInfo aInfo);
    std::vector<ReturnAssetInfo> TakeAll();

private:
    struct Node
    {
        ReturnAssetInfo Info;
        Node *Next;
    };
    std::atomic<Node *> mLast = nullptr;
};
}
