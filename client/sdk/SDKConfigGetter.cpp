/*
 * Asks the platform's web service for the client's settings and keeps them. `GetConfig` only sends
 * the request; the answer is handed to `SetConfigResult`, which stores it or, through `Retry`, has
 * the request sent again.
 */
#include "client/sdk/SDKConfigGetter.h"

#include "client/core/Log.h"
#include "client/core/Timer.h"
#include "client/sdk/Platform.h"
#include "client/sdk/SDKHelper.h"
#include "client/sdk/SDKRecords.h"
#include "engine/core/Console.h"
#include "engine/core/Describe.h"

#include <nlohmann/json.hpp>

using namespace Engine;
using Quillmark::Framework::Log;
using Quillmark::Framework::Timer;

static const auto description =
    Describe<SDKConfigGetter>("SDKConfigGetter")
        .Members<&SDKConfigGetter::GetConfig, &SDKConfigGetter::configStr, &SDKConfigGetter::isEnableNetworkCheck>();

std::string SDKConfigGetter::configStr;
bool SDKConfigGetter::isEnableNetworkCheck = false;

static void Retry()
{
    static int32_t timer = -1;
    Timer::Cancel(timer); // several failures are still one retry
    timer = Timer::ExecuteInRealTime(&SDKConfigGetter::GetConfig, 5);
}

void SDKConfigGetter::GetConfig() { Platform::callUniversalWebFunction(SDK::WEB_CONFIG, "getPlData/getPlData", ""); }

void SDKConfigGetter::SetConfigResult(const std::string &aJson)
{
    constexpr int32_t CONFIG = 111111; // what messages name the interface by
    Log::Info(aJson);
    try
    {
        const Json config = ParseJson(aJson);
        if (!config.is_object()) throw JsonError("must be an object");
        const std::string error = SDKHelper::TextOf(config, "errornu");
        if (error == "-1") return Retry();
        // Other errors don't stop the answer from being kept; the returned message is not used.
        if (!error.empty() && error != "0") SDKHelper::GetErrorMsg(config, CONFIG);
        // A missing or empty entry means off and must not reach `NumberOf`, where a text that is
        // no number throws and so leads to a retry.
        const bool isSaid = !SDKHelper::TextOf(config, "networkCheck").empty();
        isEnableNetworkCheck = isSaid && SDKHelper::NumberOf(config, "networkCheck") == 1;
        // Stored last: an answer that fails above leaves the earlier settings in place.
        configStr = aJson;
    }
    catch (const std::exception &error)
    {
        const std::string message = std::string("SetErrorMsg遇到问题 ") + error.what();
        Console::Error(message);
        Log::SendLog_CS(message, 2);
        Retry();
    }
}
