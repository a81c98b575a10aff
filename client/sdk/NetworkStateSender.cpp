#include "client/sdk/NetworkStateSender.h"

#include "client/sdk/QuillMarkSDKManager.h"
#include "client/sdk/SDKConfigGetter.h"

using SDK::QuillMarkSDKManager;

NetworkStateSender &NetworkStateSender::GetInst()
{
    static NetworkStateSender instance;
    return instance;
}

void NetworkStateSender::Update()
{
    if (SDKConfigGetter::isEnableNetworkCheck && !mIsGetting && !mInfos.empty()) BeginToGet();
}

void NetworkStateSender::BeginToGet()
{
    mIsGetting = true;
    QuillMarkSDKManager::GetNetworkCapture();
}

void NetworkStateSender::OnGetResult(const std::string &aJson)
{
    std::string report = "用户网络环境异常\n";
    for (const std::string &info : std::exchange(mInfos, {})) report += info + "\n";
    QuillMarkSDKManager::SendLog_CS(report + aJson + "\n", 1);
    mIsGetting = false;
}
