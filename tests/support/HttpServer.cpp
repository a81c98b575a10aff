/*
 * Speaks enough HTTP/1.1 to answer tests, on connections that a Listener accepts. For each
 * connection Serve repeats ServeNext, which reads a request, asks the handler and sends the reply,
 * until the reply doesn't ask to keep the connection. Send joins the reply's text with a part of a
 * file, and Write slows the bytes down to Speed. Handlers run on several threads at once.
 */
#include "tests/support/HttpServer.h"

#include <algorithm>
#include <chrono>
#include <fstream>
#include <sstream>

namespace
{
constexpr size_t PIECES_A_SECOND = 20; // where there is a limit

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
    // Takes the rest of the request line, which would otherwise pass for the first header.
    std::getline(head, line);
    while (std::getline(head, line) && line != "\r")
    {
        const size_t colon = line.find(':');
        std::string name = line.substr(0, colon);
        std::ranges::transform(name, name.begin(), [](char aLetter) { return char(std::tolower(aLetter)); });
        // Leaves out the colon, one space and the "\r" that getline keeps: "Range: bytes=0-9\r"
        // has 17 characters and its colon at 5, so 9 are taken from 7 on.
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

// The listener is the last member: its thread may call Serve at once, when the handler must exist,
// and it is destroyed first, which joins the threads that use the handler.
HttpServer::HttpServer(Handler aHandler, uint16_t aPort, bool aSecure)
    : mHandler(std::move(aHandler)), mScheme(aSecure ? "https" : "http"),
      mListener([this](Connection &aConnection) { Serve(aConnection); }, aSecure ? "127.0.0.1" : "", false, aPort)
{
}

std::unique_ptr<HttpServer> HttpServer::Untrusted(Handler aHandler)
{
    return std::unique_ptr<HttpServer>(new HttpServer(std::move(aHandler), 0, true));
}

std::string HttpServer::Address(const std::string &aPath) const
{
    return std::string(mScheme) + "://127.0.0.1:" + std::to_string(mListener.Port()) + aPath;
}

std::string HttpServer::Answer(const std::string &aBody, const std::string &aStatus, const std::string &aHeaders)
{
    return "HTTP/1.1 " + aStatus + "\r\nContent-Length: " + std::to_string(aBody.size()) + "\r\nConnection: close\r\n" +
           aHeaders + "\r\n" + aBody;
}

void HttpServer::Serve(Connection &aConnection) const
{
    while (ServeNext(aConnection))
    {
    }
}

bool HttpServer::ServeNext(Connection &aConnection) const
{
    const Request request = ReadRequest(aConnection);
    if (request.Method.empty()) return false;
    const Reply reply = mHandler(request);
    Send(aConnection, reply);
    // Only the head counts, so a body that contains these words doesn't keep the connection open.
    const std::string_view head = std::string_view(reply.Text).substr(0, reply.Text.find("\r\n\r\n"));
    if (head.find("\r\nConnection: keep-alive") != head.npos) return true;
    std::string ignored;
    // After an empty reply this thread waits until the caller gives up. Otherwise HangUp tells the
    // caller that the answer is over, as the listener may close the socket much later.
    if (reply.Text.empty())
        while (aConnection.ReadMore(ignored))
        {
        }
    else aConnection.HangUp();
    return false;
}

void HttpServer::Send(Connection &aConnection, const Reply &aReply) const
{
    constexpr size_t PIECE = 1 << 18;
    std::ifstream file(aReply.File, std::ios::binary);
    file.seekg(std::streamoff(aReply.From));
    std::string piece = aReply.Text; // small files go out with it, or they would wait for its receipt
    for (size_t left = aReply.Count;; piece.clear())
    {
        // At a Speed of 1000 this reads 51 bytes at a time, otherwise 256 KiB. A reply without a
        // file has a Count of 0 and goes out in one pass.
        const size_t begin = piece.size(), count = std::min(left, Speed ? Speed / PIECES_A_SECOND + 1 : PIECE);
        piece.resize(begin + count);
        file.read(piece.data() + begin, std::streamsize(count));
        left -= count;
        if (!Write(aConnection, piece) || left == 0) return;
    }
}

bool HttpServer::Write(Connection &aConnection, std::string_view aText) const
{
    // Speed is read again for each piece, so a change works in the middle of an answer, and 0
    // sends the rest at once. At 1000 a piece has 51 bytes and is followed by 51 ms of sleep; the
    // 1 added keeps pieces from being empty below a Speed of 20.
    while (const size_t speed = Speed)
    {
        const std::string_view piece = aText.substr(0, speed / PIECES_A_SECOND + 1);
        aText.remove_prefix(piece.size());
        if (!aConnection.Write(piece)) return false;
        std::this_thread::sleep_for(piece.size() * std::chrono::microseconds(1'000'000) / speed);
        if (aText.empty()) return true;
    }
    return aConnection.Write(aText);
}
