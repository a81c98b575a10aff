/*
 * Sends and fetches messages over HTTP while the caller goes on: Send and Fetch begin requests,
 * and Advance moves them on. When one finishes, End hands its listener a function that gives the
 * body or throws a refusal. Curl holds a pointer to each Request, so they live in a list, whose
 * elements stay where they are.
 */
#include "WebServer.h"

#include "Refusal.h"

#include <algorithm>
#include <nlohmann/json.hpp>

namespace Engine
{
namespace
{
constexpr size_t LONGEST = 4 << 20;  // bytes; a minute has some 200 KB
constexpr long LONGEST_SILENCE = 15; // seconds

/// "https://example.org/" of any address there.
std::string HostOf(const std::string &aAddress)
{
    // With no slash after the name, find gives npos and the whole address is taken. The closing
    // slash matters to callers: without it, a longer host name that starts alike would match too.
    const size_t name = aAddress.find("//") + 2;
    return aAddress.substr(0, std::min(aAddress.find('/', name), aAddress.size())) + "/";
}
}

// The try is around the initializers, as members may throw before the body is entered.
WebServer::WebServer(std::string aAddress, const Account &aAccount)
try : mAddress(std::move(aAddress)), mAccount(aAccount)
{
}
catch (const MissingEntry &error)
{
    throw Refusal(ERefusal::NO_SERVER, error.what());
}

size_t WebServer::Take(const char *aPiece, size_t, size_t aLength, Request *aRequest)
{
    // Taking fewer bytes than were given makes curl stop with CURLE_WRITE_ERROR, which End turns
    // into DAMAGED.
    if (aRequest->Received.size() + aLength > LONGEST) return 0;
    aRequest->Received.append(aPiece, aLength);
    return aLength;
}

WebServer::Request &WebServer::Begin(const std::string &aAddress, Listener aListener)
{
    Request &request = mRequests.emplace_back();
    request.OnDone = std::move(aListener);
    request.Handle = mConnections.Open(aAddress, LONGEST_SILENCE);
    curl_easy_setopt(request.Handle.get(), CURLOPT_WRITEFUNCTION, &WebServer::Take);
    curl_easy_setopt(request.Handle.get(), CURLOPT_WRITEDATA, &request);
    mConnections.Begin(request.Handle.get());
    return request;
}

void WebServer::Send(const std::string &aMessage, Listener aListener)
{
    // Runs after Send has returned, so it keeps its own copy of the host. A refusal from aAnswer
    // passes through. Text that isn't JSON parses to a discarded value, not an exception, and is
    // refused below for being no object.
    const auto read = [host = HostOf(mAddress)](const Answer &aAnswer)
    {
        const auto answer = nlohmann::json::parse(aAnswer(), nullptr, false);
        const auto url = answer.is_object() ? answer.find("url") : answer.end();
        if (url == answer.end() || !url->is_string() || !url->get<std::string>().starts_with(host))
            throw Refusal(ERefusal::NO_SERVER, "the voice server gave no address of its own");
        return url->get<std::string>();
    };
    Request &request =
        Begin(mAddress, [read, aListener](const Answer &aAnswer) { aListener([&] { return read(aAnswer); }); });
    // Curl doesn't copy what POSTFIELDS points to, so the request keeps the bytes, and the headers
    // too, until it is erased.
    request.Sent = aMessage;
    std::string player = "Player: " + mAccount.Player;
    std::erase_if(player, [](unsigned char aLetter) { return aLetter < ' '; }); // or it could add headers
    curl_slist *headers = nullptr;
    // The empty Expect keeps curl from asking the server's leave before a larger body, and waiting
    // for it.
    for (const char *header : {"Expect:", "Content-Type: audio/ogg", player.c_str()})
        headers = curl_slist_append(headers, header);
    request.Headers = {headers, curl_slist_free_all};
    CURL *handle = request.Handle.get();
    curl_easy_setopt(handle, CURLOPT_HTTPHEADER, headers);
    curl_easy_setopt(handle, CURLOPT_USERNAME, mAccount.Key.c_str());
    curl_easy_setopt(handle, CURLOPT_PASSWORD, mAccount.Secret.c_str());
    // The size is given because a message may hold zero bytes, where curl would otherwise end it.
    curl_easy_setopt(handle, CURLOPT_POSTFIELDSIZE, long(request.Sent.size()));
    curl_easy_setopt(handle, CURLOPT_POSTFIELDS, request.Sent.data());
}

void WebServer::Fetch(const std::string &aAddress, Listener aListener)
{
    // Addresses come from other players: they lead nowhere else.
    if (aAddress.starts_with(HostOf(mAddress))) Begin(aAddress, std::move(aListener));
    else aListener([]() -> std::string { throw Refusal(ERefusal::UNKNOWN, "the voice server has no such address"); });
}

bool WebServer::Advance()
{
    if (mRequests.empty()) return false;
    mConnections.Advance([this](CURL *aHandle, CURLcode aCode) { End(aHandle, aCode); });
    // True even if the last request has just ended; the next call then gives false.
    return true;
}

void WebServer::End(CURL *aHandle, CURLcode aCode)
{
    const auto request = std::ranges::find(mRequests, aHandle, [](const Request &aOne) { return aOne.Handle.get(); });
    long status = 0;
    curl_easy_getinfo(aHandle, CURLINFO_RESPONSE_CODE, &status);
    // The function refers to this request and to locals, so a listener has to call it before
    // returning, and just once, as the body is moved out.
    request->OnDone(
        [&]
        {
            if (aCode == CURLE_WRITE_ERROR) throw Refusal(ERefusal::DAMAGED, "no message is that long");
            if (aCode != CURLE_OK) throw Refusal(ERefusal::NO_SERVER, curl_easy_strerror(aCode));
            const std::string reason = "the voice server answered " + std::to_string(status);
            if (status == 401 || status == 403) throw Refusal(ERefusal::WRONG_KEY, reason);
            if (status == 404 || status == 410) throw Refusal(ERefusal::UNKNOWN, reason);
            if (status < 200 || status >= 300) throw Refusal(ERefusal::NO_SERVER, reason);
            return std::move(request->Received);
        });
    // Only now, as the listener has used it. The handle is the last member, so it goes before the
    // headers and bytes it points to.
    mRequests.erase(request);
}
}
