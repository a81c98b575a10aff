#pragma once

#include "client/net/Frame.h"
#include "engine/core/Value.h"

#include <asio/ip/tcp.hpp>
#include <memory>

/// How far the socket client is with what it sends and receives.
namespace Quillmark::Net
{
using Socket = std::shared_ptr<asio::ip::tcp::socket>;

/// Bytes on their way out by one socket.
class SendHelper
{
public:
    explicit SendHelper(Socket aSocket) : socket(std::move(aSocket)) {}

    void SetData(Engine::Bytes aData)
    {
        data = std::move(aData);
        sentNumber = 0;
    }
    void SendedCount(int32_t aSendCount) { sentNumber += aSendCount; }
    bool NeedSendContinue() const { return LastDataLength() > 0; }
    int32_t LastDataLength() const { return int32_t(data.size()) - sentNumber; }

    const Socket socket;
    Engine::Bytes data;
    int32_t sentNumber = 0;

    // With the lock of the socket client.
    Engine::Bytes waiting; // frames to be sent after these
    bool isSending = false;
};

/// A frame comes in two stages: its header, then its body.
class ReceiveHelper
{
public:
    explicit ReceiveHelper(Socket aSocket) : socket(std::move(aSocket)) {}

    void BeginReceiveHead() { Begin(true, Framework::Net::Frame::HEAD_LEN); }
    void BeginReceiveMain(int32_t aLength) { Begin(false, aLength); }
    void ReceivedCount(int32_t aLength) { receivedLength += aLength; }

    bool IsHeader() const { return isHeader; }
    bool ReceivedOver() const { return receivedLength == requiredLength; }
    bool ReceivedError() const { return requiredLength < receivedLength; }
    int32_t LastRequiredLength() const { return requiredLength - receivedLength; }
    int32_t ReceivedLength() const { return receivedLength; }
    int32_t RequiredLength() const { return requiredLength; }

    const Socket socket;

private:
    void Begin(bool aIsHeader, int32_t aLength)
    {
        isHeader = aIsHeader;
        requiredLength = aLength;
        receivedLength = 0;
    }

    bool isHeader = true;
    int32_t requiredLength = 0, receivedLength = 0;
};
}
