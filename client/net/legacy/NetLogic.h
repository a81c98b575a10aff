#pragma once

#include "client/net/legacy/NetMono.h"

namespace Quillmark::Net
{
/// The older socket client as scripts use it. Before `Init`, and after `Cleanup`, everything but connecting does
/// nothing.
class NetLogic
{
public:
    static bool Inited() { return bool(mono); }
    static void Init();
    /// Also does what `Init` does.
    static void Connect(const std::string &aHost, int32_t aPort);
    static void Disconnect();
    /// Connected, or on the way to it.
    static bool GetNetState();

    static bool LuaSend(uint32_t aHandle, const std::string &aMethod, std::string_view aBuffer, bool aWaitRecv);
    static bool Send(uint32_t aHandle, const std::string &aMethod, std::string_view aBuffer);
    static void IssueResend();

    static void InitLuaCallbacks(const NetMixService::StateWatcher &aStateWatcher,
                                 const NetMixService::MessageWatcher &aMessageHandler);
    static void CleanLuaCallbacks() { InitLuaCallbacks({}, {}); }
    static void RegisterMessageHandler(const std::string &aMethod, bool aMuteLua, const MessageCallback &aCallback);
    static void CleanMessageHandler(const std::string &aMethod);
    static void CleanAllMessageHandler();
    static void SetApplicationPause(bool aIsPause);

    /// Ends the connection at once.
    static void Cleanup();

private:
    static Engine::Ref<NetMono> mono;
};
}
