#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace google::protobuf
{
class Descriptor;
class FieldDescriptor;
}

namespace Protocol
{
enum class EValue : uint8_t
{
    INT32,
    UINT32,
    INT64,
    UINT64,
    BOOL,
    ENUM,
    FLOAT,
    DOUBLE,
    STRING,
    BYTES,
    MESSAGE,
};

/// What stands before a value on the wire tells a reader how long it is, whether or not he knows the field.
enum class EWire : uint8_t
{
    VARINT = 0,
    FIXED64 = 1,
    BYTES = 2,
    FIXED32 = 5,
};

class Schema;

/// A field of a message as the codec needs it.
///
/// Numbers of all kinds are handled as 64 bits: whole ones widened with their sign, and the patterns of floats.
struct Field
{
    std::string Name;
    uint32_t Number;
    EValue Value;
    EWire Wire;
    /// On the wire, the sign is the lowest bit, so that small negative numbers are short.
    bool IsZigzag;
    bool IsRequired;
    bool IsRepeated;
    /// What it is as long as nobody sets it. Messages and byte strings are absent then, and required texts too.
    uint64_t Default;
    std::string DefaultText;
    /// Of embedded messages.
    const Schema *Message;
    const google::protobuf::FieldDescriptor *Descriptor;

    uint32_t Key() const { return Number << 3 | uint32_t(Wire); }
    bool IsNumber() const { return Value < EValue::STRING; }
};

/// A message's fields in the order in which they are written.
class Schema
{
public:
    /// Made on first need, and kept as long as the program runs; so must the descriptor be. From any thread.
    static const Schema &Of(const google::protobuf::Descriptor &aDescriptor);

    Schema(const Schema &) = delete;

    /// With its package: "pb.TArgLogin".
    const std::string &Name() const { return mName; }
    const std::vector<Field> &Fields() const { return mFields; }
    /// None if it has no such field.
    const Field *Find(uint32_t aNumber) const;
    const Field *Find(std::string_view aName) const;

private:
    explicit Schema(const google::protobuf::Descriptor &aDescriptor);

    std::string mName;
    std::vector<Field> mFields;
};
}
