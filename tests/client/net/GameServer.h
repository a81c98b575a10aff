#pragma once

#include "tests/support/Listener.h"

#include <mutex>

/// A game server on this machine, for the length of a test. It speaks frames as the real ones do, and leaves what they
/// mean to the test.
class GameServer
{
public:
    struct Message
    {
        uint8_t Flags;
        std::string Tag;
        std::string Payload;
        int Link; // the first connection is 0
    };
    /// One client's connection.
    class Client
    {
    public:
        explicit Client(Connection &aConnection) : mConnection(aConnection) {}

        void Send(std::string_view aPayload) { Write(Frame(aPayload)); }
        void Write(std::string_view aBytes) { mConnection.Write(aBytes); }
        void HangUp() { mConnection.HangUp(); }

    private:
        Connection &mConnection;
    };
    /// Called for each message, on the client's thread.
    using Handler = std::function<void(Client &, const Message &)>;

    explicit GameServer(Handler aHandler = {}, const std::string &aName = {}, bool aUseIpv6 = false);

    int Port() const { return mListener.Port(); }
    const std::string &Certificate() const { return mListener.Certificate(); }

    /// Whatever has come so far, from all clients.
    std::vector<Message> Messages() const;

    /// As a server writes it.
    static std::string Frame(std::string_view aPayload, uint8_t aFlags = 0);
    /// The tag that this message must have.
    static std::string TagOf(std::string aPayload);

private:
    void Serve(Connection &aConnection);

    const Handler mHandler;
    mutable std::mutex mMutex;
    std::vector<Message> mMessages;
    int mLinks = 0;
    Listener mListener;
};

/// Runs frames until the condition holds; false if that takes too long.
bool RunUntil(const std::function<bool()> &aCondition);
