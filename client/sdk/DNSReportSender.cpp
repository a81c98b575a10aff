/*
 * Collects report lines and posts them in batches to a server. paserWebInfo reads the settings for
 * the sender's action, then the device's values. addLine draws whether a line is kept, adds those
 * values to it and, once enough lines wait, passes them through sendBuffer to send, which posts
 * them as a form. mMutex guards the settings, the lines and the posts under way, and is let go
 * before anything is sent. The trace ID is shared by all senders and has a mutex of its own.
 */
#include "client/sdk/DNSReportSender.h"

#include "client/sdk/SDKHelper.h"
#include "client/sdk/SdkEntry.h"
#include "engine/coding/Escape.h"
#include "engine/core/Console.h"

#include <algorithm>
#include <ctime>
#include <nlohmann/json.hpp>
#include <random>

using namespace Engine;

namespace
{
constexpr const char *SEPARATOR = "|_|", *ROWSEPARATOR = ",,,,";

std::mutex traces;
std::string trace;

template <SDK::EntryName Name>
std::string TextOf()
{
    return SDK::SdkEntry<Name, const char *()>::Copy().ToText();
}

using Fields = std::array<std::pair<const char *, std::string>, 3>;

// Spaces are let through by Escape and then become "+", so "a b" is sent as "a+b". The names go in
// unescaped and must be plain.
Bytes FormOf(const Fields &aFields)
{
    std::string form;
    for (const auto &[name, value] : aFields)
        form += (form.empty() ? "" : "&") + (name + ("=" + Escape(value, "-_.~ ")));
    std::ranges::replace(form, ' ', '+');
    return {form.begin(), form.end()};
}

std::string ToText(const Fields &aFields)
{
    std::string text;
    for (const auto &[name, value] : aFields) text += "[" + std::string(name) + ", " + value + "]\n";
    return text;
}
}

DNSReportSender::DNSReportSender(std::string aAction) : action(std::move(aAction)), reportUrl(REPORT_SERVER) {}

void DNSReportSender::paserWebInfo(const std::string &aInfo)
{
    if (aInfo.empty()) Console::Info("---paseWebInfo--- error = ");
    try
    {
        if (!aInfo.empty() && !ReadSettings(SDKHelper::ReadAnswer(aInfo)))
            Console::Warn("---paseWebInfo--- error = no support type");
    }
    catch (const std::exception &error)
    {
        Console::Warn("---paserWebInfo---Exception =" + std::string(error.what()));
    }
    // Runs even when the settings were empty or couldn't be read. It locks mMutex itself, which
    // ReadSettings has let go by now, also after an exception.
    ReadDevice();
}

// Picks the reader by the sender's action, and is false for an unknown one. The readers don't
// lock: they rely on the lock taken here. Only the timing action has its settings in an inner
// part, "cdn_info".
bool DNSReportSender::ReadSettings(const Json &aInfo)
{
    const std::lock_guard lock(mMutex);
    if (action == ActionTiming) paserTimingInfo(SDKHelper::PartOf(aInfo, "cdn_info"));
    else if (action == ActionUDPing) paserUDPingInfo(aInfo);
    else if (action == ActionDoh) paserDohInfo(aInfo);
    else if (action == ActionScene) paserStayInfo(aInfo);
    else return false;
    return true;
}

// What comes before something that can't be read holds all the same.

void DNSReportSender::paserTimingInfo(const Json &aInfo)
{
    reportUrl = SDKHelper::PartOf(aInfo, "reportUrl");
    samprate = SDKHelper::NumberOf(aInfo, "samprate");
    buffer = SDKHelper::NumberOf(aInfo, "buffer");
    rep_interval = SDKHelper::NumberOf(aInfo, "rep_interval");
}

void DNSReportSender::paserUDPingInfo(const Json &aInfo)
{
    reportUrl = SDKHelper::PartOf(aInfo, "reportUrl");
    // At 1, Draw gives 1 each time, so every line is kept.
    samprate = 1;
    buffer = SDKHelper::NumberOf(aInfo, "buffer");
    rep_interval = SDKHelper::NumberOf(aInfo, "rep_interval");
}

// Leaves rep_interval as it was.
void DNSReportSender::paserDohInfo(const Json &aInfo)
{
    reportUrl = SDKHelper::PartOf(aInfo, "reportUrl");
    samprate = SDKHelper::NumberOf(aInfo, "samprate");
    buffer = SDKHelper::NumberOf(aInfo, "buffer");
}

void DNSReportSender::paserStayInfo(const Json &aInfo)
{
    samprate = 1;
    buffer = SDKHelper::NumberOf(aInfo, "buffer");
    rep_interval = SDKHelper::NumberOf(aInfo, "rep_interval");
    // Read last here, so if one of the numbers can't be read, the address stays the earlier one.
    reportUrl = SDKHelper::PartOf(aInfo, "reportUrl");
}

void DNSReportSender::ReadDevice()
{
    Json device;
    // If this fails, `device` stays null and contains finds no key in it, so the fields below keep
    // their values.
    Guard("the device's information", [&] { device = SDKHelper::ReadAnswer(TextOf<"getDeviceInfo">()); });
    const std::string system = TextOf<"getOS">(), version = TextOf<"getSDKVersion">(), id = TextOf<"getUUID">();
    const std::pair<const char *, std::string *> fields[] = {
        {"Network", &network},       {"CarrierName", &carrierName}, {"SystemVersion", &os_version},
        {"AppVersion", &AppVersion}, {"PackageName", &PackageName}, {"Model", &Model},
        {"DeviceType", &DeviceType}, {"LibraryArch", &LibraryArch},
    };

    // Taken only now, so that no other thread waits while the library is asked.
    const std::lock_guard lock(mMutex);
    for (const auto &[key, field] : fields)
        if (device.contains(key)) *field = SDKHelper::TextOf(device, key);
    os = system;
    SDKVersion = version;
    uuid = id;
}

std::string DNSReportSender::traceID()
{
    const std::lock_guard lock(traces);
    return trace;
}

void DNSReportSender::SetTraceID(const std::string &aID)
{
    const std::lock_guard lock(traces);
    trace = aID;
}

// A line is kept when this gives 1. A rate of 10 draws from 1 to 9, which keeps about one line in
// nine; rates up to 2 keep every line.
int32_t DNSReportSender::Draw(int32_t aRate)
{
    // One generator for each thread, so that drawing needs no lock.
    thread_local std::minstd_rand random(std::random_device{}());
    return aRate > 2 ? std::uniform_int_distribution(1, aRate - 1)(random) : 1;
}

void DNSReportSender::addLine(const std::string &aLine)
{
    if (aLine.empty()) return;
    const int32_t number = Draw(samprate);
    Console::Info("---addLine---  number:" + std::to_string(number) + " line :" + aLine);
    std::unique_lock lock(mMutex);
    if (number == 1) lineList.push_back(WithDevice(aLine));
    // With a buffer of 3, the third kept line sends all three. The lock goes along, so no other
    // thread can take the same lines.
    if (std::ssize(lineList) >= buffer) sendBuffer(std::move(lock));
}

// Gives "line|_|network=...|_|carrierName=..." and so on. The caller must hold mMutex, as addLine
// does. traceID locks the other mutex inside it, so code that holds that one must not lock mMutex.
std::string DNSReportSender::WithDevice(const std::string &aLine) const
{
    std::string line = aLine;
    const auto add = [&](const char *aName, const std::string &aValue)
    { line.append(SEPARATOR).append(aName).append("=").append(aValue); };
    add("network", network);
    add("carrierName", carrierName);
    add("sdkVersion", SDKVersion);
    add("uuid", uuid);
    add("os", os);
    add("os_version", os_version);
    add("ctime", std::to_string(std::time(nullptr)));
    add("traceid", traceID());
    add("AppVersion", AppVersion);
    add("PackageName", PackageName);
    add("Model", Model);
    add("DeviceType", DeviceType);
    add("LibraryArch", LibraryArch);
    return line;
}

void DNSReportSender::sendBuffer(std::unique_lock<std::mutex> aLock)
{
    // Emptied under the lock, so that each line is sent once and new ones can gather meanwhile.
    const std::vector<std::string> lines = std::exchange(lineList, {});
    // send locks the same mutex, and would block for good if it were still held.
    aLock.unlock();
    send(lines);
}

void DNSReportSender::send(const std::vector<std::string> &aCurrent)
{
    std::string data;
    // The separator goes before each line but the first: "a" and "b" give "a,,,,b".
    for (const std::string &line : aCurrent) data += (&line == aCurrent.data() ? "" : ROWSEPARATOR) + line;
    const Fields fields{{{"action", action}, {"gn", TextOf<"getGN">()}, {"data", std::move(data)}}};
    std::unique_lock lock(mMutex);
    // Copied under the lock, since paserWebInfo may change the address at any time.
    const std::string address = reportUrl + "/api/timing";
    // Finished posts are let go only here, so the last ones stay until the next send.
    std::erase_if(mUnderWay, [](const auto &aPost) { return aPost->IsDone(); });
    const bool isStuck = mUnderWay.size() >= MOST_UNDER_WAY;
    lock.unlock();
    // These lines are dropped, not put back: lineList has already been emptied of them.
    if (isStuck) return Console::Info("---send---  " + address + " doesn't answer: lost are values:" + ToText(fields));

    // Runs after send may have returned, so it holds its own copy of the text and nothing of the
    // sender.
    const auto report = [values = ToText(fields)](const WebRequest &aRequest)
    {
        if (aRequest.Error().empty())
            Console::Info("---send---  " + (aRequest.Code() == 200 ? "OK" : std::to_string(aRequest.Code())) +
                          " value:" + values);
        else Console::Info("---send---Exception =" + aRequest.Error());
    };
    constexpr int32_t TIME_OUT = 100; // seconds
    Console::Info("---send---  " + address + " values:" + ToText(fields));
    auto post = WebRequest::Post(address, FormOf(fields), {{"Content-Type", "application/x-www-form-urlencoded"}},
                                 report, TIME_OUT);
    lock.lock();
    // Keeps the post and makes it count towards the limit above until it is done.
    mUnderWay.push_back(std::move(post));
}
