#pragma once

#include <cstdint>
#include <string>

/// What the platform's web service says about how the client is to behave. Main thread only.
class SDKConfigGetter
{
public:
    /// The answer comes as a callback of the number `SDK::WEB_CONFIG`.
    static void GetConfig();
    /// Keeps the answer. Where the service couldn't be reached, it is asked again after five seconds.
    static void SetConfigResult(const std::string &aJson);

    static std::string configStr;
    /// Problems with the network are to be reported.
    static bool isEnableNetworkCheck;
};
