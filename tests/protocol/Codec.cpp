#include "protocol/Codec.h"

#include "engine/coding/Hex.h"
#include "protocol/Reader.h"
#include "protocol/data/scene_assets.pb.h"
#include "protocol/envelope.pb.h"
#include "protocol/messages/battle.pb.h"
#include "protocol/messages/teams.pb.h"

#include <fstream>
#include <google/protobuf/descriptor.pb.h>
#include <google/protobuf/dynamic_message.h>
#include <google/protobuf/util/message_differencer.h>
#include <gtest/gtest.h>
#include <random>

using namespace google::protobuf;

namespace
{
std::mt19937 chance(7);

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
        const uint64_t number = uint64_t(chance()) << 32 >> chance() % 64;
        for (size_t count = isRepeated ? chance() % 3 : chance() % 4 > 0; count; --count) switch (field->cpp_type())
            {
            case FieldDescriptor::CPPTYPE_INT32:
                put(&Reflection::SetInt32, &Reflection::AddInt32, int32_t(number));
                break;
            case FieldDescriptor::CPPTYPE_UINT32:
                put(&Reflection::SetUInt32, &Reflection::AddUInt32, uint32_t(number));
                break;
            case FieldDescriptor::CPPTYPE_INT64:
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
    FileDescriptorSet files;
    std::ifstream descriptions(DESCRIPTIONS, std::ios::binary);
    ASSERT_TRUE(files.ParseFromIstream(&descriptions));
    int count = 0;
    for (const auto &file : files.file())
        for (const auto &message : file.message_type())
        {
            const Descriptor *type =
                DescriptorPool::generated_pool()->FindMessageTypeByName(file.package() + "." + message.name());
            ASSERT_TRUE(type) << message.name();
            ExpectAgreement(*MessageFactory::generated_factory()->GetPrototype(type));
            ++count;
        }
    EXPECT_EQ(count, 1288 + 235 + 2);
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
    pb::THallMemberInfo member;
    EXPECT_EQ(member.readystatus(), pb::HALL_MEMBER_STATUS_NOREADY);
    member.set_readystatus(pb::HALL_MEMBER_STATUS_NOREADY);
    member.set_infodata("");
    EXPECT_EQ(Engine::ToHex(Protocol::Encode(member)), "2a00");

    pb::TBattleArgs battle;
    EXPECT_EQ(battle.battletype(), 0);
    battle.add_behavioridarr(3);
    battle.mutable_extraoption();
    EXPECT_EQ(Engine::ToHex(Protocol::Encode(battle)), "0800280338004200");

    EXPECT_EQ(Engine::ToHex(Protocol::Encode(pb::GuardInfo())), "1800"); // though 0 is no member
}

TEST(Codec, KeepsWhatCameBeforeAFault)
{
    pb_vesper::TResponse response;
    response.set_err(5);
    response.set_errmsg("why");
    response.set_ret("result");
    const std::string whole = Protocol::Encode(response);
    response.Clear();
    EXPECT_THROW(Protocol::Decode(std::string_view(whole).substr(0, whole.size() - 1), response), Protocol::Malformed);
    EXPECT_EQ(response.err(), 5);
    EXPECT_EQ(response.errmsg(), "why");
    EXPECT_FALSE(response.has_ret());
}
