/*
 * Appends to one buffer whose first `size` bytes count: room is made first, then the bytes are
 * copied and `size` moves on.
 */
#include "client/gamecode/ByteBuilder.h"

#include <algorithm>
#include <stdexcept>

namespace Quillmark::Framework::Core
{
void ByteBuilder::Append(const Engine::Bytes &aBuff, int32_t aOffset, int32_t aNum)
{
    // Added as `size_t`, for the sum of two `int32_t` could overflow.
    if (aOffset < 0 || aNum < 0 || size_t(aOffset) + size_t(aNum) > aBuff.size())
        throw std::out_of_range("the buffer has " + std::to_string(aBuff.size()) + " bytes, not " +
                                std::to_string(aNum) + " from " + std::to_string(aOffset) + " on");
    Append(std::string_view(reinterpret_cast<const char *>(aBuff.data()) + aOffset, size_t(aNum)));
}

void ByteBuilder::Append(std::string_view aStr)
{
    EnsureFreeSpace(int32_t(aStr.size()));
    std::ranges::copy(aStr, bytes.begin() + size);
    size += int32_t(aStr.size());
}

void ByteBuilder::SetLength(int32_t aLength)
{
    if (aLength < 0 || aLength > Capcity()) throw std::out_of_range("the buffer is not that long");
    size = aLength;
}

void ByteBuilder::EnsureFreeSpace(int32_t aNum)
{
    // Starts at 1, as doubling 0 would never end. With 2000 of 2048 bytes used, 100 more make it
    // 4096.
    size_t capacity = std::max<size_t>(bytes.size(), 1);
    while (capacity < size_t(size) + size_t(std::max(aNum, 0))) capacity *= 2;
    bytes.resize(capacity);
}
}
