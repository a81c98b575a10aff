#pragma once

#include "tests/support/Listener.h"

#include <atomic>
#include <filesystem>
#include <map>

/// A web server on this machine, for the length of a test. Each connection has a thread, on which the handler answers.
class HttpServer
{
public:
    struct Request
    {
        std::string Method, Path;
        std::map<std::string, std::string> Headers; // by names in lower case
        std::string Body;
    };
    /// An answer as it goes over the wire. A part of a file may follow it, which is never in memory as a whole.
    struct Reply
    {
        Reply(std::string aText) : Text(std::move(aText)) {}
        Reply(const char *aText) : Text(aText) {}

        std::string Text;
        std::filesystem::path File;
        size_t From = 0, Count = 0; // bytes
    };
    /// With an empty reply the caller waits in vain. Further requests on the same connection are taken if it says
    /// "Connection: keep-alive".
    using Handler = std::function<Reply(const Request &)>;

    explicit HttpServer(Handler aHandler, uint16_t aPort = 0) : HttpServer(std::move(aHandler), aPort, false) {}
    /// Speaks HTTPS, with a certificate of its own making that nobody trusts.
    static std::unique_ptr<HttpServer> Untrusted(Handler aHandler);

    std::string Address(const std::string &aPath = "/") const;

    /// Bytes a second, of each answer; 0 for as fast as it goes.
    std::atomic<size_t> Speed = 0;

    /// Further headers end with a line break each.
    static std::string Answer(const std::string &aBody, const std::string &aStatus = "200 OK",
                              const std::string &aHeaders = {});

private:
    HttpServer(Handler aHandler, uint16_t aPort, bool aSecure);

    void Serve(Connection &aConnection) const;
    /// False at the connection's end.
    bool ServeNext(Connection &aConnection) const;
    void Send(Connection &aConnection, const Reply &aReply) const;
    /// As fast as it may. False if nobody listens any more.
    bool Write(Connection &aConnection, std::string_view aText) const;

    const Handler mHandler;
    const char *mScheme;
    Listener mListener;
};
