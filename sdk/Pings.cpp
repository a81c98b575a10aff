/*
 * Times small numbered datagrams to hosts that echo them, over one connected, non-blocking socket
 * per host. Adding a host resolves its name and keeps the first address that a socket can connect
 * to. A run then opens all sockets, sends round after round, listens between them, and closes the
 * sockets again. Send times and round-trip times stay in each target, so a report can be read
 * until the next run clears them.
 */
#include "Pings.h"

#include <algorithm>
#include <charconv>
#include <cstring>
#include <memory>
#include <mutex>
#include <netdb.h>
#include <numeric>
#include <poll.h>
#include <unistd.h>
#include <utility>

using std::chrono::milliseconds;

Pings *Pings::Make()
{
    static std::mutex mutex;
    static auto &all = *new std::vector<std::unique_ptr<Pings>>; // never freed: they may be at work until the very end
    const std::lock_guard lock(mutex);
    return all.emplace_back(std::make_unique<Pings>()).get();
}

bool Pings::Add(const std::string &aHost, int32_t aPort)
{
    addrinfo wanted{}, *found = nullptr;
    wanted.ai_socktype = SOCK_DGRAM;
    if (getaddrinfo(aHost.c_str(), std::to_string(aPort).c_str(), &wanted, &found) != 0) return false;
    const std::unique_ptr<addrinfo, void (*)(addrinfo *)> addresses(found, freeaddrinfo);
    for (; found; found = found->ai_next)
    {
        Target target{aHost, {}, found->ai_addrlen, -1, {}, {}};
        std::memcpy(&target.Address, found->ai_addr, found->ai_addrlen);
        // Connecting a datagram socket sends nothing: it only shows that the device has a route,
        // so true doesn't mean that the host answers.
        if (!target.Open()) continue;
        target.Close();
        // The old entry goes only now, so a failed lookup leaves it and its results as they were.
        std::erase_if(mTargets, [&](const Target &aKnown) { return aKnown.Host == aHost; });
        mTargets.push_back(std::move(target));
        return true;
    }
    return false;
}

int32_t Pings::Run(int32_t aCount, int32_t aInterval)
{
    constexpr milliseconds LAST_WAIT{1000};
    for (Target &target : mTargets) target.Open(); // anew each time: the device may be in another network by now
    for (int32_t left = aCount; left > 0; --left)
    {
        for (Target &target : mTargets) target.Send();
        // With a count of 3 and an interval of 200, the first two rounds listen for 200 ms each,
        // and the last for up to a second, or less once everything is back.
        Hear(Clock::now() + (left > 1 ? milliseconds(aInterval) : LAST_WAIT), left == 1);
    }
    for (Target &target : mTargets) target.Close();
    return std::accumulate(mTargets.begin(), mTargets.end(), 0,
                           [](int32_t aSum, const Target &aTarget) { return aSum + int32_t(aTarget.Took.size()); });
}

void Pings::Hear(Clock::time_point aEnd, bool aUntilAllAreBack)
{
    std::vector<pollfd> sockets;
    for (const Target &target : mTargets) sockets.push_back({target.Socket, POLLIN, 0});
    for (auto now = Clock::now(); now < aEnd; now = Clock::now())
    {
        if (aUntilAllAreBack && std::ranges::all_of(mTargets, &Target::HasAll)) return;
        // Rounded up, since a remainder of 0.4 ms would otherwise become a timeout of 0 and make
        // the loop spin. A target that couldn't be opened has the socket -1, which `poll` passes
        // over.
        poll(sockets.data(), sockets.size(), int(ceil<milliseconds>(aEnd - now).count()));
        for (Target &target : mTargets) target.Hear();
    }
}

std::string Pings::Report(const std::string &aHost) const
{
    const auto target = std::ranges::find(mTargets, aHost, &Target::Host);
    if (target == mTargets.end()) return {};
    const Times &took = target->Took;
    std::string report = "host=" + aHost + "|_|sent=" + std::to_string(target->Sent.size()) +
                         "|_|received=" + std::to_string(took.size());
    const auto add = [&](const char *aName, Times::value_type aTime)
    {
        char text[40] = "";
        // `to_chars` writes no final zero, so the zeros of the array end the text. Without echoes
        // the value stays empty, and the average's 0/0 is not printed.
        if (!took.empty()) std::to_chars(text, std::end(text) - 1, aTime.count(), std::chars_format::fixed, 3);
        report.append("|_|").append(aName).append("=").append(text);
    };
    const auto [least, most] = std::ranges::minmax_element(took);
    add("min", took.empty() ? Times::value_type() : *least);
    add("avg", std::accumulate(took.begin(), took.end(), Times::value_type()) / double(took.size()));
    add("max", took.empty() ? Times::value_type() : *most);
    return report;
}

bool Pings::Target::Open()
{
    Sent.clear();
    Took.clear();
    Socket = socket(Address.ss_family, SOCK_DGRAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0);
    if (Socket >= 0 && connect(Socket, reinterpret_cast<const sockaddr *>(&Address), Size) != 0) Close();
    return Socket >= 0;
}

void Pings::Target::Close()
{
    if (Socket >= 0) close(Socket);
    Socket = -1;
}

void Pings::Target::Send()
{
    // The number is the index of its send time, so an echo leads straight back to it.
    const auto number = uint32_t(Sent.size());
    Sent.push_back(Clock::now());
    send(Socket, &number, sizeof number, 0); // what can't be sent is as good as lost
}

void Pings::Target::Hear()
{
    uint32_t number;
    while (recv(Socket, &number, sizeof number, 0) == sizeof number)
    {
        // After three sends, an echo of 1 counts once; another 1, or a 3, is passed over.
        if (number >= Sent.size() || Sent[number] == Clock::time_point()) continue; // no echo, or a second one
        Took.push_back(Clock::now() - std::exchange(Sent[number], {}));
    }
}
