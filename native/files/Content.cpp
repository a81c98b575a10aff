/*
 * Reads from a stretch of a file or from memory, cut at the content's own end: with size 10, 5
 * bytes wanted from offset 8 become 2.
 */
#include "native/files/Content.h"

#include <algorithm>

namespace Native
{
size_t Content::ReadAt(int64_t aOffset, uint8_t *aTarget, size_t aCount) const
{
    if (aOffset >= mSize) return 0;
    const size_t count = std::min(aCount, size_t(mSize - aOffset));
    if (mFile) return mFile->ReadAt(mBegin + aOffset, aTarget, count);
    std::copy_n(mBytes.data() + aOffset, count, aTarget);
    return count;
}

void Content::Release() const
{
    if (mFile) mFile->Release();
}
}
