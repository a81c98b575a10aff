/*
 * Runs one detached thread that adds hosts to the platform's pinger, pings them, hands a line for
 * each to the report sender and then waits for the next round. Callers only change settings and
 * flags under the mutex; the thread copies what it needs and opens the lock while the platform is
 * slow.
 */
#include "client/sdk/UDPing.h"

#include "client/sdk/SDKHelper.h"
#include "client/sdk/SdkEntry.h"
#include "engine/core/Console.h"

#include <algorithm>
#include <nlohmann/json.hpp>
#include <thread>

using namespace Engine;
using SDK::SdkEntry;

namespace
{
/// Opens a lock for as long as the platform takes its time.
class Opened
{
public:
    // The lock must be held here. It is held again when the scope ends, by an exception too, as
    // `Work` needs it for its wait.
    explicit Opened(std::unique_lock<std::mutex> &aLock) : mLock(aLock) { mLock.unlock(); }
    ~Opened() { mLock.lock(); }

private:
    std::unique_lock<std::mutex> &mLock;
};
}

UDPing &UDPing::Instance()
{
    static UDPing &instance = *new UDPing; // never ends: its thread may outlast the program's end
    return instance;
}

void UDPing::setWebInfo(const std::string &aInfo)
{
    sender.paserWebInfo(aInfo);
    try
    {
        const Json info = SDKHelper::ReadAnswer(aInfo);
        const std::lock_guard lock(mMutex);
        // Taken one by one: if "count" is missing, the new port and period hold, the rest stays as
        // it was and no host is queued.
        port = SDKHelper::NumberOf(info, "port");
        // At least a second: with 0 or less, the thread would go round without a pause.
        period = std::chrono::seconds(std::max(SDKHelper::NumberOf(info, "period"), 1));
        count = SDKHelper::NumberOf(info, "count");
        interval = SDKHelper::NumberOf(info, "interval");
        samprate = SDKHelper::NumberOf(info, "samprate");
        for (const Json &host : SDKHelper::PartOf(info, "hosts")) queueHosts.push_back(host);
    }
    catch (const std::exception &error)
    {
        Console::Error("---paserWebInfo---Exception =" + std::string(error.what()));
    }
}

void UDPing::startPing()
{
    static const int atExit = std::atexit([] { Instance().stopPing(); }); // from then on, the thread touches nothing
    (void)atExit;
    const std::lock_guard lock(mMutex);
    mIsWanted = true;
    // A thread that was stopped but hasn't ended yet sees `mIsWanted` again and goes on, so there
    // are never two.
    if (!std::exchange(mHasThread, true)) std::thread(&UDPing::Work, this).detach();
}

void UDPing::stopPing()
{
    {
        const std::lock_guard lock(mMutex);
        if (!std::exchange(mIsWanted, false)) return;
    }
    mNews.notify_all();
    Console::Info("UDPING.stopping");
}

void UDPing::Work()
{
    std::unique_lock lock(mMutex);
    while (mIsWanted)
    {
        Guard("the measuring of the network",
              [&]
              {
                  AddHosts(lock);
                  // The lock was open meanwhile, so a stop may have come.
                  if (mIsWanted) Ping(lock);
              });
        mNews.wait_for(lock, period, [this] { return !mIsWanted; });
    }
    // Still under the lock of the loop's last check, so `startPing` can't take an ending thread
    // for a running one.
    mHasThread = false;
}

void UDPing::AddHosts(std::unique_lock<std::mutex> &aLock)
{
    const std::vector<std::string> added = std::exchange(queueHosts, {});
    const int32_t itsPort = port;
    const Opened opened(aLock);
    if (!dl) dl = SdkEntry<"make_simple_ping", uintptr_t()>::Call();
    // A known host is told to the platform again, with the present port, but is listed once, so it
    // gets one line per round.
    for (const std::string &host : added)
        if (SdkEntry<"dl_add_target", int32_t(uintptr_t, Text, int32_t)>::Call(dl, host, itsPort) == 1 &&
            std::ranges::find(hosts, host) == hosts.end())
            hosts.push_back(host);
}

void UDPing::Ping(std::unique_lock<std::mutex> &aLock)
{
    // Copied before the lock opens, so that the report names the count that was really used.
    const int32_t number = DNSReportSender::Draw(samprate), times = count, pause = interval;
    Console::Info("udping number:" + std::to_string(number));
    if (number != 1) return;
    int32_t result;
    {
        const Opened opened(aLock);
        result = SdkEntry<"dl_ping", int32_t(uintptr_t, int32_t, int32_t)>::Call(dl, times, pause);
    }
    if (!mIsWanted) return;
    // With 10 pings and a result of 0, the host's report ends in "|_|count=10|_|ret=0".
    for (const std::string &host : hosts)
        sender.addLine(SdkEntry<"dl_get_report", const char *(uintptr_t, Text)>::Copy(dl, host).ToText() +
                       "|_|count=" + std::to_string(times) + "|_|ret=" + std::to_string(result));
}
