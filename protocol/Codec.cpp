/*
 * Turns Protobuf messages into bytes and back by reflection, led by the fields of the message's
 * schema. Encode has Write go through the fields and append to one Writer, and Decode has Read put
 * what a Reader finds into the message; both Write and Read call themselves for embedded messages.
 * Numbers pass as 64 bits whatever their type, with NumberOf and Put as each other's reverse.
 */
#include "protocol/Codec.h"

#include "protocol/Reader.h"
#include "protocol/Writer.h"

#include <bit>
#include <google/protobuf/io/coded_stream.h>
#include <google/protobuf/message.h>
#include <google/protobuf/unknown_field_set.h>

using google::protobuf::FieldDescriptor;
using google::protobuf::Message;
using google::protobuf::Reflection;

namespace Protocol
{
namespace
{
constexpr int SINGLE = -1; // in place of an item's place in a list

// Reflection has one getter for single fields and another, which also takes a place, for lists:
// callers name both, and aPlace chooses.
template <class Single, class Item>
auto Get(const Message &aMessage, const Field &aField, int aPlace, Single aSingle, Item aItem)
{
    const Reflection &reflection = *aMessage.GetReflection();
    return aPlace == SINGLE ? (reflection.*aSingle)(aMessage, aField.Descriptor)
                            : (reflection.*aItem)(aMessage, aField.Descriptor, aPlace);
}

// Only for number fields, since whatever no case names is read as a double.
uint64_t NumberOf(const Message &aMessage, const Field &aField, int aPlace)
{
    using R = Reflection;
    const auto get = [&](auto aSingle, auto aItem) { return Get(aMessage, aField, aPlace, aSingle, aItem); };
    switch (aField.Value)
    {
    // By way of int64_t the sign is kept: -1 becomes 64 set bits, of which Put takes the lower 32,
    // again -1.
    case EValue::INT32: return uint64_t(int64_t(get(&R::GetInt32, &R::GetRepeatedInt32)));
    case EValue::UINT32: return get(&R::GetUInt32, &R::GetRepeatedUInt32);
    case EValue::INT64: return uint64_t(get(&R::GetInt64, &R::GetRepeatedInt64));
    case EValue::UINT64: return get(&R::GetUInt64, &R::GetRepeatedUInt64);
    case EValue::BOOL: return get(&R::GetBool, &R::GetRepeatedBool);
    case EValue::ENUM: return uint64_t(int64_t(get(&R::GetEnumValue, &R::GetRepeatedEnumValue)));
    // The bits are kept, not the value: 1.0f becomes 0x3F800000, where a plain conversion would
    // give 1.
    case EValue::FLOAT: return std::bit_cast<uint32_t>(get(&R::GetFloat, &R::GetRepeatedFloat));
    default: return std::bit_cast<uint64_t>(get(&R::GetDouble, &R::GetRepeatedDouble));
    }
}

void Write(const Message &aMessage, Writer &aWriter)
{
    const Reflection &reflection = *aMessage.GetReflection();
    // Reflection returns a reference either to the message's own string or to this buffer, so each
    // text must be written before the next is fetched.
    std::string room;
    const auto writeMessage = [&](const Field &aField, const Message &aEmbedded)
    {
        const size_t begin = aWriter.Begin(aField);
        Write(aEmbedded, aWriter);
        aWriter.End(begin);
    };

    for (const Field &field : Schema::Of(*aMessage.GetDescriptor()).Fields())
    {
        const FieldDescriptor *descriptor = field.Descriptor;
        if (field.IsRepeated)
        {
            for (int place = 0; place < reflection.FieldSize(aMessage, descriptor); ++place)
                if (field.IsNumber()) aWriter.NumberItem(field, NumberOf(aMessage, field, place));
                else if (field.Value != EValue::MESSAGE)
                    aWriter.TextItem(field, reflection.GetRepeatedStringReference(aMessage, descriptor, place, &room));
                else writeMessage(field, reflection.GetRepeatedMessage(aMessage, descriptor, place));
        }
        else if (!reflection.HasField(aMessage, descriptor))
        {
            // Protobuf's own parsers refuse a message that lacks a required field, so the default
            // stands in for it. Read turns that back into an unset field.
            if (field.IsRequired && field.IsNumber()) aWriter.Number(field, field.Default);
        }
        else if (field.IsNumber()) aWriter.Number(field, NumberOf(aMessage, field, SINGLE));
        else if (field.Value != EValue::MESSAGE)
            aWriter.Text(field, reflection.GetStringReference(aMessage, descriptor, &room));
        else writeMessage(field, reflection.GetMessage(aMessage, descriptor));
    }

    const auto &unknown = reflection.GetUnknownFields(aMessage);
    if (unknown.empty()) return;
    // These fields carry their own tags, so they go out as they are, behind the known ones.
    unknown.SerializeToString(&room);
    aWriter.Raw(room);
}

void Put(Message &aMessage, const Field &aField, uint64_t aNumber)
{
    using R = Reflection;
    // Setters and adders take the same arguments, so one call serves both. List items are appended
    // in the order in which they come.
    const auto put = [&](auto aSet, auto aAdd, auto aValue)
    { (aMessage.GetReflection()->*(aField.IsRepeated ? aAdd : aSet))(&aMessage, aField.Descriptor, aValue); };
    switch (aField.Value)
    {
    case EValue::INT32: return put(&R::SetInt32, &R::AddInt32, int32_t(aNumber));
    case EValue::UINT32: return put(&R::SetUInt32, &R::AddUInt32, uint32_t(aNumber));
    case EValue::INT64: return put(&R::SetInt64, &R::AddInt64, int64_t(aNumber));
    case EValue::UINT64: return put(&R::SetUInt64, &R::AddUInt64, aNumber);
    case EValue::BOOL: return put(&R::SetBool, &R::AddBool, aNumber != 0);
    case EValue::ENUM: return put(&R::SetEnumValue, &R::AddEnumValue, int32_t(aNumber));
    case EValue::FLOAT: return put(&R::SetFloat, &R::AddFloat, std::bit_cast<float>(uint32_t(aNumber)));
    default: return put(&R::SetDouble, &R::AddDouble, std::bit_cast<double>(aNumber));
    }
}

void Read(const Schema &aSchema, std::string_view aBytes, Message &aMessage, int aDepth)
{
    // Each level of embedding costs a call, so the limit keeps deep nesting from using up the
    // stack. What was read before the throw stays in the message.
    if (aDepth > Reader::DEEPEST) throw Malformed(aSchema.Name() + " lies too deep in other messages");
    const Reflection &reflection = *aMessage.GetReflection();
    for (Reader reader(aSchema, aBytes); reader.Next();)
    {
        const Field *field = reader.Current();
        if (!field)
        {
            // The stream is parsed as whole fields, so Raw has to hold the tag along with the
            // value.
            google::protobuf::io::CodedInputStream raw(reinterpret_cast<const uint8_t *>(reader.Raw().data()),
                                                       int(reader.Raw().size()));
            reflection.MutableUnknownFields(&aMessage)->MergeFromCodedStream(&raw);
        }
        // Zero is "not set yet", for which enumerations may lack a member.
        else if (field->IsRequired && field->IsNumber() && reader.Number() == field->Default)
            reflection.ClearField(&aMessage, field->Descriptor);
        else if (field->IsNumber()) Put(aMessage, *field, reader.Number());
        else if (field->Value != EValue::MESSAGE)
            (reflection.*(field->IsRepeated ? &Reflection::AddString : &Reflection::SetString))(
                &aMessage, field->Descriptor, std::string(reader.Text()));
        else
        {
            // A single field that comes twice is merged into one message, as Protobuf demands,
            // while in a list each is a new item.
            Message *embedded = field->IsRepeated ? reflection.AddMessage(&aMessage, field->Descriptor)
                                                  : reflection.MutableMessage(&aMessage, field->Descriptor);
            Read(*field->Message, reader.Text(), *embedded, aDepth + 1);
        }
    }
}
}

std::string Encode(const Message &aMessage)
{
    Writer writer;
    Write(aMessage, writer);
    return std::string(writer.Bytes());
}

void Decode(std::string_view aBytes, Message &aMessage)
{
    // The message is not cleared first: fields that the bytes lack keep their values, and lists
    // grow at their end.
    Read(Schema::Of(*aMessage.GetDescriptor()), aBytes, aMessage, 0);
}
}
