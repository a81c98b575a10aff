/*
 * Puts its own getaddrinfo in front of the system's, so the tests can count the questions for a
 * name and hold answers back. It serves localhost and names in .test, and passes others on. The
 * shared names object keeps the counts and the switch under its mutex, because lookups run beside
 * the test's thread. One test sees that a stuck lookup delays no other; the other asks LookUp for
 * this machine by name.
 */
#include "client/net/LookUp.h"

#include "GameServer.h"
#include "client/core/MainLoop.h"
#include "client/net/NetConnection.h"
#include "client/net/NetThread.h"
#include "client/net/NetworkMgr.h"
#include "engine/scene/Frame.h"
#include "tests/support/WaitUntil.h"

#include <asio/post.hpp>
#include <condition_variable>
#include <dlfcn.h>
#include <gtest/gtest.h>
#include <map>
#include <netdb.h>

using namespace Quillmark::Framework::Net;

namespace
{
/// Those that end in ".test" are this program's own, and mean this machine. So does "localhost", but all are asked for
/// as if it had no network.
struct Names
{
    std::mutex Mutex;
    std::condition_variable News;
    std::map<std::string, int> Asked;
    bool IsSilent = true; // whoever is asked for "silent..."

    int CountOf(const std::string &aName)
    {
        const std::lock_guard lock(Mutex);
        return Asked[aName];
    }
    void SetSilent(bool aIsSilent)
    {
        const std::lock_guard lock(Mutex);
        IsSilent = aIsSilent;
        News.notify_all();
    }
} &names = *new Names; // stays, for some may still be asked for when the program ends
}

/// In place of the system's, for all of this program.
extern "C" int getaddrinfo(const char *aName, const char *aPort, const addrinfo *aWanted, addrinfo **aFound)
{
    // RTLD_NEXT finds the definition behind this one; a plain call would come back here.
    static const auto system = reinterpret_cast<decltype(&getaddrinfo)>(dlsym(RTLD_NEXT, "getaddrinfo"));
    const std::string name = aName ? aName : "";
    if (!name.ends_with(".test") && name != "localhost") return system(aName, aPort, aWanted, aFound);
    // Without a network there is no address that counts for AI_ADDRCONFIG, so a question for one
    // family alone finds nothing. Such questions return before they are counted.
    const bool isLeftOut = aWanted->ai_flags & AI_ADDRCONFIG && aWanted->ai_family != AF_UNSPEC;
    if (isLeftOut) return EAI_NONAME;
    std::unique_lock lock(names.Mutex);
    ++names.Asked[name];
    // The wait releases the mutex, so other names can be asked for meanwhile.
    names.News.wait(lock, [&] { return !names.IsSilent || !name.starts_with("silent"); });
    // A numeric address needs no name server; when no family is asked for, it is the IPv4 one.
    return system(aWanted->ai_family == AF_INET6 ? "::1" : "127.0.0.1", aPort, aWanted, aFound);
}

TEST(LookUp, OfOneNameHoldsUpNoOther)
{
    const GameServer server;
    Quillmark::Framework::MainLoop::Instance();
    NetworkMgr::Instance().Init();
    names.SetSilent(true);
    const auto connect = [&](const char *aHost)
    {
        auto connection = NetConnection::Create([](const Engine::Bytes &) {});
        connection->ConnectTo(aHost, server.Port());
        return connection;
    };
    const auto slow = connect("silent.test");
    EXPECT_TRUE(RunUntil([] { return names.CountOf("silent.test") == 1; }));
    const auto quick = connect("quick.test");
    EXPECT_TRUE(RunUntil([&] { return quick->StatusConnected(); }));

    for (int i = 0; i < 100; ++i) Engine::Frame::Run(0.1); // it tries anew twice
    names.SetSilent(false);
    EXPECT_TRUE(RunUntil([&] { return slow->StatusConnected(); }));
    const auto next = connect("silent.test");
    EXPECT_TRUE(RunUntil([&] { return next->StatusConnected(); }));
    // The question asked while the name was silent served slow through its new attempts, and next
    // as well.
    EXPECT_EQ(names.CountOf("silent.test"), 1) << "each attempt has what the last one asked for";
    NetworkMgr::Instance().Shutdown();
}

TEST(LookUp, FindsThisMachineWithoutANetwork)
{
    using asio::ip::tcp;
    const std::tuple<const char *, std::optional<tcp>, bool> cases[] = {
        {"localhost", tcp::v4(), true}, {"localhost", tcp::v6(), true}, {"localhost", {}, true},
        {"box.test", tcp::v4(), true},  {"box.test", tcp::v6(), false}, // whose answer could take long
    };
    for (const auto &[name, family, isFound] : cases)
    {
        std::atomic<int> found = -1;
        const auto note = [&](const asio::error_code &, const auto &aPlaces) { found = !aPlaces.empty(); };
        // The task refers to locals of this round, so the loop must wait for found before it goes
        // on.
        asio::post(NetThread::Context(), [&] { LookUp(name, 1, family, note); });
        WaitUntil([&] { return found >= 0; });
        EXPECT_EQ(found, isFound) << name << (family == tcp::v6() ? " by IPv6" : "");
    }
}
