/*
 * Accepts connections on the loopback address and gives each to the server function on its own
 * thread, wrapped in a Connection that hides whether TLS is used. The constructor binds the port
 * and starts the listening thread, which alone changes the list of connections until the
 * destructor has joined it. Finished connections are cleared away when the next one arrives, or at
 * the end.
 */
#include "tests/support/Listener.h"

#include <arpa/inet.h>
#include <cerrno>
#include <csignal>
#include <openssl/pem.h>
#include <openssl/ssl.h>
#include <openssl/x509v3.h>
#include <system_error>
#include <unistd.h>

Connection::Connection(int aSocket, SSL_CTX *aSecurity) : mSocket(aSocket)
{
    if (!aSecurity) return;
    // SSL_free leaves the socket open, since SSL_set_fd doesn't hand over its ownership; the
    // Listener closes it.
    mSecure.reset(SSL_new(aSecurity), SSL_free);
    SSL_set_fd(mSecure.get(), mSocket);
    SSL_accept(mSecure.get()); // if it fails, so does the reading
}

bool Connection::ReadMore(std::string &aText)
{
    char piece[16384];
    const ssize_t count = mSecure ? SSL_read(mSecure.get(), piece, sizeof piece) : read(mSocket, piece, sizeof piece);
    if (count > 0) aText.append(piece, size_t(count));
    return count > 0;
}

bool Connection::Write(std::string_view aText)
{
    // A call to send may take only a part of the text, so the rest is tried again.
    while (!aText.empty())
    {
        const ssize_t count = mSecure ? SSL_write(mSecure.get(), aText.data(), int(aText.size()))
                                      : send(mSocket, aText.data(), aText.size(), MSG_NOSIGNAL);
        if (count <= 0) return false;
        aText.remove_prefix(size_t(count));
    }
    return true;
}

void Connection::HangUp() { shutdown(mSocket, SHUT_WR); }

Listener::Listener(Server aServer, const std::string &aName, bool aUseIpv6, uint16_t aPort)
    : mServer(std::move(aServer)), mListener(socket(aUseIpv6 ? AF_INET6 : AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0))
{
    // Must come before the thread starts, which reads mSecurity for each connection.
    if (!aName.empty()) Secure(aName);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    address.sin_port = htons(aPort);
    sockaddr_in6 address6{};
    address6.sin6_family = AF_INET6;
    address6.sin6_addr = in6addr_loopback;
    address6.sin6_port = htons(aPort);
    auto *any = aUseIpv6 ? reinterpret_cast<sockaddr *>(&address6) : reinterpret_cast<sockaddr *>(&address);
    socklen_t size = aUseIpv6 ? sizeof address6 : sizeof address;
    const int again = 1; // a port is free as soon as its last user is gone
    setsockopt(mListener, SOL_SOCKET, SO_REUSEADDR, &again, sizeof again);
    // getsockname replaces the address with the real one, which is how the port becomes known when
    // 0 was asked for.
    if (bind(mListener, any, size) != 0 || listen(mListener, SOMAXCONN) != 0 || getsockname(mListener, any, &size) != 0)
        throw std::system_error(errno, std::generic_category(), "can't listen on port " + std::to_string(aPort));
    mPort = ntohs(aUseIpv6 ? address6.sin6_port : address.sin_port);
    mListening = std::thread(&Listener::Listen, this);
}

Listener::~Listener()
{
    // Wakes the thread from accept4, which then fails and ends the loop. The socket is closed only
    // after the join, so its number can't be reused while the thread still has it.
    shutdown(mListener, SHUT_RDWR);
    mListening.join();
    close(mListener);
    // Each waiting read is ended first, and only then are the threads joined; otherwise one that
    // waits for its caller would block the join.
    for (const Served &served : mServed) shutdown(served.Socket, SHUT_RDWR);
    for (Served &served : mServed) Close(served);
}

void Listener::Close(Served &aServed)
{
    aServed.Thread.join();
    close(aServed.Socket);
}

void Listener::Secure(const std::string &aName)
{
    const std::shared_ptr<EVP_PKEY> key(EVP_EC_gen("P-256"), EVP_PKEY_free);
    const std::shared_ptr<X509> certificate(X509_new(), X509_free);
    X509_set_version(certificate.get(), X509_VERSION_3);
    X509_gmtime_adj(X509_getm_notBefore(certificate.get()), 0);
    X509_gmtime_adj(X509_getm_notAfter(certificate.get()), 24 * 60 * 60);
    X509_set_pubkey(certificate.get(), key.get());
    X509_NAME *name = X509_get_subject_name(certificate.get());
    X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const uint8_t *>(aName.c_str()), -1, -1, 0);
    // Issuer and subject are the same, as the certificate signs itself. The signature covers the
    // fields set before, so it has to come last.
    X509_set_issuer_name(certificate.get(), name);
    X509_sign(certificate.get(), key.get(), EVP_sha256());

    mSecurity.reset(SSL_CTX_new(TLS_server_method()), SSL_CTX_free);
    SSL_CTX_use_certificate(mSecurity.get(), certificate.get());
    SSL_CTX_use_PrivateKey(mSecurity.get(), key.get());

    const std::shared_ptr<BIO> text(BIO_new(BIO_s_mem()), BIO_free);
    PEM_write_bio_X509(text.get(), certificate.get());
    char *bytes = nullptr;
    // Points into the memory of the BIO, without a null at the end, so the text is copied by its
    // length while the BIO lives.
    const long length = BIO_get_mem_data(text.get(), &bytes);
    mCertificate.assign(bytes, size_t(length));
}

void Listener::Listen()
{
    sigset_t signals; // callers may hang up; the threads to come inherit this
    sigemptyset(&signals);
    sigaddset(&signals, SIGPIPE);
    // SSL_write has no counterpart to MSG_NOSIGNAL, so for secure connections only this keeps a
    // caller that hangs up from ending the process.
    pthread_sigmask(SIG_BLOCK, &signals, nullptr);
    for (int socket; (socket = accept4(mListener, nullptr, nullptr, SOCK_CLOEXEC)) >= 0;)
    {
        // Joins and closes what is done before it is erased, as destroying a thread that can be
        // joined ends the program.
        std::erase_if(mServed, [](Served &aServed) { return aServed.IsDone && (Close(aServed), true); });
        // The thread keeps a reference to this element, which a list leaves in place when others
        // come and go.
        Served &served = mServed.emplace_back();
        served.Socket = socket;
        served.Thread = std::thread(
            [this, &served]
            {
                Connection connection(served.Socket, mSecurity.get());
                mServer(connection);
                // The Connection is destroyed only after this, which is why Close joins the thread
                // before it closes the socket.
                served.IsDone = true;
            });
    }
}
