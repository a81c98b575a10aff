#pragma once

#include "client/sdk/DNSReportSender.h"

#include <condition_variable>

/// Measures again and again how long datagrams take to the publisher's hosts and back, and reports it. That is done by
/// a thread of its own, for which nobody ever waits: a host's name may take long to look up.
class UDPing
{
    using Text = const std::string &;

public:
    static UDPing &Instance();

    /// Takes settings from a JSON: where to ping, how often, and what the reports need. They hold from the next time
    /// on.
    void setWebInfo(Text aInfo);
    void startPing();
    /// What is under way is no longer reported.
    void stopPing();

private:
    UDPing() = default;

    void Work();
    void AddHosts(std::unique_lock<std::mutex> &aLock);
    void Ping(std::unique_lock<std::mutex> &aLock);

    DNSReportSender sender{DNSReportSender::ActionUDPing};
    // The thread's own: the platform's pinger, and the hosts that it knows.
    uintptr_t dl = 0;
    std::vector<std::string> hosts;

    std::mutex mMutex; // of all below
    std::condition_variable mNews;
    bool mIsWanted = false, mHasThread = false;
    int32_t port = 8080, count = 10, interval = 999, samprate = 10;
    std::chrono::milliseconds period{60'000};
    std::vector<std::string> queueHosts; // that it shall look up
};
