/*
 * Checks Protocol::Encode and Protocol::Decode against the protobuf library, through descriptors
 * and reflection instead of generated classes. Messages loads the descriptions of the types and
 * hands out empty prototypes; Fill puts random values into a new message, and ExpectAgreement
 * passes it between both codecs in both directions. The other tests do the same for a message made
 * of number types, fix exact bytes, and cut an encoded message short.
 */
#include "protocol/Codec.h"

#include "engine/coding/Hex.h"
#include "protocol/Reader.h"

#include <fstream>
#include <google/protobuf/descriptor.pb.h>
#include <google/protobuf/descriptor_database.h>
#include <google/protobuf/dynamic_message.h>
#include <google/protobuf/text_format.h>
#include <google/protobuf/util/message_differencer.h>
#include <gtest/gtest.h>
#include <random>

using namespace google::protobuf;

namespace
{
/// Makes messages of all kinds that there are.
class Messages
{
public:
    Messages()
    {
        std::ifstream descriptions(DESCRIPTIONS, std::ios::binary);
        EXPECT_TRUE(mFiles.ParseFromIstream(&descriptions));
        for (const auto &file : mFiles.file()) mDatabase.Add(file);
    }

    const FileDescriptorSet &Files() const { return mFiles; }
    const Message &Fresh(const std::string &aName)
    {
        const Descriptor *type = mPool.FindMessageTypeByName(aName);
        return type ? *mFactory.GetPrototype(type) : throw std::invalid_argument(aName);
    }
    std::unique_ptr<Message> Read(const std::string &aName, const std::string &aText)
    {
        std::unique_ptr<Message> message(Fresh(aName).New());
        TextFormat::Parser parser;
        parser.AllowPartialMessage(true);
        EXPECT_TRUE(parser.ParseFromString(aText, message.get())) << aText;
        return message;
    }

private:
    FileDescriptorSet mFiles;
    SimpleDescriptorDatabase mDatabase;
    // The pool reads from the database, and the factory's messages use the pool's types. Members
    // are destroyed in reverse, so this order keeps each alive for as long as it is needed.
    DescriptorPool mPool{&mDatabase};
    DynamicMessageFactory mFactory;
};

Messages &All()
{
    static Messages messages; // as long as the codec knows them
    return messages;
}

// The seed is fixed, but the tests share the generator: one that runs alone may draw other values
// than after the others.
std::mt19937 chance(7);

// Descends into message fields as well. The depth ends this for types that contain themselves:
// messages at depth 3 still get values, but no messages of their own.
void Fill(Message &aMessage, int aDepth)
{
    const Descriptor &type = *aMessage.GetDescriptor();
    const Reflection &reflection = *aMessage.GetReflection();
    for (int place = 0; place < type.field_count(); ++place)
    {
        const FieldDescriptor *field = type.field(place);
        const bool isRepeated = field->is_repeated();
        const auto put = [&](auto aSet, auto aAdd, auto aValue)
        { (reflection.*(isRepeated ? aAdd : aSet))(&aMessage, field, aValue); };
        // 32 random bits at the top, moved down by 0 to 63 places, give large and small numbers
        // alike, and so varints of many lengths: after 40 places the number is below 2^24, after
        // 63 it is 0 or 1. It is drawn once for each field, so two elements of a repeated field
        // are equal.
        const uint64_t number = uint64_t(chance()) << 32 >> chance() % 64;
        // A repeated field gets none to two elements; a single one is set in three of four cases.
        // Required fields can stay unset too, hence the partial variants in ExpectAgreement.
        for (size_t count = isRepeated ? chance() % 3 : chance() % 4 > 0; count; --count) switch (field->cpp_type())
            {
            case FieldDescriptor::CPPTYPE_INT32:
                put(&Reflection::SetInt32, &Reflection::AddInt32, int32_t(number));
                break;
            case FieldDescriptor::CPPTYPE_UINT32:
                put(&Reflection::SetUInt32, &Reflection::AddUInt32, uint32_t(number));
                break;
            case FieldDescriptor::CPPTYPE_INT64:
                // Mostly negative: 5 becomes -5, which takes ten bytes as a plain varint.
                put(&Reflection::SetInt64, &Reflection::AddInt64, -int64_t(number));
                break;
            case FieldDescriptor::CPPTYPE_UINT64: put(&Reflection::SetUInt64, &Reflection::AddUInt64, ~number); break;
            case FieldDescriptor::CPPTYPE_FLOAT:
                put(&Reflection::SetFloat, &Reflection::AddFloat, float(number));
                break;
            case FieldDescriptor::CPPTYPE_DOUBLE:
                put(&Reflection::SetDouble, &Reflection::AddDouble, 1 / double(number + 1));
                break;
            case FieldDescriptor::CPPTYPE_BOOL:
                put(&Reflection::SetBool, &Reflection::AddBool, bool(number % 2));
                break;
            case FieldDescriptor::CPPTYPE_ENUM:
                put(&Reflection::SetEnum, &Reflection::AddEnum,
                    field->enum_type()->value(int(number % uint64_t(field->enum_type()->value_count()))));
                break;
            case FieldDescriptor::CPPTYPE_STRING:
                // Up to 299 letters; from 128 on, the length itself takes two bytes.
                put(&Reflection::SetString, &Reflection::AddString, std::string(number % 300, 'a'));
                break;
            case FieldDescriptor::CPPTYPE_MESSAGE:
                if (aDepth < 3)
                    Fill(isRepeated ? *reflection.AddMessage(&aMessage, field)
                                    : *reflection.MutableMessage(&aMessage, field),
                         aDepth + 1);
            }
    }
}

/// That the library reads what we write, and we what it writes.
void ExpectAgreement(const Message &aFresh)
{
    const std::string name = aFresh.GetTypeName();
    const std::unique_ptr<Message> filled(aFresh.New()), theirs(aFresh.New()), ours(aFresh.New()), passed(aFresh.New());
    Fill(*filled, 0);
    const std::string bytes = Protocol::Encode(*filled);
    // The library reads our bytes, we read the library's, and what passes through our codec both
    // ways must give the same bytes again.
    ASSERT_TRUE(theirs->ParsePartialFromString(bytes)) << name;
    Protocol::Decode(filled->SerializePartialAsString(), *ours);
    Protocol::Decode(bytes, *passed);
    EXPECT_EQ(Protocol::Encode(*passed), bytes) << name;
    // Where a field was set to its default, they differ in whether it was set, but not in its value.
    util::MessageDifferencer differences;
    differences.set_message_field_comparison(util::MessageDifferencer::EQUIVALENT);
    EXPECT_TRUE(differences.Compare(*filled, *theirs)) << name;
    EXPECT_TRUE(differences.Compare(*filled, *ours)) << name;
}
}

TEST(Codec, AgreesWithTheLibraryOnEveryMessage)
{
    int count = 0;
    for (const auto &file : All().Files().file())
        for (const auto &message : file.message_type())
        {
            // Only types at the top level of a file are listed here; nested ones come in as
            // fields.
            ExpectAgreement(All().Fresh(file.package() + "." + message.name()));
            ++count;
        }
    // With an empty set of descriptions the loops would compare nothing and still pass.
    EXPECT_GT(count, 1000);
}

TEST(Codec, KnowsEveryKindOfNumber)
{
    FileDescriptorProto file;
    file.set_name("numbers.proto");
    DescriptorProto &message = *file.add_message_type();
    message.set_name("Numbers");
    for (const auto label : {FieldDescriptorProto::LABEL_OPTIONAL, FieldDescriptorProto::LABEL_REPEATED})
        for (const auto type :
             {FieldDescriptorProto::TYPE_INT32, FieldDescriptorProto::TYPE_SINT32, FieldDescriptorProto::TYPE_SFIXED32,
              FieldDescriptorProto::TYPE_UINT32, FieldDescriptorProto::TYPE_FIXED32, FieldDescriptorProto::TYPE_INT64,
              FieldDescriptorProto::TYPE_SINT64, FieldDescriptorProto::TYPE_SFIXED64, FieldDescriptorProto::TYPE_UINT64,
              FieldDescriptorProto::TYPE_FIXED64, FieldDescriptorProto::TYPE_BOOL, FieldDescriptorProto::TYPE_FLOAT,
              FieldDescriptorProto::TYPE_DOUBLE})
        {
            FieldDescriptorProto &field = *message.add_field();
            // The field is already added, so the numbers begin at 1 and reach 26, for 13 types
            // with two labels. From 16 on, a tag takes two bytes.
            field.set_number(message.field_size());
            field.set_name("n" + std::to_string(field.number()));
            field.set_type(type);
            field.set_label(label);
        }
    static DescriptorPool pool; // as long as the codec knows the message
    DynamicMessageFactory factory;
    const Message &fresh = *factory.GetPrototype(pool.BuildFile(file)->message_type(0));
    for (int round = 0; round < 20; ++round) ExpectAgreement(fresh);
}

TEST(Codec, WritesByTheServersRules)
{
    const auto encoded = [](const char *aName, const char *aText)
    { return Engine::ToHex(Protocol::Encode(*All().Read(aName, aText))); };
    // 2a is field 5 with a length, and 00 that length: the empty text is written, the status is
    // not.
    EXPECT_EQ(encoded("pb.THallMemberInfo", "ReadyStatus: HALL_MEMBER_STATUS_NOREADY InfoData: ''"), "2a00");
    // Fields 1 and 7 are written as 0 although the text sets neither; 2803 is field 5 with the
    // value 3, and 4200 is field 8 as an empty message.
    EXPECT_EQ(encoded("pb.TBattleArgs", "BehaviorIdArr: 3 ExtraOption {}"), "0800280338004200");
    EXPECT_EQ(encoded("pb.GuardInfo", ""), "1800"); // though 0 is no member
}

TEST(Codec, KeepsWhatCameBeforeAFault)
{
    const auto response = All().Read("pb_vesper.TResponse", "Err: 5 ErrMsg: 'why' Ret: 'result'");
    const std::string whole = Protocol::Encode(*response);
    response->Clear();
    // Without the last byte, Ret announces six bytes but has five. Decode must throw, keep the
    // fields read before it, and leave Ret unset rather than cut.
    EXPECT_THROW(Protocol::Decode(std::string_view(whole).substr(0, whole.size() - 1), *response), Protocol::Malformed);
    EXPECT_EQ(response->ShortDebugString(), "Err: 5 ErrMsg: \"why\"");
}
