#include "support/HttpServer.h"

#include <algorithm>
#include <arpa/inet.h>
#include <cerrno>
#include <csignal>
#include <openssl/ssl.h>
#include <sstream>
#include <system_error>
#include <unistd.h>

namespace
{
std::shared_ptr<SSL_CTX> MakeSecurity()
{
    const std::shared_ptr<EVP_PKEY> key(EVP_EC_gen("P-256"), EVP_PKEY_free);
    const std::shared_ptr<X509> certificate(X509_new(), X509_free);
    X509_set_version(certificate.get(), X509_VERSION_3);
    X509_gmtime_adj(X509_getm_notBefore(certificate.get()), 0);
    X509_gmtime_adj(X509_getm_notAfter(certificate.get()), 24 * 60 * 60);
    X509_set_pubkey(certificate.get(), key.get());
    X509_NAME *name = X509_get_subject_name(certificate.get());
    X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const uint8_t *>("127.0.0.1"), -1, -1, 0);
    X509_set_issuer_name(certificate.get(), name);
    X509_sign(certificate.get(), key.get(), EVP_sha256());

    std::shared_ptr<SSL_CTX> security(SSL_CTX_new(TLS_server_method()), SSL_CTX_free);
    SSL_CTX_use_certificate(security.get(), certificate.get());
    SSL_CTX_use_PrivateKey(security.get(), key.get());
    return security;
}

/// A connection, plain or secure.
class Connection
{
public:
    Connection(int aSocket, SSL_CTX *aSecurity) : mSocket(aSocket)
    {
        if (!aSecurity) return;
        mSecure.reset(SSL_new(aSecurity));
        SSL_set_fd(mSecure.get(), mSocket);
        SSL_accept(mSecure.get()); // if it fails, so does the reading
    }

    /// False at the end.
    bool ReadMore(std::string &aText)
    {
        char piece[16384];
        const ssize_t count =
            mSecure ? SSL_read(mSecure.get(), piece, sizeof piece) : read(mSocket, piece, sizeof piece);
        if (count > 0) aText.append(piece, size_t(count));
        return count > 0;
    }

    void Write(std::string_view aText)
    {
        while (!aText.empty())
        {
            const ssize_t count = mSecure ? SSL_write(mSecure.get(), aText.data(), int(aText.size()))
                                          : write(mSocket, aText.data(), aText.size());
            if (count <= 0) return;
            aText.remove_prefix(size_t(count));
        }
    }

private:
    int mSocket;
    std::unique_ptr<SSL, void (*)(SSL *)> mSecure{nullptr, SSL_free};
};

/// Gives a request without a method if the other side goes away first.
HttpServer::Request ReadRequest(Connection &aConnection)
{
    constexpr std::string_view END = "\r\n\r\n";
    std::string text;
    while (text.find(END) == text.npos)
        if (!aConnection.ReadMore(text)) return {};

    HttpServer::Request request;
    const size_t bodyAt = text.find(END) + END.size();
    std::istringstream head(text.substr(0, bodyAt));
    std::string line;
    head >> request.Method >> request.Path;
    std::getline(head, line);
    while (std::getline(head, line) && line != "\r")
    {
        const size_t colon = line.find(':');
        std::string name = line.substr(0, colon);
        std::ranges::transform(name, name.begin(), [](char aLetter) { return char(std::tolower(aLetter)); });
        request.Headers[name] = line.substr(colon + 2, line.size() - colon - 3);
    }

    const auto length = request.Headers.find("content-length");
    const size_t whole = bodyAt + (length == request.Headers.end() ? 0 : std::stoul(length->second));
    while (text.size() < whole)
        if (!aConnection.ReadMore(text)) return {};
    request.Body = text.substr(bodyAt);
    return request;
}
}

HttpServer::HttpServer(Handler aHandler, bool aSecure)
    : mHandler(std::move(aHandler)), mListener(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0))
{
    if (aSecure) mSecurity = MakeSecurity();
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof address;
    auto *any = reinterpret_cast<sockaddr *>(&address);
    if (bind(mListener, any, size) != 0 || listen(mListener, SOMAXCONN) != 0 || getsockname(mListener, any, &size) != 0)
        throw std::system_error(errno, std::generic_category(), "a test's web server");
    mPort = ntohs(address.sin_port);
    mListening = std::thread(&HttpServer::Listen, this);
}

std::unique_ptr<HttpServer> HttpServer::Untrusted(Handler aHandler)
{
    return std::unique_ptr<HttpServer>(new HttpServer(std::move(aHandler), true));
}

HttpServer::~HttpServer()
{
    shutdown(mListener, SHUT_RDWR);
    mListening.join();
    close(mListener);
    for (const int socket : mSockets) shutdown(socket, SHUT_RDWR);
    for (std::thread &thread : mThreads) thread.join();
    for (const int socket : mSockets) close(socket);
}

std::string HttpServer::Address(const std::string &aPath) const
{
    return (mSecurity ? "https://127.0.0.1:" : "http://127.0.0.1:") + std::to_string(mPort) + aPath;
}

std::string HttpServer::Answer(const std::string &aBody, const std::string &aStatus, const std::string &aHeaders)
{
    return "HTTP/1.1 " + aStatus + "\r\nContent-Length: " + std::to_string(aBody.size()) + "\r\nConnection: close\r\n" +
           aHeaders + "\r\n" + aBody;
}

void HttpServer::Listen()
{
    sigset_t signals; // callers may hang up; the threads to come inherit this
    sigemptyset(&signals);
    sigaddset(&signals, SIGPIPE);
    pthread_sigmask(SIG_BLOCK, &signals, nullptr);
    for (int socket; (socket = accept4(mListener, nullptr, nullptr, SOCK_CLOEXEC)) >= 0;)
    {
        mSockets.push_back(socket);
        mThreads.emplace_back(&HttpServer::Serve, this, socket);
    }
}

void HttpServer::Serve(int aSocket)
{
    Connection connection(aSocket, mSecurity.get());
    const Request request = ReadRequest(connection);
    if (request.Method.empty()) return;
    const std::string answer = mHandler(request);
    connection.Write(answer);
    std::string ignored;
    if (answer.empty())
        while (connection.ReadMore(ignored))
        {
        }
    else shutdown(aSocket, SHUT_WR);
}
