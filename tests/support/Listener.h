#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <list>
#include <memory>
#include <string>
#include <thread>

/// The server's end of a connection, plain or secure.
class Connection
{
public:
    Connection(int aSocket, struct ssl_ctx_st *aSecurity);

    /// Adds what came to the text. False at the end.
    bool ReadMore(std::string &aText);
    /// False if the other side doesn't listen any more.
    bool Write(std::string_view aText);
    /// The other side reads to the end of what was written.
    void HangUp();

private:
    int mSocket;
    std::shared_ptr<struct ssl_st> mSecure;
};

/// Takes connections on a port of this machine, for the length of a test. Each is served on a thread of its own.
class Listener
{
public:
    using Server = std::function<void(Connection &)>;

    /// With a name, it speaks TLS and shows a certificate for that name, which it signed itself. Port 0 is any free
    /// one.
    explicit Listener(Server aServer, const std::string &aName = {}, bool aUseIpv6 = false, uint16_t aPort = 0);
    /// Also ends connections that wait.
    ~Listener();

    int Port() const { return mPort; }
    /// As a PEM text, for those who shall trust it.
    const std::string &Certificate() const { return mCertificate; }

private:
    void Secure(const std::string &aName);
    void Listen();

    const Server mServer;
    std::shared_ptr<struct ssl_ctx_st> mSecurity;
    std::string mCertificate;
    int mListener;
    int mPort = 0;

    struct Served
    {
        int Socket = -1;
        std::atomic<bool> IsDone = false;
        std::thread Thread;
    };
    static void Close(Served &aServed);

    std::list<Served> mServed; // belongs to the listening thread, as long as it lives
    std::thread mListening;
};
