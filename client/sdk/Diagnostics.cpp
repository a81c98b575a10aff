/*
 * Turns measuring on by a JSON of the platform's, and turns reports into lines for the publisher.
 * `doSwitch` looks at three entries, and starts the pings or a source of reports where `enable` is
 * 1. Reports come by calls of their own, perhaps before the switch: each source keeps them until
 * it is on, then sends them, oldest first.
 */
#include "client/sdk/Diagnostics.h"

#include "client/sdk/DNSReportSender.h"
#include "client/sdk/SDKHelper.h"
#include "client/sdk/UDPing.h"
#include "engine/core/Console.h"

#include <deque>
#include <nlohmann/json.hpp>

using namespace Engine;

namespace
{
/// Makes lines of reports. Those that come before it is switched on wait for that.
class Source
{
public:
    using Liner = std::string (*)(const Json &aReport);
    Source(const char *aAction, Liner aLineOf) : mSender(aAction), mLineOf(aLineOf) {}

    /// False if it has to wait.
    bool Take(const std::string &aReport)
    {
        {
            // With 1000 waiting, the next report is added and the oldest dropped. Once the source
            // is ready the queue stays empty, so the limit matters only before that.
            constexpr size_t MOST_WAITING = 1000;
            const std::lock_guard lock(mMutex);
            if (!mIsReady) mWaiting.push_back(aReport);
            if (mWaiting.size() > MOST_WAITING) mWaiting.pop_front();
            if (!mIsReady) return false;
        }
        Send(aReport);
        return true;
    }

    /// False if it is on already.
    bool SwitchOn(const Json &aSettings)
    {
        // Only the first call gets past here, even if a second comes from another thread while the
        // first still empties the queue.
        if (mIsOn.exchange(true)) return false;
        mSender.paserWebInfo(aSettings.dump());
        std::unique_lock lock(mMutex);
        // The lock is open while reports go out, so `Take` needn't wait for that. What it adds
        // meanwhile is found on the next round.
        while (!mWaiting.empty()) // new reports wait too, so that all go out in order
        {
            const std::deque<std::string> waiting = std::exchange(mWaiting, {});
            lock.unlock();
            for (const std::string &report : waiting) Guard("a report that has waited", [&] { Send(report); });
            lock.lock();
        }
        // Set under the same lock that saw the queue empty: otherwise a report could be queued in
        // between and never leave.
        return mIsReady = true;
    }

private:
    void Send(const std::string &aReport) { mSender.addLine(mLineOf(SDKHelper::ReadAnswer(aReport))); }

    DNSReportSender mSender;
    const Liner mLineOf;
    std::atomic<bool> mIsOn = false;

    std::mutex mMutex; // of those below
    bool mIsReady = false;
    std::deque<std::string> mWaiting;
};

std::string ReportOf(const Json &aReport) { return SDKHelper::PartOf(aReport, "report"); }

std::string FieldsOf(const Json &aReport)
{
    // An `a` of "1" and a `b` of "2" give "|_|a=1|_|b=2"; an object without entries gives an empty
    // line.
    std::string line;
    for (const auto &[key, value] : aReport.items())
        line += "|_|" + key + "=" + SDKHelper::TextOf(aReport, key.c_str());
    return line;
}

Source dohSender(DNSReportSender::ActionDoh, &ReportOf), sceneSender(DNSReportSender::ActionScene, &FieldsOf);
}

void Diagnostics::doSwitch(const std::string &aValues)
{
    try
    {
        const Json switches = SDKHelper::ReadAnswer(aValues);
        const auto find = [&](const char *aName) -> const Json *
        {
            const Json &found = SDKHelper::PartOf(switches, aName);
            return SDKHelper::NumberOf(found, "enable") == 1 ? &found : nullptr;
        };
        if (const Json *pings = find("ping_sw"))
        {
            UDPing::Instance().setWebInfo(pings->dump());
            UDPing::Instance().startPing();
        }
        if (const Json *probes = find("doh_sw"); probes && !dohSender.SwitchOn(*probes))
            Console::Info("doh采样未命中/已初始化");
        if (const Json *stays = find("stay_sw"))
        {
            // A rate of 4 draws from 1 to 3, and only 1 switches on; a rate of 2 leaves just 1, so
            // it hits each time. A miss doesn't touch the source, so a later `doSwitch` may draw
            // again.
            const bool isChosen = DNSReportSender::Draw(SDKHelper::NumberOf(*stays, "samprate")) == 1;
            Console::Info(isChosen && sceneSender.SwitchOn(*stays) ? "采样命中" : "scene采样未命中/已初始化");
        }
    }
    catch (const std::exception &error)
    {
        // What was switched on before the exception stays on; the entries after it aren't looked
        // at.
        Console::Warn("---paserWebInfo---Exception =" + std::string(error.what()));
    }
}

void Diagnostics::doDohReport(const std::string &aValues)
{
    // False means that the report was queued, and goes out once `doSwitch` turns the source on.
    if (!dohSender.Take(aValues)) Console::Info("dohSender is null");
}

void Diagnostics::addSceneReport(const std::string &aReportJson)
{
    if (aReportJson.empty()) return Console::Error("report is null!");
    Guard("a report of how long players stay", [&] { sceneSender.Take(aReportJson); });
}
