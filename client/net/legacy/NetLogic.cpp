#include "client/net/legacy/NetLogic.h"

#include "engine/core/Describe.h"
#include "engine/scene/GameEnd.h"
#include "engine/scene/SceneObject.h"

using namespace Engine;

namespace Quillmark::Net
{
static const auto description =
    Describe<NetLogic>("Quillmark.Net.NetLogic")
        .Property<&NetLogic::Inited>()
        .Members<&NetLogic::Init, &NetLogic::Connect, &NetLogic::Disconnect, &NetLogic::GetNetState, &NetLogic::LuaSend,
                 &NetLogic::InitLuaCallbacks, &NetLogic::CleanLuaCallbacks, &NetLogic::Cleanup>()
        .Defaults<&NetLogic::LuaSend>({"", false});
static const bool registered = (GameEnd::On(EGameEnd::PARTS, &NetLogic::Cleanup), true);

Ref<NetMono> NetLogic::mono;

void NetLogic::Init()
{
    if (mono) return;
    SceneObject *object = SceneObject::Make("[Network]");
    object->Persist();
    mono = object->Add<NetMono>();
}

void NetLogic::Connect(const std::string &aHost, int32_t aPort)
{
    Init();
    mono->netService.core.Connect(aHost, aPort);
}

void NetLogic::Disconnect()
{
    if (mono) mono->netService.core.Disconnect();
}

bool NetLogic::GetNetState() { return mono && mono->netService.core.GetNetState(); }

bool NetLogic::LuaSend(uint32_t aHandle, const std::string &aMethod, std::string_view aBuffer, bool aWaitRecv)
{
    return mono && mono->netService.core.Send(aHandle, aMethod, aBuffer, aWaitRecv);
}

bool NetLogic::Send(uint32_t aHandle, const std::string &aMethod, std::string_view aBuffer)
{
    return LuaSend(aHandle, aMethod, aBuffer, true);
}

void NetLogic::IssueResend()
{
    if (mono) mono->netService.core.IssueResend();
}

void NetLogic::InitLuaCallbacks(const NetMixService::StateWatcher &aStateWatcher,
                                const NetMixService::MessageWatcher &aMessageHandler)
{
    if (!mono) return;
    mono->netService.LStateWatcher = aStateWatcher;
    mono->netService.LMessageHandler = aMessageHandler;
}

void NetLogic::RegisterMessageHandler(const std::string &aMethod, bool aMuteLua, const MessageCallback &aCallback)
{
    if (mono) mono->netService.core.RegisterMessageHandler(aMethod, aMuteLua, aCallback);
}

void NetLogic::CleanMessageHandler(const std::string &aMethod)
{
    if (mono) mono->netService.core.CleanMessageHandler(aMethod);
}

void NetLogic::CleanAllMessageHandler()
{
    if (mono) mono->netService.core.CleanAllMessageHandler();
}

void NetLogic::SetApplicationPause(bool aIsPause)
{
    if (mono) mono->netService.core.SetApplicationPause(aIsPause);
}

void NetLogic::Cleanup() { DestroyNow(std::exchange(mono, nullptr)); }
}
