#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace google::protobuf
{
class Descriptor;
class EnumDescriptor;
}

namespace Native
{
/// All messages of the game, by name. Those of the package "pb" may go without it: "TArgLogin", "TDrawArg.EDrawType".
class Messages
{
public:
    /// Throw `std::invalid_argument` if there is none of that name.
    static const google::protobuf::Descriptor &Find(std::string_view aName);
    static const google::protobuf::EnumDescriptor &FindEnum(std::string_view aName);

    /// In full, in the order of the alphabet.
    static std::vector<std::string> Names();
};
}
