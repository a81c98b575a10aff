#include "client/net/legacy/NetSocket.h"

#include "client/net/Frame.h"
#include "client/net/LookUp.h"
#include "client/net/NetThread.h"
#include "client/net/NetworkMgr.h"

#include <asio/post.hpp>
#include <asio/steady_timer.hpp>

using asio::ip::tcp;
using namespace Quillmark::Framework::Net::Frame;
using Quillmark::Framework::Net::LookUp;
using Quillmark::Framework::Net::NetThread;
using Quillmark::Framework::Net::NetworkMgr;

namespace Quillmark::Net
{
namespace
{
constexpr auto CONNECT_TIMEOUT = std::chrono::milliseconds(3000);
}

NetSocket::~NetSocket() { Dispose(); }

NetSocket::Status NetSocket::State() const
{
    const Lock lock(mStateLock);
    return currState;
}

void NetSocket::ChangeState(Status aTarget)
{
    if (aTarget != currState) StateNotes.push_back({int32_t(std::exchange(currState, aTarget)), int32_t(aTarget)});
}

void NetSocket::Connect(const std::string &aHost, int32_t aPort)
{
    const Lock lock(mStateLock);
    if (mDisposed || currState != Status::Disconnected) return;
    Packets.Clear();
    Cleanup(); // closes what an attempt that took too long has left
    ChangeState(Status::Connecting);
    socket = std::make_shared<tcp::socket>(NetThread::Context());
    mSendHelper = std::make_shared<SendHelper>(socket);
    asio::post(NetThread::Context(),
               [self = shared_from_this(), attempt = socket, host = aHost, aPort]
               {
                   LookUp(host, aPort, {},
                          [self, attempt](const asio::error_code &aError, const auto &aPlaces)
                          {
                              if (aError || aPlaces.empty()) self->FailConnect(attempt);
                              else self->ConnectTo(attempt, aPlaces.begin()->endpoint());
                          });
               });
}

void NetSocket::ConnectTo(const Socket &aSocket, const tcp::endpoint &aPlace)
{
    const Lock lock(mStateLock);
    if (socket != aSocket) return; // closed already; this would open it again
    aSocket->async_connect(aPlace, [self = shared_from_this(), aSocket](const asio::error_code &aError)
                           { self->ConnectCallback(aSocket, aError); });
    WatchConnect(aSocket);
}

void NetSocket::WatchConnect(const Socket &aSocket)
{
    const auto watchdog = std::make_shared<asio::steady_timer>(NetThread::Context(), CONNECT_TIMEOUT);
    watchdog->async_wait(
        [self = shared_from_this(), aSocket, watchdog](const asio::error_code &)
        {
            const Lock lock(self->mStateLock);
            if (self->socket != aSocket || self->currState != Status::Connecting) return;
            self->mLogLines.emplace_back("socket connect time out !!!");
            self->ChangeState(Status::Disconnected);
        });
}

void NetSocket::FailConnect(const Socket &aSocket)
{
    const Lock lock(mStateLock);
    if (socket == aSocket) ChangeState(Status::Disconnected);
}

void NetSocket::ConnectCallback(const Socket &aSocket, const asio::error_code &aError)
{
    if (aError) return FailConnect(aSocket);
    const Lock lock(mStateLock);
    if (socket != aSocket) return; // closed already
    needHash = true;
    ChangeState(Status::Connected);
    const auto helper = std::make_shared<ReceiveHelper>(aSocket);
    helper->BeginReceiveHead();
    Receive(helper);
}

void NetSocket::Receive(std::shared_ptr<ReceiveHelper> aHelper)
{
    const int32_t offset = (aHelper->IsHeader() ? 0 : HEAD_LEN) + aHelper->ReceivedLength();
    aHelper->socket->async_read_some(
        asio::buffer(receiveBuffer.Bytes.data() + offset, size_t(aHelper->LastRequiredLength())),
        [self = shared_from_this(), aHelper](const asio::error_code &aError, size_t aCount)
        { self->ReceiveCallback(aHelper, aError, aCount); });
}

void NetSocket::ReceiveCallback(std::shared_ptr<ReceiveHelper> aHelper, const asio::error_code &aError, size_t aCount)
{
    const Lock lock(mStateLock); // to the end, so that nothing comes once this socket is given up
    if (socket != aHelper->socket) return;
    if (aError) return Disconnect();
    aHelper->ReceivedCount(int32_t(aCount));
    if (aHelper->ReceivedOver() && !CheckFrame(*aHelper)) return Disconnect();
    if (Packets.HasRoom()) Receive(aHelper);
    else mHeld = aHelper;
}

void NetSocket::ReadOn()
{
    const Lock lock(mStateLock);
    if (!mHeld || !Packets.HasRoom()) return;
    asio::post(NetThread::Context(),
               [self = shared_from_this(), helper = std::exchange(mHeld, nullptr)] { self->Receive(helper); });
}

bool NetSocket::CheckFrame(ReceiveHelper &aHelper)
{
    const int32_t length = LengthAt(receiveBuffer.Bytes.data()); // the header included
    const uint8_t flags = receiveBuffer.Bytes[4];
    if (aHelper.IsHeader() && !(flags & PING))
    {
        if (length < 0 || (length > 0 && length < HEAD_LEN)) return false;
        const int32_t missing = length - receiveBuffer.Capcity();
        if (missing > 0 && !receiveBuffer.Expand(missing)) return false;
        if (length > HEAD_LEN) return aHelper.BeginReceiveMain(length - HEAD_LEN), true;
    }
    // A frame without a body that is no ping, such as a pong, has nothing to say.
    if (flags & PING) ReceivedPacket(true, 0, 0);
    else if (!aHelper.IsHeader()) ReceivedPacket(false, HEAD_LEN, aHelper.RequiredLength());
    aHelper.BeginReceiveHead();
    return true;
}

void NetSocket::ReceivedPacket(bool aIsPing, int32_t aOffset, int32_t aLength)
{
    auto packet = NetworkMgr::PacketObjectPool.New();
    packet->IsPing = aIsPing;
    packet->Copy(receiveBuffer.Bytes.data() + aOffset, aLength);
    if (!isApplicationPause || int32_t(Packets.Count()) < onPauseReceivedPacketNum) Packets.Add(std::move(packet));
}

bool NetSocket::Send(std::string_view aMsg)
{
    const Lock lock(mStateLock);
    if (currState != Status::Connected) return false;
    const size_t length = HEAD_LEN + (needHash ? HASH_LEN : 0) + aMsg.size();
    const int64_t missing = int64_t(length) - sendBufferTmp.Capcity();
    if (missing > 0 && !sendBufferTmp.Expand(int32_t(std::min<int64_t>(missing, NetBuffer::MAX_NUMBER))))
    {
        Disconnect();
        return false;
    }
    sendBufferTmp.WriteInt(int32_t(aMsg.size()));
    sendBufferTmp.WriteByte(needHash ? TAGGED : 0);
    if (std::exchange(needHash, false)) sendBufferTmp.WriteBytes(Hash(aMsg));
    sendBufferTmp.WriteBytes(aMsg);
    SendCore({reinterpret_cast<const char *>(sendBufferTmp.Bytes.data()), length});
    sendBufferTmp.Size = 0;
    return true;
}

void NetSocket::SendPing()
{
    const Lock lock(mStateLock);
    if (currState == Status::Connected) SendCore({"\0\0\0\0\2", 5});
}

void NetSocket::SendCore(std::string_view aData)
{
    Engine::Bytes &waiting = mSendHelper->waiting;
    waiting.insert(waiting.end(), aData.begin(), aData.end());
    if (!std::exchange(mSendHelper->isSending, true))
        asio::post(NetThread::Context(), [self = shared_from_this(), helper = mSendHelper] { self->Send(helper); });
}

void NetSocket::Send(const std::shared_ptr<SendHelper> &aHelper)
{
    {
        const Lock lock(mStateLock);
        aHelper->isSending = !aHelper->waiting.empty();
        if (!aHelper->isSending) return;
        aHelper->SetData(std::exchange(aHelper->waiting, {}));
    }
    SendCallback(aHelper, {}, 0);
}

void NetSocket::SendCallback(std::shared_ptr<SendHelper> aHelper, const asio::error_code &aError, size_t aCount)
{
    if (aError)
    {
        const Lock lock(mStateLock);
        if (socket != aHelper->socket) return;
        mLogLines.emplace_back("异常断开链接 Quillmark.Net.SendHelper");
        return Disconnect();
    }
    aHelper->SendedCount(int32_t(aCount));
    if (!aHelper->NeedSendContinue()) return Send(aHelper);
    aHelper->socket->async_write_some(
        asio::buffer(aHelper->data.data() + aHelper->sentNumber, size_t(aHelper->LastDataLength())),
        [self = shared_from_this(), aHelper](const asio::error_code &aFailure, size_t aSent)
        { self->SendCallback(aHelper, aFailure, aSent); });
}

void NetSocket::Disconnect()
{
    const Lock lock(mStateLock);
    if (currState != Status::Connected) return;
    Cleanup();
    ChangeState(Status::Disconnected);
}

void NetSocket::Cleanup()
{
    mHeld = nullptr;
    if (!socket) return;
    asio::post(NetThread::Context(),
               [closed = std::exchange(socket, nullptr)]
               {
                   asio::error_code ignored; // the socket is gone either way
                   closed->shutdown(tcp::socket::shutdown_both, ignored);
                   closed->close(ignored);
               });
}

void NetSocket::Dispose()
{
    const Lock lock(mStateLock);
    mDisposed = true;
    Cleanup();
    currState = Status::Disconnected;
    StateNotes.clear();
    Packets.Clear();
}

std::optional<NetStateChangeNote> NetSocket::TakeStateNote()
{
    const Lock lock(mStateLock);
    if (StateNotes.empty()) return {};
    const NetStateChangeNote note = StateNotes.front();
    StateNotes.pop_front();
    return note;
}

bool NetSocket::HasStateNote() const
{
    const Lock lock(mStateLock);
    return !StateNotes.empty();
}

std::vector<std::string> NetSocket::TakeLogLines()
{
    const Lock lock(mStateLock);
    return std::exchange(mLogLines, {});
}
}
