/*
 * Turns what players do and what goes wrong into JSON texts and hands them to the platform. Events
 * from C++ and from scripts meet in `SendEvent`, which sets the player and device fields kept in
 * the manager beside the event's own details, so those fields have to be filled before the first
 * event. Errors from both sides meet in `SendLog`, which lets through only texts that `IsNew`
 * doesn't remember.
 */
#include "client/assets/AssetMgr.h"
#include "client/core/Log.h"
#include "client/core/TimeUtil.h"
#include "client/sdk/Platform.h"
#include "client/sdk/QuillMarkSDKManager.h"
#include "client/sdk/SDKHelper.h"
#include "engine/core/Console.h"
#include "engine/core/Repeats.h"

#include <mutex>
#include <nlohmann/json.hpp>
#include <random>
#include <unordered_set>

using namespace Engine;
using Quillmark::Framework::Log;
using Quillmark::Framework::AssetManager::AssetMgr;

// What the game tells the platform of its players, its errors and itself.
namespace SDK
{
using Manager = QuillMarkSDKManager;

namespace
{
// Puts a backslash before quotes and backslashes, so that JSON can stand inside a quoted text:
// {"a":1} becomes {\"a\":1}.
std::string Escaped(const std::string &aText)
{
    std::string escaped;
    for (const char letter : aText)
    {
        if (letter == '"' || letter == '\\') escaped += '\\';
        escaped += letter;
    }
    return escaped;
}

// The line is itself JSON, a list with one text whose parts are told apart by their place between
// the bars. Details go in as they are, so they must come escaped already; `Write` then escapes the
// whole line once more as the value of "content".
void SendEvent(const std::string &aEventID, const std::string &aUId, const std::string &aDetails)
{
    const std::string line = "[\"OnEventSDK|" + Manager::m_serverId + "|" + Manager::m_pid + "|" + Manager::m_pl + "|" +
                             Manager::m_os + "|" + aUId + "|" + std::to_string(TimeUtil::GetServerTime()) + "|" +
                             Manager::m_uuid + "|" + aEventID + "|" + aDetails + "|" + Manager::m_regPlosgn + "\"]";
    Platform::retention(SDKHelper::Write(Json{{"content", line}}));
}

std::string Details(const RetentionDict &aDict)
{
    std::string details;
    // Values are JSON texts already and get no quotes here: a with 1 and b with "x" give
    // "a":1,"b":"x" before the escaping. The braces are left to the caller.
    for (const auto &[key, value] : aDict.retentionDict())
        details += (details.empty() ? "\"" : ",\"") + key + "\":" + value;
    return Escaped(details);
}

std::string FirstLines(const std::string &aText, int32_t aCount)
{
    std::string lines;
    for (size_t begin = 0; aCount-- > 0 && begin < aText.size();)
    {
        // Without a further line break `find` gives npos, which `min` cuts to the text's end;
        // `begin` then lies past it and the loop stops. The breaks are dropped: two lines of
        // "a\nb\nc" give "ab".
        const size_t end = std::min(aText.find('\n', begin), aText.size());
        lines += aText.substr(begin, end - begin);
        begin = end + 1;
    }
    return lines;
}

/// Whether the text goes out for the first time. A time in front makes no other text of it. Only the latest ones are
/// remembered, for there may be numbers in them.
bool IsNew(std::string_view aText)
{
    constexpr size_t MOST = 10'000;
    static std::mutex mutex;
    static std::unordered_set<size_t> sent;
    const std::lock_guard lock(mutex);
    // Forgets all at once, so a text sent before can go out once more after this.
    if (sent.size() >= MOST) sent.clear();
    return sent.insert(std::hash<std::string_view>()(Repeats::WithoutTime(aText))).second;
}

void SendLog(const char *aEnv, const Json &aName, const std::string &aLog)
{
    thread_local bool isAtWork = false; // a failure here is a grave line too, and would come back
    // The outer call gets the old false and goes on; a call from within it, on the same thread,
    // gets true and leaves.
    if (std::exchange(isAtWork, true)) return;
    Guard("the report of an error",
          [&]
          {
              if (!IsNew(aLog)) return; // first, or a script that fails in each frame would fill the log
              const std::string report = SDKHelper::Write(Json{{"env", aEnv},
                                                               {"name", aName},
                                                               {"detail", aLog},
                                                               {"scriptVersion", Manager::GetScriptVersion()},
                                                               {"serverid", Manager::m_serverId}});
              Log::Info("<color=blue>发送log Json如下\n" + report + "</color>");
              Platform::sendLog(report);
          });
    // Left at true, this would silence all later reports of the thread.
    isAtWork = false;
}
}

std::string Manager::GetPackageVersion() { return AssetMgr::Instance ? AssetMgr::Instance->PackageVersion : ""; }
std::string Manager::GetScriptVersion() { return AssetMgr::Instance ? AssetMgr::Instance->HotfixVersion : ""; }

void Manager::Retention(Text aEventID, Text aUId, const RetentionDict *aDefineKV)
{
    if (!aDefineKV) return SendEvent(aEventID, aUId, "{}");
    static std::minstd_rand random(std::random_device{}());
    // A copy, so that the caller's dictionary stays as it was. `Add` throws if the caller has used
    // the key "random_num" itself.
    RetentionDict details = *aDefineKV;
    details.Add("random_num", std::uniform_int_distribution(1'000'000, 9'999'998)(random));
    SendEvent(aEventID, aUId, "{" + Details(details) + "}");
}

// The script's text is not escaped here; it must already fit into the quoted line.
void Manager::RetentionForLua(Text aEventID, Text aUId, Text aKvstring) { SendEvent(aEventID, aUId, aKvstring); }

void Manager::SendLog_CS(Text aLog, int32_t aNameLines)
{
    // With no lines asked for, the name is a JSON null.
    SendLog("Host", aNameLines > 0 ? Json(FirstLines(aLog, aNameLines)) : Json(), aLog);
}

void Manager::SendLog_lua(Text aLogName, Text aLog) { SendLog("Lua", aLogName, aLog); }
}
