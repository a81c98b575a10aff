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

    /// By so many bytes. Logs and gives false, with nothing changed, if it would get too long.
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
