#pragma once

#include "VoiceServer.h"
#include "engine/web/Connections.h"

#include <list>

namespace Engine // where libcurl's functions load it
{
/// A server that takes messages by POST, and answers {"url": "..."}: an address below its own.
class WebServer : public VoiceServer
{
public:
    /// Throws `Refusal` if libcurl isn't there.
    WebServer(std::string aAddress, const Account &aAccount);

    void Send(const std::string &aMessage, Listener aListener) override;
    void Fetch(const std::string &aAddress, Listener aListener) override;
    bool Advance() override;

private:
    struct Request
    {
        Listener OnDone;
        std::string Sent, Received;
        std::unique_ptr<curl_slist, void (*)(curl_slist *)> Headers{nullptr, nullptr};
        Connections::Request Handle;
    };

    Request &Begin(const std::string &aAddress, Listener aListener);
    static size_t Take(const char *aPiece, size_t, size_t aLength, Request *aRequest);
    void End(CURL *aHandle, CURLcode aCode);

    const std::string mAddress;
    const Account mAccount;
    const Connections mConnections;
    std::list<Request> mRequests;
};
}
