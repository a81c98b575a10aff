#pragma once

#include "client/net/Buffer.h"

namespace Quillmark::Net
{
/// The frame that is being put together or received, of 1 MB at most.
class NetBuffer final : public Framework::Net::Buffer
{
public:
    static constexpr int32_t MAX_NUMBER = 1 << 20;

    NetBuffer() : Buffer(1024) {}

    int32_t Space() const { return FreeSpace(); }
    int32_t Length() const { return Capcity(); }

    /// Makes the buffer so many bytes longer. If it would get too long, this changes nothing, logs that and gives
    /// false.
    bool Expand(int32_t aLength);

    using Buffer::WriteBytes;
    void WriteBytes(std::string_view aBytes, int32_t aCount) { WriteBytes(aBytes.substr(0, size_t(aCount))); }
    void WriteInt64(int64_t aNumber)
    {
        WriteInt(int32_t(aNumber >> 32));
        WriteInt(int32_t(aNumber));
    }
};
}
