#include "client/core/IApp.h"
#include "client/core/Log.h"
#include "client/core/TimeUtil.h"
#include "client/lua/UIPopupHelper.h"
#include "client/sdk/JsonWrapper.h"
#include "client/sdk/Platform.h"
#include "client/sdk/QuillMarkSDKManager.h"
#include "client/sdk/SDKHelper.h"
#include "engine/core/Console.h"
#include "engine/core/Device.h"
#include "engine/core/Preferences.h"
#include "engine/core/Repeats.h"
#include "engine/render/Screen.h"

#include <mutex>
#include <nlohmann/json.hpp>
#include <random>
#include <unordered_set>

using namespace Engine;
using Quillmark::Framework::Log;

// What the game tells the platform of its players, its errors and itself.
namespace SDK
{
using Manager = QuillMarkSDKManager;

int32_t Manager::AppleReview = NOT_REVIEW, Manager::AndroidReview = NOT_REVIEW;
bool Manager::HasReceiveReviewResult = false;

namespace
{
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
    for (const auto &[key, value] : aDict.retentionDict())
        details += (details.empty() ? "\"" : ",\"") + key + "\":" + value;
    return Escaped(details);
}

std::string FirstLines(const std::string &aText, int32_t aCount)
{
    std::string lines;
    for (size_t begin = 0; aCount-- > 0 && begin < aText.size();)
    {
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
    if (sent.size() >= MOST) sent.clear();
    return sent.insert(std::hash<std::string_view>()(Repeats::WithoutTime(aText))).second;
}

void SendLog(const char *aEnv, const Json &aName, const std::string &aLog)
{
    thread_local bool isAtWork = false; // a failure here is a grave line too, and would come back
    if (std::exchange(isAtWork, true)) return;
    Guard("the report of an error",
          [&]
          {
              if (!IsNew(aLog)) return; // nor does it fill the log, as where a script fails in each frame
              const std::string report = SDKHelper::Write(Json{{"env", aEnv},
                                                               {"name", aName},
                                                               {"detail", aLog},
                                                               {"scriptVersion", Manager::GetScriptVersion()},
                                                               {"serverid", Manager::m_serverId}});
              Log::Info("<color=blue>发送log Json如下\n" + report + "</color>");
              Platform::sendLog(report);
          });
    isAtWork = false;
}

constexpr const char *HOT_PATCH = "HOT_PATCH_KEY", *DEV_MODE = "IS_DEV_MODE", *NOVICE = "IS_NOVICE";
}

void Manager::Retention(Text aEventID, Text aUId, const RetentionDict *aDefineKV)
{
    if (!aDefineKV) return SendEvent(aEventID, aUId, "{}");
    static std::minstd_rand random(std::random_device{}());
    RetentionDict details = *aDefineKV;
    details.Add("random_num", std::uniform_int_distribution(1'000'000, 9'999'998)(random));
    SendEvent(aEventID, aUId, "{" + Details(details) + "}");
}

void Manager::RetentionForLua(Text aEventID, Text aUId, Text aKvstring) { SendEvent(aEventID, aUId, aKvstring); }

void Manager::SetInitRetention(Text aQuality)
{
    if (!DeviceInfo()) return;
    RetentionDict details;
    details.Add("device_quality", aQuality);
    details.Add("device_model", DeviceInfo()->Model);
    details.Add("graphics_name", Screen::CardName());
    details.Add("cpu_frequency", Device::ProcessorSpeed());
    details.Add("memory_size", Device::Memory());
    details.Add("pl", m_pl);
    details.Add("network", DeviceInfo()->Network);
    details.Add("os", m_os);
    details.Add("package_name", DeviceInfo()->PackageName);
    details.Add("app_version", "0.0.1");
    Retention("device_log", "", &details);
}

void Manager::SendLog_CS(Text aLog, int32_t aNameLines)
{
    SendLog("Host", aNameLines > 0 ? Json(FirstLines(aLog, aNameLines)) : Json(), aLog);
}

void Manager::SendLog_lua(Text aLogName, Text aLog) { SendLog("Lua", aLogName, aLog); }

void Manager::SetReview(Text aParam)
{
    Log::Info("收到Review内容:" + aParam);
    const Json answer = JsonWrapper::DeserializeObject<Json>(aParam);
    if (SDKHelper::TextOf(answer, "errornu") != "0")
        return Quillmark::UI::UIPopupHelper::ShowOneButtonBox(
            "尊敬的指挥官, 当前网络环境差, 请点击确定重试", [](int32_t) { CheckReview(); }, "",
            Quillmark::UI::EUILay::ATTENTION);
    AndroidReview = JsonWrapper::DeserializeObject<AppleReviewInfo>(aParam).applereview;
    HasReceiveReviewResult = true;
    Quillmark::IApp::Current().SDKInitializationComplete();
}

void Manager::GetVersion(Text aValues)
{
    constexpr int32_t GET_VERSION_STATE = 300003;
    Guard("the event of a new version", [&] { FireLuaEvent(GET_VERSION_STATE, aValues); });
}

bool Manager::UseHotPatch()
{
    if (!Preferences::Has(HOT_PATCH)) Preferences::SetInt(HOT_PATCH, 1);
    return Preferences::GetInt(HOT_PATCH, 1) == 1;
}

void Manager::SetUseHotPatch(bool aUse) { Preferences::SetInt(HOT_PATCH, aUse); }
bool Manager::IsDevMode() { return Preferences::GetInt(DEV_MODE) == 1; }
void Manager::SetDevMode(bool aIsOn) { Preferences::SetInt(DEV_MODE, aIsOn); }
bool Manager::IsNovice() { return Preferences::GetInt(NOVICE) == 1; }
void Manager::SetNovice(bool aIs) { Preferences::SetInt(NOVICE, aIs); }
bool Manager::isDvelopment() { return Device::IsDevelopment(); }
}
