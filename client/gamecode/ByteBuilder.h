#pragma once

#include "engine/core/Value.h"

#include <string_view>

namespace Quillmark::Framework::Core
{
/// Bytes that are put together piece by piece. The buffer grows, and is used again after `Reset`.
class ByteBuilder
{
public:
    static constexpr int32_t DefaultSize = 2048;
    explicit ByteBuilder(int32_t aSize = DefaultSize) : bytes(size_t(aSize)) {}

    /// Throws `std::out_of_range` if the buffer has no such part.
    void Append(const Engine::Bytes &aBuff, int32_t aOffset, int32_t aNum);
    /// Adds a text as UTF-8.
    void Append(std::string_view aStr);
    /// Removes so many bytes from the end.
    void Remove(int32_t aNum) { size = std::max(size - std::max(aNum, 0), 0); }
    void Reset() { size = 0; }

    /// The whole buffer: the first `Length` bytes count.
    const Engine::Bytes &Bytes() const { return bytes; }
    int32_t Length() const { return size; }
    /// Throws `std::out_of_range` beyond the capacity.
    void SetLength(int32_t aLength);
    int32_t Capcity() const { return int32_t(bytes.size()); }
    int32_t FreeSpace() const { return Capcity() - size; }
    void EnsureFreeSpace(int32_t aNum);

private:
    Engine::Bytes bytes;
    int32_t size = 0;
};
}
