#pragma once

#include "client/net/Inbox.h"
#include "client/net/legacy/NetBuffer.h"
#include "client/net/legacy/Transfers.h"

#include <atomic>
#include <deque>
#include <mutex>
#include <optional>

namespace Quillmark::Net
{
using Framework::Net::Packet;

/// One change of a socket client's state.
struct NetStateChangeNote
{
    int32_t preState;
    int32_t newState;
};

/// Connects to one game server at a time. What it hears, and what becomes of its state, waits in queues until the main
/// thread takes it. Failures show as changes of the state.
class NetSocket : public std::enable_shared_from_this<NetSocket>
{
public:
    enum class Status : int32_t
    {
        Disconnected,
        Connecting,
        Connected,
        Disconnecting,
    };

    ~NetSocket();

    /// Does nothing unless it is disconnected. After 3 s it counts as failed, but may still succeed later.
    void Connect(const std::string &aHost, int32_t aPort);
    /// False if it can't be sent. Otherwise it is on its way, which doesn't mean that it arrives.
    bool Send(std::string_view aMsg);
    void SendPing();
    /// Does nothing unless it is connected.
    void Disconnect();
    /// Ends the client for good, whatever its state. Nothing comes from it any more, and what came is dropped.
    void Dispose();

    Status State() const;
    bool IsConnected() const { return State() == Status::Connected; }
    bool IsDisconnected() const { return State() == Status::Disconnected; }
    bool GetNetState() const { return !IsDisconnected(); }

    /// The next of each, or none.
    std::unique_ptr<Packet> TakePacket() { return Packets.Take(); }
    std::optional<NetStateChangeNote> TakeStateNote();
    bool HasStateNote() const;
    /// Lines for the log, which other threads had to say.
    std::vector<std::string> TakeLogLines();
    /// Goes on where packets were taken that were too many. Once a frame.
    void ReadOn();

    /// Whether the app is paused. Then only so many packets may wait; later ones are dropped.
    std::atomic<bool> isApplicationPause = false;
    std::atomic<int32_t> onPauseReceivedPacketNum = 0;

private:
    using Lock = std::lock_guard<std::recursive_mutex>;

    // With the lock.
    void ChangeState(Status aTarget);
    void Cleanup();
    void SendCore(std::string_view aData);

    // On the network thread.
    void ConnectTo(const Socket &aSocket, const asio::ip::tcp::endpoint &aPlace);
    void WatchConnect(const Socket &aSocket);
    void FailConnect(const Socket &aSocket);
    void ConnectCallback(const Socket &aSocket, const asio::error_code &aError);
    void Receive(std::shared_ptr<ReceiveHelper> aHelper);
    void ReceiveCallback(std::shared_ptr<ReceiveHelper> aHelper, const asio::error_code &aError, size_t aCount);
    /// False if it can't be a frame, or not one that there is room for.
    bool CheckFrame(ReceiveHelper &aHelper);
    void ReceivedPacket(bool aIsPing, int32_t aOffset, int32_t aLength);
    void Send(const std::shared_ptr<SendHelper> &aHelper);
    void SendCallback(std::shared_ptr<SendHelper> aHelper, const asio::error_code &aError, size_t aCount);

    mutable std::recursive_mutex mStateLock;
    Status currState = Status::Disconnected;
    std::deque<NetStateChangeNote> StateNotes;
    std::vector<std::string> mLogLines;
    Socket socket; // the current one; others are of attempts that nobody waits for
    bool needHash = false;
    bool mDisposed = false;
    NetBuffer sendBufferTmp;
    std::shared_ptr<SendHelper> mSendHelper; // of the current socket, or the last one

    Framework::Net::Inbox Packets;
    std::shared_ptr<ReceiveHelper> mHeld; // waits until there is room among the packets

    NetBuffer receiveBuffer; // belongs to the network thread
};
}
