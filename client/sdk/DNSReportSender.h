#pragma once

#include "engine/core/Json.h"
#include "engine/web/WebRequest.h"

#include <atomic>
#include <mutex>

/// Sends the publisher's servers what one source has measured of the network: some of its lines, with the device that
/// they come from, many at a time. From any thread.
class DNSReportSender
{
    using Text = const std::string &;

public:
    static constexpr const char *ActionTiming = "timing", *ActionUDPing = "udping", *ActionDoh = "doh",
                                *ActionScene = "staytime";

    /// Usable at once: until there are settings, all lines go to the build's own server.
    explicit DNSReportSender(std::string aAction);

    /// Takes the settings for its action from a JSON, and looks at the device anew.
    void paserWebInfo(Text aInfo);
    void addLine(Text aLine);

    /// Tells this run apart from all others, in each line: 16 digits in upper case. Scripts may set another.
    static std::string traceID();
    static void SetTraceID(Text aID);

    /// From 1 up to but not including the rate, and 1 where there is no such number. 1 is a hit.
    static int32_t Draw(int32_t aRate);

private:
    using Json = Engine::Json;

    /// False if there are none for its action.
    bool ReadSettings(const Json &aInfo);
    void paserTimingInfo(const Json &aInfo);
    void paserUDPingInfo(const Json &aInfo);
    void paserDohInfo(const Json &aInfo);
    void paserStayInfo(const Json &aInfo);
    void ReadDevice();
    std::string WithDevice(Text aLine) const;
    /// All lines that wait.
    void sendBuffer(std::unique_lock<std::mutex> aLock);
    /// Nobody waits for the answer: what fails is logged, and lost.
    void send(const std::vector<std::string> &aCurrent);

    const std::string action;
    std::atomic<int32_t> samprate = 1;
    mutable std::mutex mMutex; // of all below
    std::string reportUrl;
    int32_t buffer = 10, rep_interval = 60;
    std::string network, carrierName, os, os_version, uuid;
    std::string SDKVersion, AppVersion, PackageName, Model, DeviceType, LibraryArch;
    std::vector<std::string> lineList;
    /// Each has a connection, and they would slow down all others if ever more waited for a server that is gone.
    static constexpr size_t MOST_UNDER_WAY = 50;
    std::vector<std::shared_ptr<Engine::WebRequest>> mUnderWay;
};
