#pragma once

#include "engine/core/Value.h"

#include <string>

namespace Quillmark::Net
{
/// What a server says, without its wrapping.
struct Message
{
    uint32_t Time = 0; // the server's, in seconds; 0 if it doesn't tell
    std::string Token;
    Engine::Bytes Payload;
    int32_t ErrCode = 0;
    std::string ErrMsg;
    uint32_t Handle = 0; // that the caller gave the call
    std::string Method;
    uint32_t Seq = 0;
    int32_t IsResponse = 0;
    /// False if the message was damaged. Then only what came before the damage is here.
    bool IsWhole = true;
};

/// Wraps calls for the server, and unwraps its messages.
class ISerializer
{
public:
    virtual ~ISerializer() = default;
    virtual Message Deserialize(std::string_view aPayload) = 0;
    virtual std::string Serialize(uint32_t aHandle, const std::string &aMethod, std::string_view aPayload) = 0;
    /// Given by the server, and sent along with each call.
    virtual std::string GetToken() const = 0;
    virtual void SetToken(const std::string &aToken) = 0;
};
}
