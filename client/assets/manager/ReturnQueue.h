#pragma once

#include <cstdint>
#include <functional>
#include <memory>

namespace Quillmark::AssetManager
{
class RuntimeAssetInfo;

/// Counts that any thread gives back and the main thread takes, without a lock.
class ReturnQueue
{
public:
    using Asset = std::shared_ptr<RuntimeAssetInfo>;
    /// The manager's generation is that in which the count was taken.
    static void Add(Asset aInfo, int32_t aGeneration);
    /// Gives all counts to the function, the latest first.
    static void TakeAll(const std::function<void(const Asset &aInfo, int32_t aGeneration)> &aUse);
};
}
