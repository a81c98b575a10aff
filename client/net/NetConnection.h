#pragma once

#include "client/core/Hook.h"
#include "client/lua/Callbacks.h"
#include "client/net/Buffer.h"

#include <memory>
#include <optional>

namespace Quillmark::Framework::Net
{
class Inbox;
class Link;
class Packet;
class SendQueue;
struct X509Certificate;
using X509CertificateCollection = std::vector<X509Certificate>;

enum class Status : int32_t
{
    Disconnected,
    Connecting,
    Connected,
};

/// A connection to a game server that comes back by itself when it breaks:
///
///   auto connection = NetConnection::Create(onMessage, false, onPingPong);
///   connection->ConnectTo("game.example.org", 8000);
///   connection->Send(login);  // waits for the connection, if need be
///
/// Messages come to the handlers, once a frame. While it connects, it tries anew every 4 s; when it breaks, it begins
/// after 1 s, whatever the speed of the game, and what waited to be sent is dropped: `OnReconnected` is the time to
/// send it again. Main thread only.
class NetConnection : public std::enable_shared_from_this<NetConnection>
{
public:
    using ResponseHandler = LuaIntegration::ExternalNetResponseHandler;
    using PingPongHandler = LuaIntegration::ExternalNetPingPongHandler;
    using ActionVoid = LuaIntegration::ActionVoid;

    static constexpr int32_t reconnectInterval = 4000; // ms
    static constexpr int32_t mMaxPackageNumOneFrame = 1000;

    /// Throws `std::invalid_argument` without a handler for messages.
    static std::shared_ptr<NetConnection> Create(const ResponseHandler &aExternalNetHandler, bool aUseIpv6 = false,
                                                 const PingPongHandler &aPingPongHandler = {});
    NetConnection(const ResponseHandler &aExternalNetHandler, bool aUseIpv6, const PingPongHandler &aPingPongHandler);
    ~NetConnection();
    NetConnection(const NetConnection &) = delete;

    /// The name by which connections are secured that `InitAuth` says nothing of.
    static Hook<std::string()> ConfiguredTLSHostName;
    /// Secures the connection by TLS from the next attempt on, unless the name is empty. The server must prove that
    /// name, and gets to see these certificates.
    void InitAuth(const std::string &aTLSHostName, const X509CertificateCollection &aCertCollection);

    void ConnectTo(const std::string &aHost, int32_t aPort);
    /// Drops the link and begins anew after 1 s.
    void Reconnect(const std::string &aMsg);
    /// Ends the connection for good, and drops the handlers. Before `ConnectTo` there is nothing to end.
    void Disconnect();
    /// As `Disconnect`, whatever state the connection is in.
    void Shutdown();

    /// Give the frame, or none if there is nothing to send.
    std::shared_ptr<Buffer> Send(std::string_view aPayload, bool aPriority = false);
    /// What scripts get who send no text.
    std::shared_ptr<Buffer> SendNothing(const Engine::Value &aPayload, bool aPriority);
    std::shared_ptr<Buffer> Ping();
    std::shared_ptr<Buffer> Pong();
    /// Withdraws the frame if it still waits to be sent.
    void RecycleBuffer(const std::shared_ptr<Buffer> &aBuffer);

    /// Whether the connection stands, and the server has sent something that nobody has read yet.
    bool CheckIsConnecting() const;
    bool StatusConnected() const { return mStatus == Status::Connected; }
    bool ClientConnected() const;
    /// Addresses as texts; empty without a connection.
    std::string LocalAddress() const;
    std::string HostAddr() const;

    /// The next message is tagged: the server asks that of the first one of each connection.
    bool mHashProcess = false;
    ActionVoid OnReconnected;
    ActionVoid OnStartReconnect;

    /// Does the connection's work of one frame. When a handler throws, the remaining packets wait for the next frame.
    void CheckPacket();

private:
    void TryConnect();
    void StartAttempt();
    void StepConnect();
    void OnConnected();
    /// Drops what waits to be sent. Tells whether that has been under way before.
    bool BeginAnew();
    /// The connection is lost, with so many bytes of a frame that didn't get whole.
    void Lose(bool aWasSending, const std::string &aReason, int32_t aHeld);
    void Deliver(const Packet &aPacket);
    std::shared_ptr<Buffer> SendControl(uint8_t aFlag);
    std::shared_ptr<Buffer> Queue(std::unique_ptr<Buffer> aFrame);
    void CloseLink();

    ResponseHandler mNetHandler;
    PingPongHandler mPingPongHandler;
    const bool mUseIpv6;
    std::string mTLSHomeName;
    X509CertificateCollection mX509CertificateCollection;
    std::string mHost;
    int32_t mPort = 0;

    Status mStatus = Status::Disconnected;
    bool mReconnect = false;      // broken, or hard to reach, and not back yet
    std::optional<double> mBegin; // when it will begin anew, in real time
    bool mIsConnecting = false;
    int32_t mConnectTime = 0; // ms since the last attempt

    std::shared_ptr<Link> mLink;
    std::string mStreamInfo;
    std::shared_ptr<SendQueue> mSendQueue;
    std::shared_ptr<Inbox> mInbox;
};
}
