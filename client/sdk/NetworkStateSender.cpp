/*
 * Gathers notes of network trouble and logs them with a capture by the platform, one capture at a
 * time: `Update` asks for it, `OnGetResult` ends it.
 */
#include "client/sdk/NetworkStateSender.h"

#include "client/core/Log.h"
#include "client/sdk/SdkEntry.h"

using Quillmark::Framework::Log;

NetworkStateSender &NetworkStateSender::GetInst()
{
    static NetworkStateSender instance;
    return instance;
}

void NetworkStateSender::Update()
{
    if (!mIsGetting && !mInfos.empty()) BeginToGet();
}

void NetworkStateSender::BeginToGet()
{
    mIsGetting = true;
    SDK::SdkEntry<"getNetworkCapture", void(SDK::Text)>::Call("");
}

void NetworkStateSender::OnGetResult(const std::string &aJson)
{
    std::string report = "用户网络环境异常\n";
    // Notes added during the capture are included; the emptied list keeps `Update` idle.
    for (const std::string &info : std::exchange(mInfos, {})) report += info + "\n";
    Log::SendLog_CS(report + aJson + "\n", 1);
    mIsGetting = false;
}
