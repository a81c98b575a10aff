#include "client/sdk/UDPing.h"

#include "client/sdk/Platform.h"
#include "client/sdk/SDKHelper.h"
#include "engine/core/Console.h"

#include <algorithm>
#include <nlohmann/json.hpp>
#include <thread>

using namespace Engine;

namespace
{
/// Opens a lock for as long as the platform takes its time.
class Opened
{
public:
    explicit Opened(std::unique_lock<std::mutex> &aLock) : mLock(aLock) { mLock.unlock(); }
    ~Opened() { mLock.lock(); }

private:
    std::unique_lock<std::mutex> &mLock;
};
}

UDPing &UDPing::Instance()
{
    static UDPing &instance = *new UDPing; // stays, for its thread may be at work when the program ends
    return instance;
}

void UDPing::setWebInfo(const std::string &aInfo)
{
    sender.paserWebInfo(aInfo);
    try
    {
        const Json info = SDKHelper::ReadAnswer(aInfo);
        const std::lock_guard lock(mMutex);
        port = SDKHelper::NumberOf(info, "port");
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
                  if (mIsWanted) Ping(lock);
              });
        mNews.wait_for(lock, period, [this] { return !mIsWanted; });
    }
    mHasThread = false;
}

void UDPing::AddHosts(std::unique_lock<std::mutex> &aLock)
{
    static constinit const Entry<void *()> make{Platform::libname, "make_simple_ping"};
    static constinit const Entry<int32_t(void *, const char *, int32_t)> add{Platform::libname, "dl_add_target"};
    const std::vector<std::string> added = std::exchange(queueHosts, {});
    const int32_t itsPort = port;
    const Opened opened(aLock);
    if (!dl) dl = make();
    for (const std::string &host : added)
        if (add(dl, host.c_str(), itsPort) == 1 && std::ranges::find(hosts, host) == hosts.end()) hosts.push_back(host);
}

void UDPing::Ping(std::unique_lock<std::mutex> &aLock)
{
    static constinit const Entry<int32_t(void *, int32_t, int32_t)> ping{Platform::libname, "dl_ping"};
    static constinit const Entry<const char *(void *, const char *)> report{Platform::libname, "dl_get_report"};
    const int32_t number = DNSReportSender::Draw(samprate), times = count, pause = interval;
    Console::Info("udping number:" + std::to_string(number));
    if (number != 1) return;
    int32_t result;
    {
        const Opened opened(aLock);
        result = ping(dl, times, pause);
    }
    if (!mIsWanted) return;
    for (const std::string &host : hosts)
        sender.addLine(SDK::TakeText(SDK::Lend(report(dl, host.c_str()))).ToText() +
                       "|_|count=" + std::to_string(times) + "|_|ret=" + std::to_string(result));
}
