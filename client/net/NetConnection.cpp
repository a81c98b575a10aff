/*
 * Keeps one game connection going over a series of links. `CheckPacket` drives it once a frame: it
 * steps the running attempt or the planned restart, hands packets from the inbox to the handlers,
 * and only then acts on a broken link. Outgoing messages become frames in `mSendQueue`, which the
 * link empties once `OnConnected` has started it. `mStatus` alone doesn't tell the whole state:
 * between a break and the next attempt it is `Disconnected`, while `mReconnect` and `mBegin` say
 * that a restart is due.
 */
#include "client/net/NetConnection.h"

#include "client/core/Log.h"
#include "client/net/Frame.h"
#include "client/net/Inbox.h"
#include "client/net/Link.h"
#include "client/net/NetworkMgr.h"
#include "engine/core/Console.h"
#include "engine/core/Describe.h"
#include "engine/core/Time.h"

#include <functional>
#include <stdexcept>

using namespace Engine;

namespace Quillmark::Framework::Net
{
namespace
{
constexpr int32_t PATIENCE = 10'000; // ms, with a server that is to prove its name
/// Frames, of 1.6 KB or more. Who takes none from us is not heard either: answers to pings would fill the memory.
constexpr size_t MOST_UNSENT = 2000;

std::string TextOf(const asio::ip::tcp::endpoint &aPlace)
{
    return aPlace.address().to_string() + ":" + std::to_string(aPlace.port());
}

// Needs no name for `Disconnected`, since `ConnectTo` asks only when the status is another one.
constexpr const char *NameOf(Status aStatus) { return aStatus == Status::Connecting ? "Connecting" : "Connected"; }
}

static const auto statuses = Describe<Status>("Quillmark.Framework.Net.Status")
                                 .Members<Status::Disconnected, Status::Connecting, Status::Connected>();
// The defaults of `Create` and `Send` repeat those in the header, so change both together.
static const auto description =
    Describe<NetConnection>("Quillmark.Framework.Net.NetConnection")
        .Members<&NetConnection::Create, &NetConnection::ConnectTo, &NetConnection::Reconnect, &NetConnection::Ping,
                 &NetConnection::Pong, &NetConnection::Send, &NetConnection::CheckIsConnecting,
                 &NetConnection::RecycleBuffer, &NetConnection::Disconnect, &NetConnection::OnReconnected,
                 &NetConnection::OnStartReconnect, &NetConnection::mHashProcess>()
        .Method<&NetConnection::SendNothing>("Send")
        .Defaults<&NetConnection::Create>({false, nullptr})
        .Defaults<&NetConnection::Send>({false})
        .Defaults<&NetConnection::SendNothing>({false});

Hook<std::string()> NetConnection::ConfiguredTLSHostName{"the configured name of the game server"};

// The constructor throws before `Add` is reached, so a connection without a message handler is
// never registered. It has to be owned by a shared pointer, for `CheckPacket` calls
// `shared_from_this`.
std::shared_ptr<NetConnection> NetConnection::Create(const ResponseHandler &aExternalNetHandler, bool aUseIpv6,
                                                     const PingPongHandler &aPingPongHandler)
{
    auto connection = std::make_shared<NetConnection>(aExternalNetHandler, aUseIpv6, aPingPongHandler);
    NetworkMgr::Instance().Add(connection);
    return connection;
}

NetConnection::NetConnection(const ResponseHandler &aExternalNetHandler, bool aUseIpv6,
                             const PingPongHandler &aPingPongHandler)
    : mNetHandler(aExternalNetHandler), mPingPongHandler(aPingPongHandler), mUseIpv6(aUseIpv6),
      mTLSHomeName(ConfiguredTLSHostName()), mSendQueue(std::make_shared<SendQueue>()),
      mInbox(std::make_shared<Inbox>())
{
    constexpr const char *MISSING = "trying to create connection without handler";
    if (!Log::Assert(bool(mNetHandler), MISSING)) throw std::invalid_argument(MISSING);
    Log::Info(mNetHandler.Function() ? "get NetHandlerBridge suc" : "get NetHandlerBridge failed");
}

NetConnection::~NetConnection() { Shutdown(); }

void NetConnection::InitAuth(const std::string &aTLSHostName, const X509CertificateCollection &aCertCollection)
{
    mTLSHomeName = aTLSHostName;
    mX509CertificateCollection = aCertCollection;
}

// While a restart is due the status is `Disconnected` too, so a call then goes through and
// connects to the new place at once. `mReconnect` stays set, so success still counts as a comeback
// and calls `OnReconnected`.
void NetConnection::ConnectTo(const std::string &aHost, int32_t aPort)
{
    if (mStatus != Status::Disconnected)
        return Log::Warn(std::string("Current connection is not disconnected, current status is ") + NameOf(mStatus));
    mHost = aHost;
    mPort = aPort;
    TryConnect();
}

void NetConnection::TryConnect()
{
    if (std::exchange(mStatus, Status::Connecting) == Status::Connecting) return;
    mHashProcess = true;
    mConnectTime = 0;
    mIsConnecting = true;
    StartAttempt();
}

// Closes the old link first, so that the connection holds one at a time. Name and certificates are
// read anew here, which is why `InitAuth` works from the next attempt on.
void NetConnection::StartAttempt()
{
    CloseLink();
    mLink = Link::Connect(mHost, mPort, mUseIpv6, mTLSHomeName, mX509CertificateCollection);
}

void NetConnection::StepConnect()
{
    if (mBegin && Time::UnscaledNow() >= *mBegin)
    {
        // Cleared first, so that each planned restart is announced once. If the listener calls
        // `ConnectTo` itself, `TryConnect` finds the status `Connecting` and starts no second
        // attempt.
        mBegin.reset();
        Guard("OnStartReconnect", OnStartReconnect);
        if (mReconnect) TryConnect(); // the listener may have shut it down
        return;
    }
    // Past this line `mLink` is set: `TryConnect` sets the flag and makes the link together, and
    // `Shutdown` clears both.
    if (!mIsConnecting) return;
    const Link::EState state = mLink->State();
    if (state == Link::EState::CONNECTED) return OnConnected();
    const bool isSecuring = state == Link::EState::SECURING;
    mConnectTime += int32_t(Time::UnscaledDelta() * 1000); // real time: servers don't wait for a game that stands still
    // A refused link isn't replaced at once, but waits out the same interval as one without an
    // answer.
    if (mConnectTime <= (isSecuring ? PATIENCE : reconnectInterval)) return;
    // Carries the excess over to the next attempt: with frames of 16 ms, the limit is passed at
    // 4016, and the next attempt starts counting at 16.
    mConnectTime %= reconnectInterval;
    if (isSecuring) Log::Warn("OnAuth failed: the server doesn't answer");
    // Only the first timeout in a row calls the listener, for later ones find `mReconnect` already
    // set. The listener may shut the connection down, hence the second look at `mIsConnecting`
    // below.
    if (!BeginAnew()) Guard("OnStartReconnect", OnStartReconnect);
    if (mIsConnecting) StartAttempt();
}

void NetConnection::OnConnected()
{
    mIsConnecting = false;
    mBegin.reset(); // a script may have called `Reconnect` meanwhile
    mStatus = Status::Connected;
    mStreamInfo = (mTLSHomeName.empty() ? "remote:" : "tls. remote:") + TextOf(mLink->Remote()) +
                  " client:" + TextOf(mLink->Local());
    Log::Info("OnConnected " + mStreamInfo);
    // `OnReconnected` may disconnect or reconnect, so the link is remembered, and is started only
    // if it is still the current one and the status is still `Connected`.
    const std::shared_ptr<Link> link = mLink;
    if (std::exchange(mReconnect, false))
    {
        mHashProcess = true; // the tagged message was among what was dropped
        Guard("OnReconnected", OnReconnected);
        if (mStatus != Status::Connected || mLink != link) return;
    }
    Log::Info(std::string("OnConnected connected:") + (ClientConnected() ? "True" : "False") +
              " sendQueueSize:" + std::to_string(mSendQueue->Size()));
    // Comes last, so that what `OnReconnected` has sent already waits in the queue. The bound
    // functions share ownership of the inbox, so the link can still use it after `Shutdown` has
    // replaced `mInbox`.
    link->Start(mSendQueue, std::bind_front(&Inbox::Add, mInbox), std::bind_front(&Inbox::HasRoom, mInbox));
}

// A stopped link stays in `mLink` until the next attempt closes it. A call during an attempt
// leaves that attempt running, and it may still succeed. If a comeback is already under way, the
// message is only logged and the planned time stays as it is.
void NetConnection::Reconnect(const std::string &aMsg)
{
    Log::Info("tsl-----------Reconnect!!!!!!");
    const Status before = std::exchange(mStatus, Status::Disconnected);
    if (before == Status::Disconnected) return;
    if (before == Status::Connected) mLink->Stop();
    const bool isUnderWay = mBegin || mIsConnecting;
    const bool wasReconnecting = BeginAnew();
    if (wasReconnecting && isUnderWay) return Log::Warn(aMsg);
    Log::Info("Reconnect " + aMsg);
    mBegin = Time::UnscaledNow() + 1;
}

// As long as `mReconnect` is set, `Queue` drops new frames as well, so nothing gathers between the
// break and the comeback.
bool NetConnection::BeginAnew()
{
    mSendQueue->Clear(); // scripts send it again once the server is back
    return std::exchange(mReconnect, true);
}

void NetConnection::Disconnect()
{
    // A connection that waits for its restart is `Disconnected` as well, so `mReconnect` must be
    // asked too, or the restart would still happen.
    if (mStatus != Status::Disconnected || mReconnect) Shutdown();
}

// The empty `mNetHandler` marks the connection as over, which `Queue` relies on. Queue and inbox
// are replaced rather than emptied, because the closed link may still hold the old ones on the
// network thread. If a handler calls this, the loop in `CheckPacket` goes on with the new inbox
// and finds nothing there.
void NetConnection::Shutdown()
{
    if (std::exchange(mStatus, Status::Disconnected) != Status::Disconnected) Log::Info("Disconnect from client");
    mReconnect = false;
    mNetHandler = {};
    mPingPongHandler = {};
    OnReconnected = {};
    OnStartReconnect = {};
    mIsConnecting = false;
    mBegin.reset();
    CloseLink();
    mSendQueue = std::make_shared<SendQueue>();
    mInbox = std::make_shared<Inbox>();
}

void NetConnection::CloseLink()
{
    if (mLink) std::exchange(mLink, nullptr)->Close();
}

// The length written first counts the payload alone, without head or hash: 10 bytes of text give
// 10, tagged or not. `mHashProcess` decides the size and the flag before the exchange clears it,
// so just one message gets the hash.
std::shared_ptr<Buffer> NetConnection::Send(std::string_view aPayload, bool /*aPriority*/)
{
    using namespace Frame;
    auto frame = NetworkMgr::BufferObjectPool.New();
    frame->ExpandTo(int32_t(aPayload.size()) + HEAD_LEN + (mHashProcess ? HASH_LEN : 0));
    frame->WriteInt(int32_t(aPayload.size()));
    frame->WriteByte(mHashProcess ? TAGGED : 0);
    if (std::exchange(mHashProcess, false)) frame->WriteBytes(Hash(aPayload));
    frame->WriteBytes(aPayload);
    return Queue(std::move(frame));
}

std::shared_ptr<Buffer> NetConnection::SendNothing(const Value &, bool)
{
    Log::Fatal("invalid payload");
    return nullptr;
}

std::shared_ptr<Buffer> NetConnection::Ping() { return SendControl(Frame::PING); }
std::shared_ptr<Buffer> NetConnection::Pong() { return SendControl(Frame::PONG); }

// Has no payload and leaves `mHashProcess` alone, so a ping sent first doesn't use up the tag
// meant for the next message.
std::shared_ptr<Buffer> NetConnection::SendControl(uint8_t aFlag)
{
    auto frame = NetworkMgr::BufferObjectPool.New();
    frame->WriteInt(0);
    frame->WriteByte(aFlag);
    return Queue(std::move(frame));
}

std::shared_ptr<Buffer> NetConnection::Queue(std::unique_ptr<Buffer> aFrame)
{
    std::shared_ptr<Buffer> frame = std::move(aFrame);
    frame->Valid = true;
    // Before `ConnectTo` the status is `Disconnected` too, but the handler is still there, so
    // frames are kept for the first connection.
    const bool isOver = mStatus == Status::Disconnected && !mNetHandler;
    if (mReconnect || isOver) RecycleBuffer(frame); // nobody would ever get it
    else mSendQueue->Add(frame);
    // Frames queued earlier need no flush, since `Start` sends what the queue holds.
    if (mStatus == Status::Connected) mLink->Flush();
    return frame;
}

void NetConnection::RecycleBuffer(const std::shared_ptr<Buffer> &aBuffer)
{
    // Null is let through, for scripts may pass on what `SendNothing` gave them.
    if (aBuffer) NetworkMgr::BufferObjectPool.Restore(SendQueue::Withdraw(*aBuffer));
}

void NetConnection::CheckPacket()
{
    // A handler may drop the last outside reference to this connection, so it is kept alive until
    // the end of the call.
    const auto self = shared_from_this();
    StepConnect();
    const std::shared_ptr<Link> link = mLink;
    const auto failure = link ? link->Failed() : std::nullopt; // first, so that all that came before it is in the inbox
    if (failure) mSendQueue->Clear();                          // while that is full, nothing more is delivered
    if (link) link->ReadOn();
    // The queue is measured again before each packet, so a handler whose replies fill it up to
    // `MOST_UNSENT` ends the round early; the rest stays in the inbox for a later frame.
    for (int32_t count = 0; count < mMaxPackageNumOneFrame && mSendQueue->Size() < MOST_UNSENT; ++count)
    {
        std::unique_ptr<Packet> packet = mInbox->Take();
        if (!packet) break;
        // The packet has already left the inbox, so one whose handler throws isn't delivered
        // again.
        Deliver(*packet);
        NetworkMgr::PacketObjectPool.Restore(std::move(packet));
    }
    // After the server's last words, which may have a script disconnect for good.
    if (failure && !mInbox->Count() && mStatus == Status::Connected && mLink == link)
        Lose(failure->WasSending, failure->Reason, failure->Held);
}

void NetConnection::Lose(bool aWasSending, const std::string &aReason, int32_t aHeld)
{
    if (aWasSending) Log::Info("send failed. strem:" + mStreamInfo);
    else Log::Info(" read failed. stream:" + mStreamInfo + " " + std::to_string(aHeld));
    Reconnect((aWasSending ? "packet send failed:\n" : "read failed: ") + aReason);
}

void NetConnection::Deliver(const Packet &aPacket)
{
    // The handler gets true for a ping and false for a pong. A packet flagged as either never
    // reaches `mNetHandler`.
    if (aPacket.IsPing || aPacket.IsPong) mPingPongHandler(aPacket.IsPing);
    else mNetHandler(aPacket.Payload);
}

// True for every state past `CONNECTING`, so also while the link is being secured;
// `StatusConnected` is the stricter question.
bool NetConnection::ClientConnected() const { return mLink && mLink->State() != Link::EState::CONNECTING; }

bool NetConnection::CheckIsConnecting() const
{
    try
    {
        return ClientConnected() && mLink->HasUnread();
    }
    catch (const std::exception &error)
    {
        Log::Info(std::string("exception:") + error.what());
        return false;
    }
}

std::string NetConnection::LocalAddress() const
{
    return ClientConnected() ? mLink->Local().address().to_string() : std::string();
}

// Built from what `ConnectTo` was given, not from the address the link has reached.
std::string NetConnection::HostAddr() const { return mHost + ":" + std::to_string(mPort); }
}
