#include "native/modules/Messages.h"

#include <algorithm>
#include <google/protobuf/descriptor.h>
#include <google/protobuf/descriptor.pb.h>
#include <google/protobuf/descriptor_database.h>
#include <stdexcept>

// What the compiler of the .proto files says of them, as it stands in its output.
asm(R"(
    .section .rodata
messageDescriptions:
    .incbin ")" MESSAGE_DESCRIPTIONS R"("
messageDescriptionsEnd:
    .previous
)");
extern "C"
{
    __attribute__((visibility("hidden"))) extern const char messageDescriptions[], messageDescriptionsEnd[];
}

namespace Native
{
namespace
{
/// Kept apart from the pool of the generated classes, which the program may have too. It builds only what is asked for.
struct Catalogue
{
    google::protobuf::SimpleDescriptorDatabase Files;
    google::protobuf::DescriptorPool Pool{&Files};

    Catalogue()
    {
        google::protobuf::FileDescriptorSet set;
        if (!set.ParseFromArray(messageDescriptions, int(messageDescriptionsEnd - messageDescriptions)))
            throw std::logic_error("the descriptions of the messages are damaged");
        for (const auto &file : set.file()) Files.Add(file);
    }

    static Catalogue &Instance()
    {
        static Catalogue catalogue;
        return catalogue;
    }
};

/// By the whole name, or by what follows "pb.".
template <auto Find>
const auto &Named(std::string_view aName, const char *aKind)
{
    const auto &pool = Catalogue::Instance().Pool;
    const std::string name(aName);
    const auto *found = (pool.*Find)("pb." + name);
    if (!found) found = (pool.*Find)(name);
    return found ? *found : throw std::invalid_argument(std::string("there is no ") + aKind + " \"" + name + '"');
}
}

const google::protobuf::Descriptor &Messages::Find(std::string_view aName)
{
    return Named<&google::protobuf::DescriptorPool::FindMessageTypeByName>(aName, "message");
}

const google::protobuf::EnumDescriptor &Messages::FindEnum(std::string_view aName)
{
    return Named<&google::protobuf::DescriptorPool::FindEnumTypeByName>(aName, "enumeration");
}

std::vector<std::string> Messages::Names()
{
    std::vector<std::string> names;
    Catalogue::Instance().Files.FindAllMessageNames(&names);
    std::ranges::sort(names);
    return names;
}
}
