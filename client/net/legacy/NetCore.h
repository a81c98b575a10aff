#pragma once

#include "client/net/legacy/MessageHandler.h"
#include "client/net/legacy/NetSocket.h"

namespace Quillmark::Net
{
/// What the core of the older socket client tells.
class INetCoreService
{
public:
    virtual ~INetCoreService() = default;
    virtual void Dispach(const Message &aMsg) = 0;
    virtual void OnStateChanged(int32_t aPrev, int32_t aCurr) = 0;
    /// The player has to wait, and has to no more.
    virtual void OnWait() = 0;
    virtual void _ReceivedWaitEnd() = 0;
};

/// The half of the older socket client that lives on the main thread: it wraps what is sent, and hands on what came,
/// frame by frame.
class NetCore
{
public:
    struct LastSentMsg
    {
        uint32_t handle = 0;
        std::string method;
        std::string buffer;
    };

    explicit NetCore(INetCoreService &aService);
    ~NetCore() { Close(); }
    NetCore(const NetCore &) = delete;

    void Connect(const std::string &aHost, int32_t aPort);
    void Disconnect() { conn->Disconnect(); }
    /// Closes the connection in any state.
    void Close() { conn->Dispose(); }
    bool GetNetState() const { return !IsDisconnected(); }
    bool IsDisconnected() const { return conn->IsDisconnected(); }

    /// With aWaitRecv, the player waits for the answer.
    bool Send(uint32_t aHandle, const std::string &aMethod, std::string_view aBuffer, bool aWaitRecv);
    void SendPing() { conn->SendPing(); }
    /// Sends the last call once more, unless that is under way.
    void IssueResend();

    /// The work of one frame: no more than 10 messages, so that many don't halt the game, then one change of state.
    void Update();
    void SetApplicationPause(bool aIsPause) { conn->isApplicationPause = aIsPause; }

    /// Takes the place of what was registered for the method.
    void RegisterMessageHandler(const std::string &aMethod, bool aMuteLua, const MessageCallback &aCallback);
    void CleanMessageHandler(const std::string &aMethod);
    void CleanAllMessageHandler() { messageHandlers.clear(); }
    const MessageHandler *FindMessageHandler(const std::string &aMethod) const;

    /// The message answers a call that was sent again; then that has ended.
    bool EndResend(const std::string &aMethod);

private:
    void TickPacket();
    void TickState();
    void Dispatch(const Packet &aPack);

    const std::shared_ptr<NetSocket> conn = std::make_shared<NetSocket>();
    const std::unique_ptr<ISerializer> serializer;
    INetCoreService &netService;
    std::vector<MessageHandler> messageHandlers;
    std::string waitMethod; // whose answer the player waits for
    bool isRenting = false; // the last call was sent again
    std::optional<LastSentMsg> lastSentMsg;
};
}
