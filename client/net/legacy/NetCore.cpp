#include "client/net/legacy/NetCore.h"

#include "client/core/Log.h"
#include "client/core/TimeUtil.h"
#include "client/net/NetworkMgr.h"
#include "client/net/legacy/PbSerializer.h"
#include "engine/core/AsText.h"

#include <algorithm>

using Engine::AsText;
using Quillmark::Framework::Log;
using Quillmark::Framework::Net::NetworkMgr;

namespace Quillmark::Net
{
namespace
{
constexpr int32_t DAMAGED = -1; // an error code of our own
}

NetCore::NetCore(INetCoreService &aService) : serializer(std::make_unique<PbSerializer>()), netService(aService)
{
    conn->onPauseReceivedPacketNum = 100;
}

void NetCore::Connect(const std::string &aHost, int32_t aPort)
{
    serializer->SetToken({});
    netService.OnWait();
    conn->Connect(aHost, aPort);
}

bool NetCore::Send(uint32_t aHandle, const std::string &aMethod, std::string_view aBuffer, bool aWaitRecv)
{
    lastSentMsg = {aHandle, aMethod, std::string(aBuffer)};
    if (aWaitRecv)
    {
        waitMethod = aMethod;
        netService.OnWait();
    }
    return conn->Send(serializer->Serialize(aHandle, aMethod, aBuffer));
}

void NetCore::IssueResend()
{
    if (!lastSentMsg || isRenting) return;
    const auto &[handle, method, buffer] = *lastSentMsg;
    isRenting = conn->Send(serializer->Serialize(handle, method, buffer));
}

bool NetCore::EndResend(const std::string &aMethod)
{
    return isRenting && lastSentMsg->method == aMethod && std::exchange(isRenting, false);
}

void NetCore::Update()
{
    const bool hasChanged = conn->HasStateNote(); // asked first, so that what came before the change is in the queue
    conn->ReadOn();
    TickPacket();
    for (const std::string &line : conn->TakeLogLines()) Log::Fatal(line);
    if (hasChanged) TickState();
}

void NetCore::TickPacket()
{
    constexpr int MOST = 10;
    for (int count = 0; count < MOST; ++count)
    {
        auto packet = conn->TakePacket();
        if (!packet) return;
        Dispatch(*packet);
        NetworkMgr::PacketObjectPool.Restore(std::move(packet));
    }
}

void NetCore::TickState()
{
    if (const auto note = conn->TakeStateNote()) netService.OnStateChanged(note->preState, note->newState);
}

void NetCore::Dispatch(const Packet &aPack)
{
    if (aPack.IsPing) return;
    Message message = serializer->Deserialize(AsText(aPack.Payload));
    if (!message.IsWhole)
    {
        Log::Warn("a damaged message came from the server, of the method \"" + message.Method + '"');
        if (!message.ErrCode) message.ErrCode = DAMAGED; // it must not pass for a success
    }
    TimeUtil::SetServerDiffTime(message.Time);
    if (!waitMethod.empty() && waitMethod == message.Method)
    {
        waitMethod.clear();
        netService._ReceivedWaitEnd();
    }
    netService.Dispach(message);
}

void NetCore::RegisterMessageHandler(const std::string &aMethod, bool aMuteLua, const MessageCallback &aCallback)
{
    const auto found = std::ranges::find(messageHandlers, aMethod, &MessageHandler::Method);
    MessageHandler handler{aMethod, aMuteLua, aCallback};
    if (found == messageHandlers.end()) messageHandlers.push_back(std::move(handler));
    else *found = std::move(handler);
}

void NetCore::CleanMessageHandler(const std::string &aMethod)
{
    std::erase_if(messageHandlers, [&](const MessageHandler &aHandler) { return aHandler.Method == aMethod; });
}

const MessageHandler *NetCore::FindMessageHandler(const std::string &aMethod) const
{
    const auto found = std::ranges::find(messageHandlers, aMethod, &MessageHandler::Method);
    return found != messageHandlers.end() ? &*found : nullptr;
}
}
