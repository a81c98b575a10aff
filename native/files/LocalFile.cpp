/*
 * Gives a `Content` a position and, if it is enciphered, clear bytes. The constructor checks the
 * header and hides it, so sizes and positions count clear bytes from 0. `Read` and `Seek` share
 * the position under one mutex, so reads through one handle follow each other.
 */
#include "native/files/LocalFile.h"

#include "native/Failure.h"

#include <algorithm>
#include <cerrno>
#include <limits>

namespace Native
{
constexpr int32_t LARGEST = std::numeric_limits<int32_t>::max();

LocalFile::LocalFile(std::string aName, Content aContent, bool aEnciphered)
    : mName(std::move(aName)), mContent(std::move(aContent))
{
    if (mContent.Size() > LARGEST) throw Failure(EFBIG, "can't open " + mName + ": it is larger than 2 GB");
    mSize = int32_t(mContent.Size());
    if (!aEnciphered) return;

    Cipher::Header header;
    const size_t count = mContent.ReadAt(0, reinterpret_cast<uint8_t *>(&header), sizeof header);
    if (count < sizeof header || !header.IsValid())
        throw Failure(EBADMSG, "can't open " + mName + ": it should be enciphered and isn't");
    mCipher.emplace(header);
    mBegin = sizeof header;
    mSize -= mBegin;
}

int32_t LocalFile::Read(uint8_t *aTarget, int32_t aCount)
{
    constexpr int32_t PIECE = 64 << 10; // still in the processor's cache when it is deciphered
    std::lock_guard lock(mMutex);
    int32_t filled = 0;
    // Enciphered content goes in pieces: 150000 bytes take 65536, 65536 and 18928. Other content
    // is asked for at once. A short piece means the end.
    while (filled < aCount)
    {
        const int64_t position = int64_t(mPosition) + filled;
        const int32_t wanted = mCipher ? std::min(aCount - filled, PIECE) : aCount - filled;
        const size_t count = mContent.ReadAt(mBegin + position, aTarget + filled, size_t(wanted));
        // The cipher gets the position without the header.
        if (mCipher && count) mCipher->Apply(uint64_t(position), aTarget + filled, aTarget + filled, count);
        filled += int32_t(count);
        if (count < size_t(wanted)) break;
    }
    mPosition += filled; // only now: a read that failed can be tried again
    return filled;
}

int32_t LocalFile::Seek(int32_t aOffset, int32_t aOrigin)
{
    std::lock_guard lock(mMutex);
    const int64_t origins[] = {0, mPosition, mSize};
    if (aOrigin < 0 || aOrigin > 2) throw std::system_error(EINVAL, std::generic_category());
    // With a size of 100, offset -10 from origin 2 gives 90. The sum has 64 bits, so it can't
    // overflow before the check.
    const int64_t position = origins[aOrigin] + aOffset;
    if (position < 0 || position > LARGEST) throw std::system_error(EINVAL, std::generic_category());
    return mPosition = int32_t(position);
}
}
