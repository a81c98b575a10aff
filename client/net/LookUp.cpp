#include "client/net/LookUp.h"

#include "client/net/NetThread.h"

#include <asio/post.hpp>
#include <asio/steady_timer.hpp>
#include <map>
#include <thread>

using asio::ip::tcp;

namespace Quillmark::Framework::Net
{
namespace
{
using Places = tcp::resolver::results_type;
using Question = std::tuple<std::string, std::string, int>; // the host, the port, and the family or 0
struct Answer
{
    std::vector<OnLookedUp> Waiting; // while a thread looks the name up
    Places Found;
};
/// Belong to the network thread. They stay, for somebody may still wait when the program ends.
std::map<Question, Answer> &answers = *new std::map<Question, Answer>;

void Tell(const Question &aQuestion, const asio::error_code &aError, const Places &aPlaces)
{
    Answer &answer = answers[aQuestion];
    const std::vector<OnLookedUp> waiting = std::exchange(answer.Waiting, {});
    answer.Found = aPlaces;
    constexpr auto FRESH = std::chrono::seconds(5); // longer than an attempt to connect; but servers move
    const auto end = std::make_shared<asio::steady_timer>(NetThread::Context(), FRESH);
    if (aError) answers.erase(aQuestion);
    else end->async_wait([aQuestion, end](const asio::error_code &) { answers.erase(aQuestion); });
    for (const OnLookedUp &one : waiting) one(aError, aPlaces);
}

/// On a thread of its own, for which nobody ever waits: the system may take minutes.
void Ask(const Question &aQuestion, std::optional<tcp> aFamily)
{
    const auto work = [aQuestion, aFamily, &network = NetThread::Context()]
    {
        const auto &[host, port, family] = aQuestion;
        asio::error_code error;
        tcp::resolver resolver(network);
        const Places places =
            aFamily ? resolver.resolve(*aFamily, host, port, error) : resolver.resolve(host, port, error);
        asio::post(network, [aQuestion, error, places] { Tell(aQuestion, error, places); });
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

    constexpr size_t MOST = 50; // names at a time, each of which may have a thread
    const Question question(aHost, std::to_string(aPort), aFamily ? aFamily->family() : 0);
    if (answers.size() >= MOST && !answers.contains(question))
        return aOnDone(asio::error::host_not_found_try_again, {});
    Answer &answer = answers[question];
    if (!answer.Found.empty()) return aOnDone({}, answer.Found);
    if (answer.Waiting.empty()) Ask(question, aFamily);
    answer.Waiting.push_back(aOnDone);
}
}
