#include "client/net/legacy/ByteArrayFunc.h"

#include "client/core/Utf16.h"
#include "client/net/Frame.h"

using Engine::Bytes;

namespace Quillmark::Net
{
Bytes ByteArrayFunc::string2ByteArray(std::string_view aStr)
{
    const std::u16string text = ToUtf16(aStr);
    return Bytes(text.begin(), text.end());
}

void ByteArrayFunc::ByteWriteInt(Bytes &aArr, int32_t aBegin, int32_t aVal)
{
    ByteWriteByte(aArr, aBegin + 3, uint8_t(aVal)); // the last first: if it doesn't fit, nothing is written
    for (int32_t place = 0; place < 3; ++place) ByteWriteByte(aArr, aBegin + place, uint8_t(aVal >> (24 - 8 * place)));
}

Bytes ByteArrayFunc::ByteWriteLong(int64_t aNumber)
{
    Bytes bytes(8);
    ByteWriteInt(bytes, 0, int32_t(aNumber >> 32));
    ByteWriteInt(bytes, 4, int32_t(aNumber));
    return bytes;
}

Bytes ByteArrayFunc::ByteWriteString(std::string_view aText, int32_t aLength)
{
    const std::string text = ToAscii(aText);
    Bytes bytes(text.begin(), text.end());
    if (aLength) bytes.resize(size_t(aLength));
    return bytes;
}

int32_t ByteArrayFunc::ByteGetInt(const Bytes &aMsg, int32_t aBegin)
{
    if (aBegin < 0) throw std::out_of_range("a number before the beginning of its array");
    (void)aMsg.at(size_t(aBegin) + 3);
    return Framework::Net::Frame::LengthAt(aMsg.data() + aBegin);
}
}
