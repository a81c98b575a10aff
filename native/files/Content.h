#pragma once

#include "native/files/SystemFile.h"

#include <vector>

namespace Native
{
/// The bytes of one file, wherever they lie: a whole file of the system, a stretch of one, or memory.
class Content
{
public:
    Content(std::shared_ptr<SystemFile> aFile, int64_t aBegin, int64_t aSize)
        : mFile(std::move(aFile)), mBegin(aBegin), mSize(aSize)
    {
    }
    explicit Content(std::vector<uint8_t> aBytes) : mBytes(std::move(aBytes)), mSize(int64_t(mBytes.size())) {}

    int64_t Size() const { return mSize; }
    /// Gives fewer bytes only at the end. From any thread.
    size_t ReadAt(int64_t aOffset, uint8_t *aTarget, size_t aCount) const;
    /// Gives back the system's handle, if there is one, until the next read.
    void Release() const;

private:
    std::shared_ptr<SystemFile> mFile;
    std::vector<uint8_t> mBytes;
    int64_t mBegin = 0, mSize;
};
}
