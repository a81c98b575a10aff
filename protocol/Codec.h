#pragma once

#include <string>
#include <string_view>

namespace google::protobuf
{
class Message;
}

/// Messages as the game's servers write and read them. That is not quite what the generated classes do by themselves:
/// fields that hold their default are left out, required ones are always written, and nobody insists on them when
/// reading. So nothing but this turns messages into bytes and back. (Scripts have the same as the module "pb".)
namespace Protocol
{
std::string Encode(const google::protobuf::Message &aMessage);

/// Adds what the bytes hold to the message. Throws `Malformed`; then the fields before the fault are there.
void Decode(std::string_view aBytes, google::protobuf::Message &aMessage);
}
