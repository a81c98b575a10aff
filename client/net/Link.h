#pragma once

#include "client/net/FrameReader.h"
#include "client/net/SendQueue.h"

#include <asio/ip/tcp.hpp>
#include <asio/ssl.hpp>
#include <atomic>
#include <optional>

namespace Quillmark::Framework::Net
{
/// A certificate with its key, both as PEM texts, by which a server can know the client.
struct X509Certificate
{
    std::string Certificate;
    std::string PrivateKey;
};
using X509CertificateCollection = std::vector<X509Certificate>;

/// One TCP connection, plain or secured, from the attempt to its end. When a `NetConnection` breaks and comes back, it
/// gets a new link. To be used on the main thread only; the handlers run on the network thread.
class Link : public std::enable_shared_from_this<Link>
{
public:
    enum class EState : int32_t
    {
        CONNECTING,
        SECURING, // the server answers, and is to prove its name
        CONNECTED,
        REFUSED, // by either side while it was being secured
    };
    /// Why a link that has started is over.
    struct Failure
    {
        bool WasSending;
        std::string Reason;
        int32_t Held; // bytes of a frame that came only in part
    };

    /// Begins to connect. With a server's name, the link is secured by TLS: the server must prove that name, and may
    /// ask for the certificates.
    static std::shared_ptr<Link> Connect(std::string aHost, int32_t aPort, bool aUseIpv6, std::string aServerName = {},
                                         X509CertificateCollection aCertificates = {});
    Link(std::string aHost, int32_t aPort, bool aUseIpv6, std::string aServerName,
         X509CertificateCollection aCertificates);

    EState State() const { return mState.load(std::memory_order_acquire); }

    /// Sends what the queue holds, and hands over what comes in, on the network thread. Without room it reads nothing
    /// more, until `ReadOn` has it ask again: once a frame, for room may appear just when it has found none.
    void Start(
        std::shared_ptr<SendQueue> aFrames, FrameReader::Taker aTaker,
        std::function<bool()> aHasRoom = [] { return true; });
    void ReadOn();
    /// Tells the link that there is more in the queue. From any thread.
    void Flush();
    /// Sends and takes nothing more, but stays open.
    void Stop() { mStopped = true; }
    void Close();

    std::optional<Failure> Failed() const;
    /// Whether bytes have come that nobody has read yet.
    bool HasUnread() const;

    /// The addresses of both ends, once the link is connected.
    const asio::ip::tcp::endpoint &Local() const { return mLocal; }
    const asio::ip::tcp::endpoint &Remote() const { return mRemote; }

private:
    struct Security
    {
        Security() : Context(asio::ssl::context::tls_client) {}

        asio::ssl::context Context;
        std::optional<asio::ssl::stream<asio::ip::tcp::socket &>> Stream;
    };

    void Resolve();
    void Connect(const asio::ip::tcp::resolver::results_type &aPlaces);
    /// Logs a warning on the main thread, for only its lines reach the log file; but not once the link is given up.
    void Warn(std::string aText);
    /// Says why the attempt has failed.
    void Warn(const asio::error_code &aError);
    void Secure();
    void Handshake();
    std::string Explain(const asio::error_code &aError);
    void Refuse(const std::string &aReason);
    void Read();
    void TakeBytes(const asio::error_code &aError, size_t aCount);
    void Write();
    void Fail(bool aWasSending, std::string aReason);
    template <class F>
    void OnStream(F &&aUse);

    const std::string mHost;
    const int32_t mPort;
    const bool mUseIpv6;
    const std::string mServerName;
    const X509CertificateCollection mCertificates;
    std::atomic<EState> mState = EState::CONNECTING;
    std::atomic<bool> mStopped = false, mIsAwake = false, mIsHeld = false;

    // Belong to the network thread.
    asio::ip::tcp::socket mSocket;
    std::optional<Security> mSecurity;
    FrameReader mReader;
    FrameReader::Taker mTaker;
    std::function<bool()> mHasRoom;
    std::shared_ptr<SendQueue> mFrames;
    Engine::Bytes mOutgoing; // what is being sent

    // Written before `mState` tells of them.
    asio::ip::tcp::endpoint mLocal, mRemote;

    mutable std::mutex mMutex;
    std::optional<Failure> mFailure;
};
}
