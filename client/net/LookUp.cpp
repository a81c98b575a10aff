#include "client/net/LookUp.h"

#include "client/net/NetThread.h"

#include <asio/post.hpp>
#include <map>
#include <netdb.h>
#include <thread>

using asio::ip::tcp;

namespace Quillmark::Framework::Net
{
namespace
{
using Places = tcp::resolver::results_type;
using Clock = std::chrono::steady_clock;
struct Answer
{
    std::vector<OnLookedUp> Waiting; // while a thread looks the name up
    Places Found;
    Clock::time_point End; // after which the name is looked up anew: servers move
};
/// The answers by host, port and family. They belong to the network thread, and stay, for somebody may still wait when
/// the program ends.
std::map<std::string, Answer> &answers = *new std::map<std::string, Answer>;

void Tell(const std::string &aQuestion, const asio::error_code &aError, const Places &aPlaces)
{
    constexpr auto FRESH = std::chrono::seconds(5); // so that the next attempt to connect still finds the answer
    Answer &answer = answers[aQuestion];
    answer.Found = aPlaces;
    answer.End = Clock::now() + FRESH;
    for (const OnLookedUp &one : std::exchange(answer.Waiting, {})) one(aError, aPlaces);
}

/// Looks a name up on a thread of its own, for which nobody ever waits: the system may take minutes.
void Ask(const std::string &aQuestion, const std::string &aHost, const std::string &aPort, int aFamily)
{
    const auto work = [=, &network = NetThread::Context()]
    {
        addrinfo wanted{}, *found = nullptr;
        // This leaves out what the machine has no network for: IPv6, whose answers may be slow, and whose servers are
        // out of reach. But what is on this machine itself would be left out too.
        const bool mayWait = aFamily == AF_UNSPEC || (aFamily == AF_INET6 && aHost != "localhost");
        wanted.ai_flags = mayWait ? AI_ADDRCONFIG : 0;
        wanted.ai_family = aFamily;
        wanted.ai_socktype = SOCK_STREAM;
        asio::error_code error;
        if (getaddrinfo(aHost.c_str(), aPort.c_str(), &wanted, &found) != 0) error = asio::error::host_not_found;
        const Places places = Places::create(found, aHost, aPort);
        if (found) freeaddrinfo(found);
        asio::post(network, [=] { Tell(aQuestion, error, places); });
    };
    std::thread(work).detach();
}
}

void LookUp(const std::string &aHost, int32_t aPort, std::optional<tcp> aFamily, const OnLookedUp &aOnDone)
{
    if (aPort < 0 || aPort > UINT16_MAX) return aOnDone(asio::error::invalid_argument, {}); // a resolver would cut it
    asio::error_code isName;
    const tcp::endpoint place(asio::ip::make_address(aHost, isName), uint16_t(aPort));
    if (!isName && (!aFamily || *aFamily == place.protocol())) return aOnDone({}, Places::create(place, aHost, {}));

    std::erase_if(answers, [now = Clock::now()](const auto &aEntry)
                  { return aEntry.second.Waiting.empty() && aEntry.second.End < now; });
    const int family = aFamily ? aFamily->family() : AF_UNSPEC;
    const std::string port = std::to_string(aPort), question = aHost + ' ' + port + ' ' + std::to_string(family);
    Answer &answer = answers[question];
    if (!answer.Found.empty()) return aOnDone({}, answer.Found);
    if (answer.Waiting.empty()) Ask(question, aHost, port, family);
    answer.Waiting.push_back(aOnDone);
}
}
