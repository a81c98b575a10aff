#pragma once

#include "engine/core/Value.h"

namespace Quillmark::Net
{
/// Numbers and texts in byte arrays, the highest byte first. What reaches over the end throws `std::out_of_range`.
class ByteArrayFunc
{
public:
    /// The low half of each 16-bit character.
    static Engine::Bytes string2ByteArray(std::string_view aStr);

    static void ByteWriteByte(Engine::Bytes &aArr, int32_t aBegin, uint8_t aVal) { aArr.at(size_t(aBegin)) = aVal; }
    static void ByteWriteInt(Engine::Bytes &aArr, int32_t aBegin, int32_t aVal);
    static Engine::Bytes ByteWriteLong(int64_t aNumber);
    /// The text in ASCII, cut or filled up with zeros to that length. 0 leaves its length as it is.
    static Engine::Bytes ByteWriteString(std::string_view aText, int32_t aLength);

    static int32_t ByteGetInt(const Engine::Bytes &aMsg, int32_t aBegin);
};

/// Reads an array from its beginning on.
class ReadBuffer
{
public:
    explicit ReadBuffer(Engine::Bytes aData) : mBytes(std::move(aData)) {}

    uint8_t ReadByte() { return mBytes.at(size_t(mPos++)); }
    int32_t ReadInt() { return ByteArrayFunc::ByteGetInt(mBytes, std::exchange(mPos, mPos + 4)); }
    int64_t ReadInt64()
    {
        const int64_t high = ReadInt();
        return high << 32 | uint32_t(ReadInt());
    }

private:
    Engine::Bytes mBytes;
    int32_t mPos = 0;
};
}
