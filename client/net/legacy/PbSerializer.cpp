/*
 * Wraps outgoing calls in a request envelope and unpacks responses into a `Message`. The token
 * links the two directions: one that a response brings is stored, and goes out with the requests
 * after it. The lock covers the token alone, so calls that share the request or response object
 * must not overlap.
 */
#include "client/net/legacy/PbSerializer.h"

#include "protocol/Reader.h"

namespace Quillmark::Net
{
std::string PbSerializer::Serialize(uint32_t aHandle, const std::string &aMethod, std::string_view aPayload)
{
    request.set_token(GetToken());
    request.set_method(aMethod);
    request.set_args(aPayload.data(), aPayload.size());
    request.set_callbackhandler(aHandle);
    return Protocol::Encode(request);
}

Message PbSerializer::Deserialize(std::string_view aPayload)
{
    Message message;
    response.Clear();
    try
    {
        Protocol::Decode(aPayload, response);
    }
    catch (const Protocol::Malformed &)
    {
        // What the response holds by now is still copied below, so callers have to look at
        // `IsWhole` before they rely on the fields.
        message.IsWhole = false;
    }
    // A response without a token leaves the stored one in place.
    if (!response.token().empty()) SetToken(response.token());
    message.Time = response.time();
    message.Token = response.token();
    message.Payload.assign(response.ret().begin(), response.ret().end());
    message.ErrCode = response.err();
    message.ErrMsg = response.errmsg();
    message.Handle = response.callbackhandler();
    message.Method = response.method();
    message.Seq = response.seq();
    message.IsResponse = response.isresponse();
    return message;
}

std::string PbSerializer::GetToken() const
{
    std::lock_guard lock(mTokenLock);
    return token;
}

void PbSerializer::SetToken(const std::string &aToken)
{
    std::lock_guard lock(mTokenLock);
    token = aToken;
}
}
