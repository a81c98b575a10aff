/*
 * Serves test clients: a Listener hands each connection to Serve, which cuts the bytes into
 * messages, stores them under the mutex and calls the test's handler. Lengths are big-endian in
 * both directions but count differently: from a client the payload alone, from the server the
 * header too. RunUntil drives the client's side by running frames until a condition holds.
 */
#include "GameServer.h"

#include "engine/coding/Digest.h"
#include "engine/scene/Frame.h"
#include "tests/support/WaitUntil.h"

namespace
{
std::string Number(size_t aNumber)
{
    return {char(aNumber >> 24), char(aNumber >> 16), char(aNumber >> 8), char(aNumber)};
}

size_t NumberAt(std::string_view aText)
{
    size_t number = 0;
    for (int place = 0; place < 4; ++place) number = number << 8 | uint8_t(aText[size_t(place)]);
    return number;
}
}

GameServer::GameServer(Handler aHandler, const std::string &aName, bool aUseIpv6)
    : mHandler(std::move(aHandler)), mListener([this](Connection &aClient) { Serve(aClient); }, aName, aUseIpv6)
{
}

std::vector<GameServer::Message> GameServer::Messages() const
{
    std::lock_guard lock(mMutex);
    return mMessages;
}

std::string GameServer::Frame(std::string_view aPayload, uint8_t aFlags)
{
    // The length takes in the five bytes of the header: a payload of 3 bytes gives 8.
    return Number(aPayload.size() + 5) + char(aFlags) + std::string(aPayload);
}

std::string GameServer::TagOf(std::string aPayload)
{
    const size_t size = aPayload.size();
    // Each byte is mixed with its right neighbour, which is still unchanged, and the last with the
    // size: "ab" becomes 3 and 0x60.
    for (size_t place = 0; place < size; ++place)
        aPayload[place] = char(aPayload[place] ^ (place + 1 < size ? aPayload[place + 1] : char(size)));
    Engine::Digest digest("MD5");
    digest.Add("v7Qm2XcT" + aPayload);
    return digest.ToBytes();
}

void GameServer::Serve(Connection &aConnection)
{
    constexpr size_t HEADER = 5, TAG = 16;
    Client client(aConnection);
    const int link = [this]
    {
        std::lock_guard lock(mMutex);
        return mLinks++;
    }();
    std::string bytes;
    const auto has = [&](size_t aCount)
    {
        while (bytes.size() < aCount)
            if (!aConnection.ReadMore(bytes)) return false;
        return true;
    };
    while (has(HEADER))
    {
        const size_t length = NumberAt(bytes);
        Message message{.Flags = uint8_t(bytes[4]), .Tag = {}, .Payload = {}, .Link = link};
        // Bit 0 of the flags announces a tag, which the length does not count.
        const size_t begin = HEADER + (message.Flags & 1 ? TAG : 0);
        if (!has(begin + length)) return;
        message.Tag = bytes.substr(HEADER, begin - HEADER);
        message.Payload = bytes.substr(begin, length);
        bytes.erase(0, begin + length);
        {
            // Stored before the handler runs, so a test that has heard the answer also finds the
            // message.
            std::lock_guard lock(mMutex);
            mMessages.push_back(message);
        }
        if (mHandler) mHandler(client, message);
    }
}

bool RunUntil(const std::function<bool()> &aCondition)
{
    return WaitUntil(aCondition,
                     [] { Engine::Frame::Run(0.002); }); // twice as fast as real time, or waits would be long
}
