#pragma once

#include "protocol/Schema.h"

#include <stdexcept>

namespace Protocol
{
/// Bytes that are no message, or not a whole one.
class Malformed : public std::runtime_error
{
public:
    using std::runtime_error::runtime_error;
};

/// Reads a message field by field; the items of a list one by one, however they were packed.
///
///   for (Reader reader(schema, bytes); reader.Next();) ...
class Reader
{
public:
    /// How deep messages may lie within each other.
    static constexpr int DEEPEST = 100;

    Reader(const Schema &aSchema, std::string_view aBytes)
        : mSchema(aSchema), mAt(aBytes.data()), mEnd(mAt + aBytes.size())
    {
    }

    /// False at the end. Throws `Malformed`.
    bool Next()
    {
        while (mPacked == mPackedEnd)
        {
            if (mAt == mEnd) return false;
            const char *begin = mAt;
            const uint64_t key = Varint(mAt, mEnd);
            mField = FieldOf(key);
            const auto wire = EWire(key & 7);
            TakeValue(wire);
            if (mField && mField->IsRepeated && mField->IsNumber() && wire == EWire::BYTES)
            {
                mPacked = mText.data();
                mPackedEnd = mPacked + mText.size();
                continue;
            }
            if (mField && mField->Wire != wire) mField = nullptr; // not of the declared type, so not the declared field
            mRaw = {begin, size_t(mAt - begin)};
            return true;
        }
        mNumber = TakeNumber(mField->Wire, mPacked, mPackedEnd);
        return true;
    }

    /// The field that came; none if it is not declared.
    const Field *Current() const { return mField; }
    /// Its value: the one of its kind. Texts and messages are views of the bytes.
    uint64_t Number() const { return mField->IsZigzag ? mNumber >> 1 ^ (0 - (mNumber & 1)) : mNumber; }
    std::string_view Text() const { return mText; }
    /// The whole undeclared field, to be kept.
    std::string_view Raw() const { return mRaw; }

private:
    const Field *FieldOf(uint64_t aKey)
    {
        const auto number = uint32_t(aKey >> 3);
        if (!number || aKey >> 32) Fail("has a field without a proper number");
        // They come in order, as a rule.
        const auto &fields = mSchema.Fields();
        if (mNext < fields.size() && fields[mNext].Number == number) return &fields[mNext++];
        if (mNext && fields[mNext - 1].Number == number) return &fields[mNext - 1];
        const Field *field = mSchema.Find(number);
        if (field) mNext = size_t(field - fields.data()) + 1;
        return field;
    }

    void TakeValue(EWire aWire)
    {
        if (aWire != EWire::BYTES) return void(mNumber = TakeNumber(aWire, mAt, mEnd));
        const uint64_t length = Varint(mAt, mEnd);
        if (length > size_t(mEnd - mAt)) Fail("ends too early");
        mText = {mAt, size_t(length)};
        mAt += length;
    }

    uint64_t TakeNumber(EWire aWire, const char *&aAt, const char *aEnd) const
    {
        if (aWire == EWire::VARINT) return Varint(aAt, aEnd);
        if (aWire == EWire::FIXED32) return Fixed(aAt, aEnd, 4);
        if (aWire == EWire::FIXED64) return Fixed(aAt, aEnd, 8);
        Fail("has a field of an unknown kind");
    }

    uint64_t Varint(const char *&aAt, const char *aEnd) const
    {
        uint64_t value = 0;
        for (int shift = 0; shift < 70; shift += 7)
        {
            if (aAt == aEnd) Fail("ends too early");
            const auto byte = uint8_t(*aAt++);
            value |= uint64_t(byte & 0x7F) << shift;
            if (byte < 0x80) return value;
        }
        Fail("has a number that doesn't end");
    }

    uint64_t Fixed(const char *&aAt, const char *aEnd, int aSize) const
    {
        if (aEnd - aAt < aSize) Fail("ends too early");
        uint64_t value = 0;
        for (int place = 0; place < aSize; ++place) value |= uint64_t(uint8_t(*aAt++)) << 8 * place;
        return value;
    }

    [[noreturn]] void Fail(const char *aReason) const { throw Malformed(mSchema.Name() + " " + aReason); }

    const Schema &mSchema;
    const char *mAt, *mEnd;
    const char *mPacked = nullptr, *mPackedEnd = nullptr; // what is left of a packed list
    size_t mNext = 0;                                     // of the fields

    const Field *mField = nullptr;
    uint64_t mNumber = 0;
    std::string_view mText, mRaw;
};
}
