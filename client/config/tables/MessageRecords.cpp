/*
 * Reads and writes protobuf messages through their reflection, so that tables and files need no
 * code for each kind of message. RecordType::Of keeps one MessageRecords per descriptor, and its
 * members are the descriptor's fields in the same order, so a member's index is also its field's.
 * Get and Set choose the Read or Write that suits the type inside a MemberValue, and these find
 * reflection's function through Access.
 */
#include "client/config/tables/RecordType.h"

#include "protocol/Codec.h"

#include <google/protobuf/descriptor.h>
#include <google/protobuf/message.h>
#include <map>
#include <mutex>

using google::protobuf::FieldDescriptor;
using google::protobuf::Message;
using google::protobuf::Reflection;

namespace Quillmark::Framework::Config
{
namespace
{
EMemberKind ScalarOf(const FieldDescriptor &aField)
{
    switch (aField.type())
    {
    case FieldDescriptor::TYPE_INT32:
    case FieldDescriptor::TYPE_SINT32:
    case FieldDescriptor::TYPE_SFIXED32: return EMemberKind::INT;
    case FieldDescriptor::TYPE_FLOAT: return EMemberKind::FLOAT;
    case FieldDescriptor::TYPE_STRING: return EMemberKind::STRING;
    default: return EMemberKind::OTHER;
    }
}

/// Messages have no lists of lists: rows are a list of messages that hold nothing but a list.
EMemberKind KindOf(const FieldDescriptor &aField)
{
    const bool isMessage = aField.cpp_type() == FieldDescriptor::CPPTYPE_MESSAGE;
    const auto *row =
        isMessage && aField.message_type()->field_count() == 1 ? aField.message_type()->field(0) : nullptr;
    // A message is looked into only if its single field is repeated. With two fields, or one that
    // isn't repeated, the field is judged as a message and ends as OTHER.
    const EMemberKind scalar = ScalarOf(row && row->is_repeated() ? *row : aField);
    if (scalar == EMemberKind::OTHER || (isMessage && !aField.is_repeated())) return EMemberKind::OTHER;
    // Kinds follow each other as one value, array, rows: a repeated float is 3 + 1, FLOAT_ARRAY,
    // and a repeated message that holds only a repeated int32 is 0 + 2, INT_ROWS.
    return EMemberKind(int32_t(scalar) + (isMessage ? 2 : aField.is_repeated() ? 1 : 0));
}

std::vector<RecordType::Member> MembersOf(const google::protobuf::Descriptor &aMessage)
{
    std::vector<RecordType::Member> members;
    for (int i = 0; i < aMessage.field_count(); ++i)
        members.push_back({aMessage.field(i)->name(), KindOf(*aMessage.field(i))});
    return members;
}

// Names reflection's functions for a C++ type, so that one template serves int32_t, float and
// std::string.
template <class T>
struct Access;
template <>
struct Access<int32_t>
{
    static constexpr auto GET = &Reflection::GetInt32;
    static constexpr auto GET_ITEM = &Reflection::GetRepeatedInt32;
    static constexpr auto SET = &Reflection::SetInt32;
    static constexpr auto ADD = &Reflection::AddInt32;
};
template <>
struct Access<float>
{
    static constexpr auto GET = &Reflection::GetFloat;
    static constexpr auto GET_ITEM = &Reflection::GetRepeatedFloat;
    static constexpr auto SET = &Reflection::SetFloat;
    static constexpr auto ADD = &Reflection::AddFloat;
};
template <>
struct Access<std::string>
{
    static constexpr auto GET = &Reflection::GetString;
    static constexpr auto GET_ITEM = &Reflection::GetRepeatedString;
    static constexpr auto SET = &Reflection::SetString;
    static constexpr auto ADD = &Reflection::AddString;
};

template <class T>
void Read(const Message &aMessage, const FieldDescriptor &aField, T &aValue)
{
    aValue = (aMessage.GetReflection()->*Access<T>::GET)(aMessage, &aField);
}

template <class T>
void Read(const Message &aMessage, const FieldDescriptor &aField, std::vector<T> &aArray)
{
    const Reflection &reflection = *aMessage.GetReflection();
    // Resizing instead of starting anew lets a room that is used again keep its memory.
    aArray.resize(size_t(reflection.FieldSize(aMessage, &aField)));
    for (size_t i = 0; i < aArray.size(); ++i) aArray[i] = (reflection.*Access<T>::GET_ITEM)(aMessage, &aField, int(i));
}

template <class T>
void Read(const Message &aMessage, const FieldDescriptor &aField, Rows<T> &aRows)
{
    const Reflection &reflection = *aMessage.GetReflection();
    aRows.resize(size_t(reflection.FieldSize(aMessage, &aField)));
    // Each row is a message whose only field goes through the overload for arrays; KindOf has made
    // sure of that shape.
    for (size_t i = 0; i < aRows.size(); ++i)
        Read(reflection.GetRepeatedMessage(aMessage, &aField, int(i)), *aField.message_type()->field(0), aRows[i]);
}

template <class T>
void Write(Message &aMessage, const FieldDescriptor &aField, T &aValue)
{
    (aMessage.GetReflection()->*Access<T>::SET)(&aMessage, &aField, std::move(aValue));
}

template <class T>
void Write(Message &aMessage, const FieldDescriptor &aField, std::vector<T> &aArray)
{
    const Reflection &reflection = *aMessage.GetReflection();
    // ADD appends, so without this the new values would follow the old ones. An empty array leaves
    // the field empty.
    reflection.ClearField(&aMessage, &aField);
    for (T &value : aArray) (reflection.*Access<T>::ADD)(&aMessage, &aField, std::move(value));
}

template <class T>
void Write(Message &aMessage, const FieldDescriptor &aField, Rows<T> &aRows)
{
    const Reflection &reflection = *aMessage.GetReflection();
    reflection.ClearField(&aMessage, &aField);
    // An empty row still adds its message, so the number of rows is kept.
    for (std::vector<T> &row : aRows)
        Write(*reflection.AddMessage(&aMessage, &aField), *aField.message_type()->field(0), row);
}

/// Records that are messages of the protocol.
class MessageRecords : public RecordType
{
public:
    // The type owns an empty message of the same kind, so the one handed in need not stay, only
    // its descriptor.
    explicit MessageRecords(const Message &aEmpty)
        : RecordType(aEmpty.GetDescriptor()->name(), MembersOf(*aEmpty.GetDescriptor())), mEmpty(aEmpty.New())
    {
    }

    bool IsMessage() const override { return true; }
    // The pointer is a Message before its type is dropped, so the address fits the casts in the
    // other methods and the right destructor runs.
    std::shared_ptr<void> Make() const override { return std::shared_ptr<Message>(mEmpty->New()); }

    MemberView Get(const void *aRecord, size_t aMember, MemberValue &aRoom) const override
    {
        const auto &message = *static_cast<const Message *>(aRecord);
        const EMemberKind kind = Members()[aMember].Kind;
        // A room left from the last record is used again if it already has the kind. OTHER never
        // matches, and NewValue throws for it.
        if (aRoom.index() != size_t(kind)) aRoom = NewValue(kind);
        std::visit([&](auto &aHeld) { Read(message, FieldOf(aMember), aHeld); }, aRoom);
        return MemberView(aRoom);
    }
    void *Place(void *, size_t) const override { return nullptr; }
    void Set(void *aRecord, size_t aMember, MemberValue aValue) const override
    {
        auto &message = *static_cast<Message *>(aRecord);
        // The value's type chooses the setter. Reflection ends the program if that doesn't suit
        // the field, so callers must keep to the member's kind.
        std::visit([&](auto &aHeld) { Write(message, FieldOf(aMember), aHeld); }, aValue);
    }

    int32_t Id(const void *aRecord) const override
    {
        const auto &message = *static_cast<const Message *>(aRecord);
        const FieldDescriptor &field = IdField();
        const Reflection &reflection = *message.GetReflection();
        int64_t id = 0;
        // This goes by the field's C++ type and not by the member's kind, so the wider and
        // unsigned numbers that are OTHER can be ids too.
        switch (field.cpp_type())
        {
        case FieldDescriptor::CPPTYPE_INT32: return reflection.GetInt32(message, &field);
        case FieldDescriptor::CPPTYPE_INT64: id = reflection.GetInt64(message, &field); break;
        case FieldDescriptor::CPPTYPE_UINT32: id = reflection.GetUInt32(message, &field); break;
        case FieldDescriptor::CPPTYPE_UINT64:
            // Without the limit, 18446744073709551615 would turn into -1 and pass as an id. With
            // it, the number stays too large and is refused below.
            id = int64_t(std::min<uint64_t>(reflection.GetUInt64(message, &field), INT64_MAX));
            break;
        default: throw NoId();
        }
        if (std::in_range<int32_t>(id)) return int32_t(id);
        throw std::out_of_range(Name() + " " + std::to_string(id) + " has an id of more than 32 bits");
    }
    void SetId(void *aRecord, int32_t aId) const override
    {
        auto &message = *static_cast<Message *>(aRecord);
        const FieldDescriptor &field = IdField();
        const Reflection &reflection = *message.GetReflection();
        switch (field.cpp_type())
        {
        case FieldDescriptor::CPPTYPE_INT32: return reflection.SetInt32(&message, &field, aId);
        case FieldDescriptor::CPPTYPE_INT64: return reflection.SetInt64(&message, &field, aId);
        case FieldDescriptor::CPPTYPE_UINT32: return reflection.SetUInt32(&message, &field, uint32_t(aId));
        case FieldDescriptor::CPPTYPE_UINT64: return reflection.SetUInt64(&message, &field, uint64_t(aId));
        default: throw NoId();
        }
    }

    std::string Encode(const void *aRecord) const override
    {
        return Protocol::Encode(*static_cast<const Message *>(aRecord));
    }
    void Decode(std::string_view aBytes, void *aRecord) const override
    {
        // Fields that the bytes leave out are then at their defaults, not at what the record held
        // before. If decoding fails, the former contents are gone too.
        static_cast<Message *>(aRecord)->Clear();
        Protocol::Decode(aBytes, *static_cast<Message *>(aRecord));
    }

private:
    const FieldDescriptor &FieldOf(size_t aMember) const { return *mEmpty->GetDescriptor()->field(int(aMember)); }
    const FieldDescriptor &IdField() const
    {
        // Reflection's functions for single values must not be called on a repeated field.
        if (IdMember() == NONE || FieldOf(IdMember()).is_repeated()) throw NoId();
        return FieldOf(IdMember());
    }

    std::unique_ptr<Message> mEmpty;
};
}

const RecordType &RecordType::Of(const Message &aMessage)
{
    static std::mutex mutex;
    static auto &types = *new std::map<const google::protobuf::Descriptor *, MessageRecords>; // never destroyed
    std::lock_guard lock(mutex);
    // A type is built only for a new descriptor, and a map's entries don't move when others are
    // added. So references handed out earlier stay good, and a kind of message keeps its Number.
    return types.try_emplace(aMessage.GetDescriptor(), aMessage).first->second;
}
}
