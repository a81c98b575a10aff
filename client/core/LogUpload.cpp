#include "client/core/LogUpload.h"

#include "client/core/Log.h"
#include "client/core/LogFile.h"
#include "engine/core/Json.h"

#include <chrono>
#include <nlohmann/json.hpp>
#include <unordered_map>

using namespace Engine;

namespace Quillmark::Framework
{
Hook<void(const std::string &)> LogUpload::Service{"the platform's log service"};
Hook<std::string()> LogUpload::HotfixVersion{"the version of the resources"};
Hook<std::string()> LogUpload::PackageVersion{"the version of the package"};

namespace
{
std::string ToText(const Json &aRecord, int aIndent)
{
    return aRecord.dump(aIndent, ' ', false, Json::error_handler_t::replace); // lines may hold any bytes
}
}

void LogUpload::SendLog(const std::string &aEnv, const std::string &aName, const std::string &aMsg)
{
    static bool sending = false; // what goes wrong here is logged too
    if (std::exchange(sending, true)) return;

    LogFile::MarkFatal();
    using Clock = std::chrono::steady_clock;
    static std::unordered_map<std::string, Clock::time_point> lastOfName;
    const auto now = Clock::now();
    const auto [last, isNew] = lastOfName.try_emplace(aName, now);
    const std::chrono::duration<float, std::milli> passed = now - last->second;
    if (isNew || passed.count() > Log::UploadInterval)
    {
        last->second = now;
        try
        {
            Service(ToText({{"env", aEnv}, {"name", aName}, {"detail", aMsg}, {"scriptVersion", HotfixVersion()}}, 4));
        }
        catch (const std::exception &error)
        {
            Log::Warn("SDK SendLog Failed !!! " + std::string(error.what()));
        }
    }
    sending = false;
}
}
