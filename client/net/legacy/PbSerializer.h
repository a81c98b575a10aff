#pragma once

#include "client/net/legacy/Message.h"
#include "protocol/Codec.h"
#include "protocol/envelope.pb.h"

#include <mutex>

namespace Quillmark::Net
{
/// The wrapping of the older socket client, and any message by itself.
class PbSerializer : public ISerializer
{
public:
    Message Deserialize(std::string_view aPayload) override;
    std::string Serialize(uint32_t aHandle, const std::string &aMethod, std::string_view aPayload) override;
    std::string GetToken() const override;
    void SetToken(const std::string &aToken) override;

    template <class M>
    static std::string Serialize(const M &aMessage)
    {
        return Protocol::Encode(aMessage);
    }
    /// Throws `Protocol::Malformed`.
    template <class M>
    static M Deserialize(std::string_view aPayload)
    {
        M message;
        Protocol::Decode(aPayload, message);
        return message;
    }

private:
    pb_vesper::TRequest request; // both are filled anew for each message, and keep their memory
    pb_vesper::TResponse response;
    mutable std::mutex mTokenLock;
    std::string token;
};
}
