#pragma once

#include "protocol/Schema.h"

#include <cstring>
#include <memory>

namespace Protocol
{
/// Writes messages field by field. What need not be written, since a reader takes it for granted, it leaves out: hand
/// it every field, in ascending order.
class Writer
{
public:
    /// Single fields. Required ones are always written, others unless they are as they would be anyway.
    void Number(const Field &aField, uint64_t aValue)
    {
        if (aField.IsRequired || aValue != aField.Default) NumberItem(aField, aValue);
    }
    void Text(const Field &aField, std::string_view aText)
    {
        // A byte string that is there is written, for it could be absent.
        if (aField.IsRequired || aField.Value == EValue::BYTES || aText != aField.DefaultText) TextItem(aField, aText);
    }

    /// Items of lists, which are all written.
    void NumberItem(const Field &aField, uint64_t aValue)
    {
        Reserve(2 * LONGEST_NUMBER);
        Varint(aField.Key());
        if (aField.IsZigzag) Varint(aValue << 1 ^ (0 - (aValue >> 63)));
        else if (aField.Wire == EWire::VARINT) Varint(aValue);
        else Fixed(aValue, aField.Wire == EWire::FIXED32 ? 4 : 8);
    }
    void TextItem(const Field &aField, std::string_view aText)
    {
        Reserve(2 * LONGEST_NUMBER + aText.size());
        Varint(aField.Key());
        Varint(aText.size());
        Append(aText);
    }

    /// An embedded message, single or in a list: what is written between the two is its own. The end wants what the
    /// beginning gave.
    size_t Begin(const Field &aField)
    {
        Reserve(2 * LONGEST_NUMBER);
        Varint(aField.Key());
        return ++mSize; // most are so short that one byte tells their length
    }
    void End(size_t aBegin)
    {
        const size_t length = mSize - aBegin;
        size_t more = 0; // bytes of the length
        for (size_t rest = length >> 7; rest; rest >>= 7) ++more;
        if (more)
        {
            Reserve(more);
            std::memmove(mBytes.get() + aBegin + more, mBytes.get() + aBegin, length);
        }
        mSize = aBegin - 1;
        Varint(length);
        mSize += length;
    }

    /// Fields that were kept as they came.
    void Raw(std::string_view aFields)
    {
        Reserve(aFields.size());
        Append(aFields);
    }

    std::string_view Bytes() const { return {mBytes.get(), mSize}; }
    /// Keeps its memory for the next message.
    void Clear() { mSize = 0; }

private:
    static constexpr size_t LONGEST_NUMBER = 10;

    void Reserve(size_t aCount)
    {
        if (mSize + aCount > mRoom) Grow(mSize + aCount);
    }
    void Grow(size_t aRoom)
    {
        const size_t room = std::max(aRoom, 2 * mRoom + 256);
        auto bytes = std::make_unique_for_overwrite<char[]>(room);
        if (mSize) std::memcpy(bytes.get(), mBytes.get(), mSize);
        mBytes = std::move(bytes);
        mRoom = room;
    }
    void Varint(uint64_t aValue)
    {
        for (; aValue > 0x7F; aValue >>= 7) mBytes[mSize++] = char(aValue | 0x80);
        mBytes[mSize++] = char(aValue);
    }
    void Fixed(uint64_t aValue, size_t aSize)
    {
        for (size_t place = 0; place < aSize; ++place) mBytes[mSize++] = char(aValue >> 8 * place);
    }
    void Append(std::string_view aBytes)
    {
        if (!aBytes.empty()) std::memcpy(mBytes.get() + mSize, aBytes.data(), aBytes.size());
        mSize += aBytes.size();
    }

    std::unique_ptr<char[]> mBytes;
    size_t mSize = 0;
    size_t mRoom = 0;
};
}
