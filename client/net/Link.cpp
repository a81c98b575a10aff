/*
 * Carries one connection from the name lookup through connecting and an optional TLS handshake to
 * reading and writing, each step begun when the one before completes. The steps run on the network
 * context, while atomics and a mutex tell other threads how things stand. `Start` hands over the
 * queue and the callbacks, and nothing is read or written before it. Once `mStopped` is set, steps
 * that are still to come return early.
 */
#include "client/net/Link.h"

#include "client/core/Log.h"
#include "client/net/LookUp.h"
#include "client/net/NetThread.h"
#include "engine/core/MainThread.h"

#include <asio/connect.hpp>
#include <asio/dispatch.hpp>
#include <asio/post.hpp>
#include <asio/write.hpp>
#include <sys/socket.h>

using asio::ip::tcp;

namespace Quillmark::Framework::Net
{
namespace
{
// Bytes of one reading: whether there is room for more frames is asked only between two.
constexpr size_t AT_ONCE = 64 << 10;

std::string PlaceOf(const std::string &aHost, int32_t aPort)
{
    return "host:" + aHost + ", port:" + std::to_string(aPort);
}

/// Tells which name the server must prove.
void SetName(SSL *aStream, const std::string &aName)
{
    // Tried as an IP address first, since certificates list addresses apart from names. Only a
    // real name is also sent to the server in the handshake, where addresses aren't allowed.
    const bool isAddress = X509_VERIFY_PARAM_set1_ip_asc(SSL_get0_param(aStream), aName.c_str());
    if (isAddress || (SSL_set1_host(aStream, aName.c_str()) && SSL_set_tlsext_host_name(aStream, aName.c_str())))
        return;
    throw std::runtime_error('"' + aName + "\" can't be a server's name");
}
}

std::shared_ptr<Link> Link::Connect(std::string aHost, int32_t aPort, bool aUseIpv6, std::string aServerName,
                                    X509CertificateCollection aCertificates)
{
    Log::Info("connect server, " + PlaceOf(aHost, aPort));
    auto link =
        std::make_shared<Link>(std::move(aHost), aPort, aUseIpv6, std::move(aServerName), std::move(aCertificates));
    // Posted from here and not from the constructor, where no shared pointer owns the link yet and
    // `weak_from_this` would give nothing.
    asio::post(NetThread::Context(), [link] { link->Resolve(); });
    return link;
}

Link::Link(std::string aHost, int32_t aPort, bool aUseIpv6, std::string aServerName,
           X509CertificateCollection aCertificates)
    : mHost(std::move(aHost)), mPort(aPort), mUseIpv6(aUseIpv6), mServerName(std::move(aServerName)),
      mCertificates(std::move(aCertificates)), mSocket(NetThread::Context())
{
}

void Link::Resolve()
{
    if (mStopped) return;
    // The lookup holds the link only weakly, so a slow one doesn't keep alive a link that nobody
    // wants any more.
    LookUp(mHost, mPort, mUseIpv6 ? tcp::v6() : tcp::v4(),
           [attempt = weak_from_this()](const asio::error_code &aError, const auto &aPlaces)
           {
               const auto link = attempt.lock();
               if (!link) return;
               if (aError) link->Warn(aError);
               else link->Connect(aPlaces);
           });
}

void Link::Connect(const tcp::resolver::results_type &aPlaces)
{
    if (mStopped) return;
    // From here on the handlers own the link, because the pending operation uses its socket.
    asio::async_connect(mSocket, aPlaces,
                        [link = shared_from_this()](asio::error_code aError, const tcp::endpoint &aRemote)
                        {
                            // The steps share `aError`, so the first failure skips the rest and is
                            // the one that is logged.
                            if (!aError)
                                link->mSocket.set_option(tcp::no_delay(true), aError); // small frames go at once
                            if (!aError) link->mLocal = link->mSocket.local_endpoint(aError);
                            link->mRemote = aRemote;
                            if (aError) link->Warn(aError);
                            else link->Secure();
                        });
}

void Link::Warn(std::string aText)
{
    // Logged on the main thread, and dropped if the link is gone or stopped by then.
    Engine::MainThread::Post(
        [attempt = weak_from_this(), text = std::move(aText)]
        {
            const auto link = attempt.lock();
            if (link && !link->mStopped) Log::Warn(text);
        });
}

void Link::Warn(const asio::error_code &aError) { Warn(aError.message() + ", " + PlaceOf(mHost, mPort)); }

void Link::Secure()
{
    // Without a name to prove, the connection stays plain and `mSecurity` empty. The release order
    // lets a thread that sees the state by an acquiring load also see the endpoints stored before.
    if (mServerName.empty()) return mState.store(EState::CONNECTED, std::memory_order_release);
    mState.store(EState::SECURING, std::memory_order_release);
    try
    {
        Handshake();
    }
    catch (const std::exception &error) // the client's own certificates can't be used
    {
        Refuse(error.what());
    }
}

void Link::Handshake()
{
    asio::ssl::context &context = mSecurity.emplace().Context;
    context.set_default_verify_paths();
    // Must be done before the stream is made, since it takes its certificates from the context at
    // that moment.
    for (const auto &[certificate, key] : mCertificates)
    {
        context.use_certificate_chain(asio::buffer(certificate));
        context.use_private_key(asio::buffer(key), asio::ssl::context::pem);
    }
    auto &stream = mSecurity->Stream.emplace(mSocket, context);
    // Without this the handshake would succeed even if the certificate doesn't hold.
    stream.set_verify_mode(asio::ssl::verify_peer);
    // Before the handshake, whose first message already carries the name.
    SetName(stream.native_handle(), mServerName);
    stream.async_handshake(asio::ssl::stream_base::client,
                           [link = shared_from_this()](const asio::error_code &aError)
                           {
                               if (aError) return link->Refuse(link->Explain(aError));
                               link->mState.store(EState::CONNECTED, std::memory_order_release);
                           });
}

std::string Link::Explain(const asio::error_code &aError)
{
    // The handshake's error says only that verification failed; the verdict says why. If the
    // certificate was fine, the error has another cause and stands alone.
    const long verdict = SSL_get_verify_result(mSecurity->Stream->native_handle());
    if (verdict == X509_V_OK) return aError.message();
    return aError.message() + ": " + X509_verify_cert_error_string(verdict);
}

void Link::Refuse(const std::string &aReason)
{
    Warn("OnAuth failed: " + aReason + ". " + mHost + " must prove to be \"" + mServerName + '"');
    mState.store(EState::REFUSED, std::memory_order_release);
}

void Link::Start(std::shared_ptr<SendQueue> aFrames, FrameReader::Taker aTaker, std::function<bool()> aHasRoom)
{
    // The callbacks are set on the network context, where `Read` and `Write` use them, so they
    // need no lock. Frames queued earlier wait until this first `Write`, as `Write` does nothing
    // without `mFrames`.
    asio::post(NetThread::Context(),
               [link = shared_from_this(), frames = std::move(aFrames), taker = std::move(aTaker),
                hasRoom = std::move(aHasRoom)]() mutable
               {
                   link->mFrames = std::move(frames);
                   link->mTaker = std::move(taker);
                   link->mHasRoom = std::move(hasRoom);
                   link->Read();
                   link->Write();
               });
}

void Link::ReadOn()
{
    // The exchange lets just one caller resume a held reading, since two readings at once would
    // write to the same room.
    if (mIsHeld.exchange(false)) asio::post(NetThread::Context(), [link = shared_from_this()] { link->Read(); });
}

template <class F>
void Link::OnStream(F &&aUse)
{
    // The two streams differ in type, so both branches are compiled and callers pass a generic
    // lambda.
    mSecurity ? aUse(*mSecurity->Stream) : aUse(mSocket);
}

void Link::Read()
{
    if (mStopped) return;
    if (!mHasRoom())
    {
        mIsHeld = true; // the last thing here: from now on `ReadOn` may begin the next reading at any moment
        return;
    }
    OnStream(
        [this](auto &aStream)
        {
            // Takes what has arrived, up to the free space: a buffer of 6400 bytes holding 2000
            // reads at most 4400. The array stays put meanwhile, as only `TakeBytes` changes it.
            aStream.async_read_some(asio::buffer(mReader.Room(), std::min(size_t(mReader.FreeSpace()), AT_ONCE)),
                                    [link = shared_from_this()](const asio::error_code &aError, size_t aCount)
                                    { link->TakeBytes(aError, aCount); });
        });
}

void Link::TakeBytes(const asio::error_code &aError, size_t aCount)
{
    // A closed link's pending reading still ends here, with an error that is no failure to report.
    if (mStopped) return;
    if (aError == asio::error::eof) return Fail(false, "the server has closed the connection");
    if (aError) return Fail(false, aError.message());
    try
    {
        mReader.Take(int32_t(aCount), mTaker);
    }
    catch (const std::exception &error)
    {
        return Fail(false, error.what());
    }
    // Only now, when the reader has dropped the finished frames and made room.
    Read();
}

void Link::Flush()
{
    // Many calls before the next `Write` cause a single wake-up.
    if (mIsAwake.exchange(true)) return;
    asio::dispatch(NetThread::Context(), [link = shared_from_this()] { link->Write(); });
}

void Link::Write()
{
    mIsAwake = false; // before the queue is looked at: what comes later wakes it again
    // Bytes in `mOutgoing` mean that a writing is under way. A second must not overlap it, and its
    // handler calls `Write` again anyway.
    if (mStopped || !mFrames || !mOutgoing.empty()) return;
    mFrames->Take(mOutgoing);
    if (mOutgoing.empty()) return;
    OnStream(
        [this](auto &aStream)
        {
            // Refers to `mOutgoing` without copying, so that must stay unchanged until the handler
            // runs.
            asio::async_write(aStream, asio::buffer(mOutgoing),
                              [link = shared_from_this()](const asio::error_code &aError, size_t)
                              {
                                  if (aError) return link->Fail(true, aError.message());
                                  // Cleared first, or the next `Write` would take this one for
                                  // unfinished and return.
                                  link->mOutgoing.clear();
                                  link->Write();
                              });
        });
}

void Link::Fail(bool aWasSending, std::string aReason)
{
    // Keeps the first reason only: later failures, and those after `Close`, find the link already
    // stopped.
    if (mStopped.exchange(true)) return;
    std::lock_guard lock(mMutex);
    mFailure = {aWasSending, std::move(aReason), mReader.Held()};
}

std::optional<Link::Failure> Link::Failed() const
{
    if (!mStopped) return {};
    std::lock_guard lock(mMutex);
    return mFailure;
}

bool Link::HasUnread() const
{
    std::lock_guard lock(mMutex); // the socket's number may be another's once it is closed
    if (State() == EState::CONNECTING || !mSocket.is_open()) return false;
    char byte;
    // Peeks without waiting, so the byte stays for the real reading. EAGAIN means that nothing has
    // come, and 0 that the server has closed its side; both give false.
    const ssize_t count = recv(const_cast<tcp::socket &>(mSocket).native_handle(), &byte, 1, MSG_PEEK | MSG_DONTWAIT);
    if (count < 0 && errno != EAGAIN) throw std::system_error(errno, std::generic_category());
    return count > 0;
}

void Link::Close()
{
    // Set at once, so steps already queued do nothing, even before the socket is closed.
    mStopped = true;
    asio::post(NetThread::Context(),
               [link = shared_from_this()]
               {
                   // Keeps the socket open while `HasUnread` looks at it.
                   std::lock_guard lock(link->mMutex);
                   asio::error_code ignored; // the socket is gone either way
                   link->mSocket.close(ignored);
               });
}
}
