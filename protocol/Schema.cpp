#include "protocol/Schema.h"

#include <algorithm>
#include <bit>
#include <google/protobuf/descriptor.h>
#include <map>
#include <memory>
#include <mutex>
#include <stdexcept>

using google::protobuf::Descriptor;
using google::protobuf::FieldDescriptor;

namespace Protocol
{
namespace
{
EValue ValueOf(const FieldDescriptor &aField)
{
    switch (aField.type())
    {
    case FieldDescriptor::TYPE_INT32:
    case FieldDescriptor::TYPE_SINT32:
    case FieldDescriptor::TYPE_SFIXED32: return EValue::INT32;
    case FieldDescriptor::TYPE_UINT32:
    case FieldDescriptor::TYPE_FIXED32: return EValue::UINT32;
    case FieldDescriptor::TYPE_INT64:
    case FieldDescriptor::TYPE_SINT64:
    case FieldDescriptor::TYPE_SFIXED64: return EValue::INT64;
    case FieldDescriptor::TYPE_UINT64:
    case FieldDescriptor::TYPE_FIXED64: return EValue::UINT64;
    case FieldDescriptor::TYPE_BOOL: return EValue::BOOL;
    case FieldDescriptor::TYPE_ENUM: return EValue::ENUM;
    case FieldDescriptor::TYPE_FLOAT: return EValue::FLOAT;
    case FieldDescriptor::TYPE_DOUBLE: return EValue::DOUBLE;
    case FieldDescriptor::TYPE_STRING: return EValue::STRING;
    case FieldDescriptor::TYPE_BYTES: return EValue::BYTES;
    case FieldDescriptor::TYPE_MESSAGE: return EValue::MESSAGE;
    case FieldDescriptor::TYPE_GROUP: break;
    }
    throw std::logic_error(aField.full_name() + " is a group, which the protocol doesn't use: make it a message");
}

EWire WireOf(const FieldDescriptor &aField)
{
    switch (aField.type())
    {
    case FieldDescriptor::TYPE_FLOAT:
    case FieldDescriptor::TYPE_FIXED32:
    case FieldDescriptor::TYPE_SFIXED32: return EWire::FIXED32;
    case FieldDescriptor::TYPE_DOUBLE:
    case FieldDescriptor::TYPE_FIXED64:
    case FieldDescriptor::TYPE_SFIXED64: return EWire::FIXED64;
    case FieldDescriptor::TYPE_STRING:
    case FieldDescriptor::TYPE_BYTES:
    case FieldDescriptor::TYPE_MESSAGE: return EWire::BYTES;
    default: return EWire::VARINT;
    }
}

uint64_t DefaultOf(const FieldDescriptor &aField)
{
    if (aField.is_required()) return 0; // for enumerations the library would say the first member
    switch (aField.cpp_type())
    {
    case FieldDescriptor::CPPTYPE_INT32: return uint64_t(int64_t(aField.default_value_int32()));
    case FieldDescriptor::CPPTYPE_UINT32: return aField.default_value_uint32();
    case FieldDescriptor::CPPTYPE_INT64: return uint64_t(aField.default_value_int64());
    case FieldDescriptor::CPPTYPE_UINT64: return aField.default_value_uint64();
    case FieldDescriptor::CPPTYPE_BOOL: return aField.default_value_bool();
    case FieldDescriptor::CPPTYPE_ENUM: return uint64_t(int64_t(aField.default_value_enum()->number()));
    case FieldDescriptor::CPPTYPE_FLOAT: return std::bit_cast<uint32_t>(aField.default_value_float());
    case FieldDescriptor::CPPTYPE_DOUBLE: return std::bit_cast<uint64_t>(aField.default_value_double());
    default: return 0;
    }
}

std::recursive_mutex mutex;
std::map<const Descriptor *, std::unique_ptr<Schema>> schemas;
}

const Schema &Schema::Of(const Descriptor &aDescriptor)
{
    std::lock_guard lock(mutex);
    std::unique_ptr<Schema> &schema = schemas[&aDescriptor];
    if (schema) return *schema;
    schema.reset(new Schema(aDescriptor));
    for (Field &field : schema->mFields) // only now, since messages may hold themselves
        if (field.Value == EValue::MESSAGE) field.Message = &Of(*field.Descriptor->message_type());
    return *schema;
}

Schema::Schema(const Descriptor &aDescriptor) : mName(aDescriptor.full_name())
{
    std::vector<const FieldDescriptor *> descriptors;
    for (int place = 0; place < aDescriptor.field_count(); ++place) descriptors.push_back(aDescriptor.field(place));
    std::ranges::sort(descriptors, {}, &FieldDescriptor::number);
    for (const FieldDescriptor *descriptor : descriptors)
    {
        const FieldDescriptor &field = *descriptor;
        const EValue value = ValueOf(field);
        const bool hasText = field.cpp_type() == FieldDescriptor::CPPTYPE_STRING;
        mFields.push_back(
            {.Name = field.name(),
             .Number = uint32_t(field.number()),
             .Value = value,
             .Wire = WireOf(field),
             .IsZigzag = field.type() == FieldDescriptor::TYPE_SINT32 || field.type() == FieldDescriptor::TYPE_SINT64,
             .IsRequired = field.is_required(),
             .IsRepeated = field.is_repeated(),
             .Default = DefaultOf(field),
             .DefaultText = hasText ? field.default_value_string() : std::string(),
             .Message = nullptr,
             .Descriptor = descriptor});
    }
}

const Field *Schema::Find(uint32_t aNumber) const
{
    const auto field = std::ranges::lower_bound(mFields, aNumber, {}, &Field::Number);
    return field != mFields.end() && field->Number == aNumber ? &*field : nullptr;
}

const Field *Schema::Find(std::string_view aName) const
{
    const auto field = std::ranges::find(mFields, aName, &Field::Name);
    return field != mFields.end() ? &*field : nullptr;
}
}
