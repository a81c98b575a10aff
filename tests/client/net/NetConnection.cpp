/*
 * Exercises NetConnection, and in one test the Link beneath it, against servers on this machine:
 * order of messages, loss and return, bad frames, TLS, and limits on what piles up. The fixture
 * brings the network up and down around a test, and its Create writes messages, pings and events
 * into one list, which Hears compares. Links work beside the test's thread, but a connection's
 * handlers are called as frames run, so a test hears nothing until it runs some.
 */
#include "client/net/NetConnection.h"

#include "GameServer.h"
#include "Gather.h"
#include "client/core/MainLoop.h"
#include "client/net/Link.h"
#include "client/net/NetworkMgr.h"
#include "engine/core/Files.h"
#include "engine/core/Time.h"
#include "engine/lua/LuaEnvironment.h"
#include "engine/scene/Frame.h"
#include "tests/support/Console.h"
#include "tests/support/Folder.h"
#include "tests/support/WaitUntil.h"

#include <gtest/gtest.h>

using namespace Quillmark::Framework;
using namespace Quillmark::Framework::Net;
using Engine::Bytes, Engine::Time;

namespace
{
std::string TextOf(const Bytes &aBytes) { return {aBytes.begin(), aBytes.end()}; }

// All connections made by Create write into the same mHeard, so a test with two of them sees both
// in one list. The destructor shuts the network down while the list still exists, for the handlers
// refer to it.
class Connections : public testing::Test
{
protected:
    Connections()
    {
        MainLoop::Instance();
        NetworkMgr::Instance().Init();
    }
    ~Connections() override { NetworkMgr::Instance().Shutdown(); }

    /// Notes what comes, and the connection's events, in their order.
    std::shared_ptr<NetConnection> Create(bool aUseIpv6 = false)
    {
        auto connection =
            NetConnection::Create([this](const Bytes &aPayload) { mHeard.push_back(TextOf(aPayload)); }, aUseIpv6,
                                  [this](bool aIsPing) { mHeard.emplace_back(aIsPing ? "<ping>" : "<pong>"); });
        connection->OnStartReconnect = [this] { mHeard.emplace_back("<lost>"); };
        connection->OnReconnected = [this] { mHeard.emplace_back("<back>"); };
        return connection;
    }

    /// Runs frames until so much has been heard.
    testing::AssertionResult Hears(const std::vector<std::string> &aExpected)
    {
        // Waits for the number first and compares afterwards, so a wrong entry is reported with
        // the whole list. What is expected counts from the last clear(), not from the last call.
        if (!RunUntil([&] { return mHeard.size() >= aExpected.size(); }))
            return testing::AssertionFailure() << "heard only " << testing::PrintToString(mHeard);
        if (mHeard == aExpected) return testing::AssertionSuccess();
        return testing::AssertionFailure() << "heard " << testing::PrintToString(mHeard);
    }

    std::vector<std::string> mHeard;
};

void Echo(GameServer::Client &aClient, const GameServer::Message &aMessage) { aClient.Send(aMessage.Payload); }
}

TEST_F(Connections, CarryMessagesInTheirOrder)
{
    for (const bool isIpv6 : {false, true})
    {
        mHeard.clear();
        GameServer server(Echo, {}, isIpv6);
        const auto connection = Create(isIpv6);
        connection->ConnectTo(isIpv6 ? "::1" : "127.0.0.1", server.Port());
        EXPECT_FALSE(connection->CheckIsConnecting());
        const std::string large(200'000, 'x');
        // Sent without waiting for the connection, so they have to queue in order. The empty text
        // and the one with a zero inside show that lengths count, not terminators.
        for (const std::string &text : {std::string("first"), std::string(), std::string("a\0b", 3), large})
            connection->Send(text);
        EXPECT_TRUE(Hears({"first", "", std::string("a\0b", 3), large}));
        NetworkMgr::PacketObjectPool.Each(
            [&](const Packet &aPacket) { EXPECT_LT(aPacket.Payload.capacity(), large.size()) << "is kept for good"; });
        EXPECT_EQ(NetworkMgr::Instance().LocalIP().ToText(), isIpv6 ? "::1" : "127.0.0.1");

        const auto messages = server.Messages();
        // The first message of a link is tagged and the next three are not, until mHashProcess
        // asks for a tag again: message 4 has one though its payload is empty.
        EXPECT_EQ(messages[0].Flags, 1);
        EXPECT_EQ(messages[0].Tag, GameServer::TagOf("first"));
        for (size_t i = 1; i < messages.size(); ++i) EXPECT_EQ(messages[i].Flags, 0);
        connection->mHashProcess = true;
        connection->Send("");
        EXPECT_TRUE(RunUntil([&] { return server.Messages().size() == 5; }));
        EXPECT_EQ(server.Messages()[4].Tag, GameServer::TagOf(""));
        NetworkMgr::Instance().Remove(connection);
    }
}

TEST_F(Connections, TellPingsFromPongs)
{
    // Sends the flags of an empty message back behind an ordinary one, so a ping returns as a
    // ping, and a control frame that overtook its neighbour would show.
    GameServer server(
        [](GameServer::Client &aClient, const GameServer::Message &aMessage)
        {
            const std::string control = std::string(4, '\0') + char(aMessage.Flags);
            if (aMessage.Payload.empty()) aClient.Write(GameServer::Frame("before") + control);
            else aClient.Write(std::string(4, '\0') + '\6'); // both at once
        });
    const auto connection = Create();
    connection->ConnectTo("127.0.0.1", server.Port());
    connection->Ping();
    connection->Pong();
    connection->Send("both");
    // The last frame has the flags 6, both 2 and 4, and is heard as one ping.
    EXPECT_TRUE(Hears({"before", "<ping>", "before", "<pong>", "<ping>"}));
    const auto messages = server.Messages();
    EXPECT_EQ(messages[0].Flags, 2);
    EXPECT_EQ(messages[1].Flags, 4);
    EXPECT_EQ(messages[2].Flags, 1) << "pings leave the tag to the first message";
}

TEST_F(Connections, ComeBackAfterALossWithinAFrame)
{
    GameServer server(
        [](GameServer::Client &aClient, const GameServer::Message &aMessage)
        {
            aClient.Send(aMessage.Payload);
            if (aMessage.Payload != "cut") return;
            // The whole frame has 5 + 11 = 16 bytes; 9 of them leave the client with a header and
            // four letters, which must not be delivered.
            aClient.Write(GameServer::Frame("never whole").substr(0, 9));
            aClient.HangUp();
        });
    const auto connection = Create();
    connection->ConnectTo("127.0.0.1", server.Port());
    connection->Send("hello");
    connection->Send("cut");
    EXPECT_TRUE(Hears({"hello", "cut", "<lost>"}));
    // Sent between the loss and the return, it is discarded, so the server has just three messages
    // below. Handing the emptied frame back must do no harm.
    const auto dropped = connection->Send("dropped");
    EXPECT_EQ(dropped->Capcity(), 0) << "its memory serves others at once";
    connection->RecycleBuffer(dropped);
    // Added with += so that the fixture's handler still notes the return first.
    connection->OnReconnected += [&] { connection->Send("again"); };
    EXPECT_TRUE(Hears({"hello", "cut", "<lost>", "<back>", "again"}));
    const auto messages = server.Messages();
    ASSERT_EQ(messages.size(), 3u);
    EXPECT_EQ(messages[2].Link, 1);
    EXPECT_EQ(messages[2].Tag, GameServer::TagOf("again")) << "the first of each link has one";
}

TEST_F(Connections, EndWithWhatIsNoFrame)
{
    // The length counts the five bytes of the header, so 4 is too short. The next two are -1 and
    // the greatest number when read as 32 bits with a sign.
    const std::string cases[] = {
        std::string("\0\0\0\4\0", 5), // shorter than its own header
        std::string("\xFF\xFF\xFF\xFF\0", 5), std::string("\x7F\xFF\xFF\xFF\0", 5),
        std::string("\x16\3\1\0\0\xF4", 6), // the beginning of TLS
    };
    // A link gets the case of its own number. Each return sends the next message, and the frames
    // stop at the fourth loss, so no fifth link asks for a case beyond the table.
    GameServer server([&](GameServer::Client &aClient, const GameServer::Message &aMessage)
                      { aClient.Write(cases[size_t(aMessage.Link)]); });
    const auto connection = Create();
    connection->OnReconnected += [&] { connection->Send("next"); };
    connection->ConnectTo("127.0.0.1", server.Port());
    connection->Send("first");
    EXPECT_TRUE(Hears({"<lost>", "<back>", "<lost>", "<back>", "<lost>", "<back>", "<lost>"}));
}

TEST_F(Connections, DeliverAThousandMessagesAFrame)
{
    constexpr int COUNT = 2500;
    std::atomic<bool> isAwaited = false;
    GameServer server(
        [&](GameServer::Client &aClient, const GameServer::Message &)
        {
            // Holds the answers back until the pool is ready. The test first waits for the message
            // to be stored, which happens ahead of this handler.
            isAwaited.wait(false);
            std::string all;
            for (int i = 0; i < COUNT; ++i) all += GameServer::Frame(std::to_string(i));
            aClient.Write(all);
            aClient.HangUp();
        });
    Engine::LuaEnvironment lua;
    lua.Globals().Set("hear", Engine::Delegate<void(const std::string &)>([this](const std::string &aText)
                                                                          { mHeard.push_back(aText); }));
    lua.Run("function onMessage(bytes) hear(bytes) return 'what nobody asked for' end", "handler");
    const auto connection = NetConnection::Create(lua.Globals().Get<NetConnection::ResponseHandler>("onMessage"));
    connection->ConnectTo("127.0.0.1", server.Port());
    connection->Send("go");
    EXPECT_TRUE(RunUntil([&] { return server.Messages().size() == 1; }));
    // Puts 2500 packets in the pool and waits until all are taken, with no frame run meanwhile. So
    // all messages wait at once, and the frames hand out 1000, 1000 and the last 500.
    Gather(COUNT,
           [&]
           {
               isAwaited = true;
               isAwaited.notify_one();
           });
    for (const size_t heard : {1000, 2000})
    {
        Engine::Frame::Run(0);
        EXPECT_EQ(mHeard.size(), heard);
    }
    ASSERT_TRUE(RunUntil([&] { return mHeard.size() == COUNT; })) << "also those that came just before the end";
    EXPECT_EQ(mHeard.back(), "2499");
}

// The server sends 200 times 1000 pings and a line, 200,200 frames in all. The connection must
// stop reading when enough of them wait, so that the server's writes are held up, instead of
// piling up a packet for each.
TEST_F(Connections, HaveAServerWaitThatSendsMoreThanFramesTake)
{
    constexpr int LINES = 200, PINGS = 1000; // in each line
    const Folder folder;
    for (const std::string name : {"", "game.test"})
    {
        GameServer server(
            [](GameServer::Client &aClient, const GameServer::Message &)
            {
                std::string pings;
                for (int i = 0; i < PINGS; ++i) pings += std::string("\0\0\0\0\2", 5);
                for (int line = 0; line < LINES; ++line) aClient.Write(pings + GameServer::Frame(std::to_string(line)));
                aClient.HangUp();
            },
            name);
        Engine::Files::Write(folder / "trusted.pem", server.Certificate());
        setenv("SSL_CERT_FILE", (folder / "trusted.pem").c_str(), 1);
        // Emptied first, so that the packets counted at the end were all made in this round.
        NetworkMgr::PacketObjectPool.Clear();
        int pings = 0, lines = 0;
        const auto connection = NetConnection::Create(
            [&](const Bytes &aPayload)
            {
                EXPECT_EQ(TextOf(aPayload), std::to_string(lines));
                EXPECT_EQ(pings, ++lines * PINGS);
            },
            false, [&](bool) { ++pings; });
        connection->InitAuth(name, {});
        connection->ConnectTo("127.0.0.1", server.Port());
        connection->Send("go");
        EXPECT_TRUE(RunUntil([&] { return lines == LINES; })) << lines;
        int packets = 0;
        NetworkMgr::PacketObjectPool.Each([&](const Packet &) { ++packets; });
        EXPECT_LT(packets, 50 * PINGS) << "so many were there at once";
        connection->Disconnect();
    }
    unsetenv("SSL_CERT_FILE");
}

// Two reads at the same time would mix up the pieces of the stream. To provoke that, the predicate
// says yes once in ten times, which makes reading pause often, and the test's thread calls ReadOn
// 100,000 times between two looks at the counters.
TEST(Link, ReadsOnceAtATimeHoweverOftenRoomAppears)
{
    constexpr int LINES = 200'000;
    Listener server(
        [](Connection &aClient)
        {
            std::string all;
            for (int line = 0; line < LINES; ++line) all += GameServer::Frame(std::to_string(line));
            aClient.Write(all);
            aClient.ReadMore(all);
        });
    const auto link = Link::Connect("127.0.0.1", server.Port(), false);
    EXPECT_TRUE(RunUntil([&] { return link->State() == Link::EState::CONNECTED; }));
    std::atomic<int> lines = 0, scrambled = 0;
    // The text is the number of the line, so one that is missing, doubled or out of place counts
    // as scrambled and ends the wait.
    const auto take = [&](std::unique_ptr<Packet> aPacket)
    { scrambled += TextOf(aPacket->Payload) != std::to_string(lines++); };
    link->Start(std::make_shared<SendQueue>(), take, [asked = 0]() mutable { return ++asked % 10 == 0; });
    WaitUntil([&] { return lines == LINES || scrambled || link->Failed(); },
              [&]
              {
                  for (int i = 0; i < 100'000; ++i) link->ReadOn();
              });
    EXPECT_EQ(scrambled, 0);
    EXPECT_EQ(lines, LINES);
    link->Close();
}

// The server writes 100,000 pings and reads nothing until isOver, while the client answers each
// with 500 bytes, 50 MB in all. Once its answers pile up, the client must stop hearing pings. Then
// the server either reads on, and all pings are heard, or it goes, and the loss must be noticed in
// spite of the pause.
TEST_F(Connections, HearNobodyWhoTakesNoAnswers)
{
    constexpr int PINGS = 100'000;
    for (const bool goesOn : {true, false})
    {
        std::atomic<bool> isOver = false;
        std::optional<Listener> server(std::in_place,
                                       [&](Connection &aClient)
                                       {
                                           std::string text, pings;
                                           for (int i = 0; i < PINGS; ++i) pings += std::string("\0\0\0\0\2", 5);
                                           aClient.Write(pings);
                                           isOver.wait(false);
                                           while (goesOn && aClient.ReadMore(text)) text.clear();
                                       });
        NetworkMgr::BufferObjectPool.Clear();
        int heard = 0, last = 0, still = 0;
        std::shared_ptr<NetConnection> connection;
        const auto answer = [&](bool)
        {
            ++heard;
            connection->Send(std::string(500, 'x'));
        };
        connection = NetConnection::Create([](const Bytes &) {}, false, answer);
        bool isLost = false;
        connection->OnStartReconnect = [&] { isLost = true; };
        connection->ConnectTo("127.0.0.1", server->Port());
        RunUntil(
            [&]
            {
                // Counts the frames in a row that bring no new ping; a hundred of them after the
                // first ping mean that the client has stopped.
                still = heard > 0 && heard == last ? still + 1 : 0;
                last = heard;
                return still == 100;
            });
        EXPECT_LT(heard, PINGS) << "all answers would wait in the memory";
        isOver = true;
        isOver.notify_all();
        if (!goesOn) server.reset();
        EXPECT_TRUE(RunUntil([&] { return goesOn ? heard == PINGS : isLost; })) << heard;
        int frames = 0;
        NetworkMgr::BufferObjectPool.Each([&](const Buffer &) { ++frames; });
        EXPECT_LT(frames, 3000) << "so many waited at once";
        connection->Disconnect();
    }
}

TEST_F(Connections, TakeFramesBackThatStillWait)
{
    GameServer server(Echo);
    const auto connection = Create();
    // Nothing is connected yet, so the frames stay in the queue and "two" can still be withdrawn.
    connection->Send("one");
    const auto withdrawn = connection->Send("two");
    connection->RecycleBuffer(withdrawn);
    // Were the frame taken back twice, "three" and "four" could share its memory and overwrite
    // each other.
    connection->RecycleBuffer(withdrawn); // its memory serves the next frame alone
    connection->RecycleBuffer(nullptr);
    const auto third = connection->Send("three"), fourth = connection->Send("four");
    connection->ConnectTo("127.0.0.1", server.Port());
    EXPECT_TRUE(Hears({"one", "three", "four"}));
    EXPECT_EQ(third->Capcity(), 0) << "what was sent leaves no memory behind, even if its sender keeps it";
    connection->RecycleBuffer(third);
    connection->RecycleBuffer(fourth);
}

TEST_F(Connections, GoOnAfterAHandlersError)
{
    GameServer server(Echo);
    // The handler throws after it has noted the first message; the second must still come, and the
    // error goes to the console.
    const auto connection = NetConnection::Create(
        [this](const Bytes &aPayload)
        {
            mHeard.push_back(TextOf(aPayload));
            if (mHeard.size() == 1) throw std::runtime_error("a script's error");
        });
    connection->ConnectTo("127.0.0.1", server.Port());
    connection->Send("one");
    connection->Send("two");
    const ExpectedLine error("a script's error");
    EXPECT_TRUE(Hears({"one", "two"}));

    const ExpectedLine missing("trying to create connection without handler");
    EXPECT_THROW(NetConnection::Create({}), std::invalid_argument);
    const ExpectedLine twice("Current connection is not disconnected, current status is Connected");
    connection->ConnectTo("127.0.0.1", server.Port());
}

TEST_F(Connections, TryOnUntilTheServerIsThere)
{
    // The server is gone at the end of the block, which leaves a port where nobody listens.
    int port;
    {
        const GameServer absent;
        port = absent.Port();
    }
    const ExpectedLine refused("Connection refused, host:127.0.0.1, port:" + std::to_string(port));
    const ExpectedLine wrong("Invalid argument, host:127.0.0.1, port:70000");
    const auto connection = Create();
    connection->ConnectTo("127.0.0.1", port);
    auto unsent = connection->Send("hello");
    connection->Reconnect("a script has lost patience"); // while the first attempt goes on
    EXPECT_EQ(unsent->Capcity(), 0) << "it would be dropped when the server is there";
    EXPECT_TRUE(Hears({"<lost>"}));
    connection->Disconnect();
    EXPECT_EQ(connection->Ping()->Capcity(), 0) << "no server will ever get it";
    const auto absent = Create();
    absent->ConnectTo("127.0.0.1", 70000);
    unsent = absent->Send("hello");
    // The message keeps its memory while the first attempt goes on; when that ends in a loss, it
    // is dropped.
    EXPECT_GT(unsent->Capcity(), 0) << "the server may be there in a moment";
    EXPECT_TRUE(Hears({"<lost>", "<lost>"}));
    EXPECT_EQ(unsent->Capcity(), 0);
    EXPECT_EQ(connection->HostAddr(), "127.0.0.1:" + std::to_string(port));
    EXPECT_TRUE(RunUntil([&] { return wrong.HasCome(); }));
}

TEST_F(Connections, GoByRealTimeWhateverTheGamesDoes)
{
    int port;
    {
        const GameServer absent;
        port = absent.Port();
    }
    const GameServer server;
    for (const float scale : {0.0f, 0.1f, 1.0f, 10.0f})
    {
        // At 0 the game's time stands still and at 10 it races, yet connections must take as long
        // as ever.
        Time::Scale = scale;
        const auto secondsUntilLost = [&]
        {
            mHeard.clear();
            int frames = 0;
            // Each frame is a tenth of a second. Dividing whole numbers cuts the rest off, so 40
            // to 49 frames give 4; if nothing is heard, 100 frames give 10.
            for (; mHeard.empty() && frames < 100; ++frames) Engine::Frame::Run(0.1);
            return frames / 10;
        };
        const ExpectedLine refused("Connection refused, host:127.0.0.1, port:" + std::to_string(port));
        const auto late = Create(), broken = Create();
        late->ConnectTo("127.0.0.1", port);
        EXPECT_EQ(secondsUntilLost(), 4) << scale;
        EXPECT_TRUE(RunUntil([&] { return refused.HasCome(); }));
        // Both connections write into mHeard, so this one must end before the other is timed.
        late->Disconnect();

        broken->ConnectTo("127.0.0.1", server.Port());
        EXPECT_TRUE(RunUntil([&] { return broken->StatusConnected(); }));
        broken->Reconnect("a test");
        EXPECT_EQ(secondsUntilLost(), 1) << scale;
        EXPECT_TRUE(Hears({"<lost>", "<back>"})) << scale;
        broken->Disconnect();
    }
    Time::Scale = 1;
}

TEST_F(Connections, TrustOnlyTheServerThatTheyWanted)
{
    GameServer server(Echo, "game.test");
    const Folder folder;
    Engine::Files::Write(folder / "trusted.pem", server.Certificate());
    setenv("SSL_CERT_FILE", (folder / "trusted.pem").c_str(), 1);
    const auto connection = Create();
    connection->InitAuth("game.test", {});
    connection->ConnectTo("127.0.0.1", server.Port());
    connection->Send("secret");
    const std::string large(100'000, 'y');
    connection->Send(large);
    EXPECT_TRUE(Hears({"secret", large}));

    // Reaches the same server but expects another name, so it must fail before its message goes
    // out; the two messages counted later are those of the first connection.
    const auto misled = Create();
    misled->InitAuth("other.test", {});
    {
        const ExpectedLine refused("OnAuth failed: certificate verify failed (SSL routines): hostname mismatch");
        misled->ConnectTo("127.0.0.1", server.Port());
        misled->Send("not for you");
        EXPECT_TRUE(RunUntil([&] { return refused.HasCome(); }));
    }
    EXPECT_FALSE(misled->StatusConnected());
    unsetenv("SSL_CERT_FILE");
    {
        const ExpectedLine untrusted("self-signed certificate. 127.0.0.1 must prove to be \"game.test\"");
        // Set while the connection goes on trying: a later attempt takes the new name, and then
        // fails for want of trust, as the variable is gone.
        misled->InitAuth("game.test", {});
        EXPECT_TRUE(RunUntil([&] { return untrusted.HasCome(); }));
        EXPECT_EQ(server.Messages().size(), 2u);
        // Read anew for a later attempt, so the connection comes about without another ConnectTo.
        setenv("SSL_CERT_FILE", (folder / "trusted.pem").c_str(), 1);
        EXPECT_TRUE(RunUntil([&] { return misled->StatusConnected(); })) << "it goes on trying";
    }
    unsetenv("SSL_CERT_FILE");
}

// A server without a name speaks no TLS. It takes the first four bytes of the greeting, which
// begin with 0x16 0x03 0x01, for a length of about 369 million and waits for the rest, so the
// client has to give up by itself.
TEST_F(Connections, TellOfAServerThatNeverAnswersSecurely)
{
    GameServer server; // takes the greeting for the beginning of a long message
    const ExpectedLine silent("OnAuth failed: the server doesn't answer");
    const auto connection = Create();
    connection->InitAuth("game.test", {});
    connection->ConnectTo("127.0.0.1", server.Port());
    EXPECT_TRUE(RunUntil([&] { return connection->ClientConnected(); }));
    for (int second = 0; second < 15; ++second) Engine::Frame::Run(1);
    EXPECT_FALSE(connection->StatusConnected());
}

// Ends the connection from within its own handlers, in two ways at four moments. The answer, the
// ping and "after" go out in one write, so when the answer ends it, the other two may already be
// there and must not be heard. A hundred frames of 0.1 seconds leave time for an unwanted return
// to show.
TEST_F(Connections, MayBeEndedByTheirOwnHandlers)
{
    GameServer server(
        [](GameServer::Client &aClient, const GameServer::Message &aMessage)
        {
            aClient.Write(GameServer::Frame(aMessage.Payload) + std::string("\0\0\0\0\2", 5) +
                          GameServer::Frame("after"));
            aClient.HangUp();
        });
    const std::pair<const char *, std::function<void(NetConnection &)>> ends[] = {
        {"Disconnect", &NetConnection::Disconnect},
        {"Shutdown", [](NetConnection &) { NetworkMgr::Instance().Shutdown(); }},
    };
    for (const auto &[name, end] : ends)
        for (const std::string moment : {"hello", "<ping>", "<lost>", "<back>"})
        {
            std::weak_ptr<NetConnection> connection;
            std::vector<std::string> heard;
            const auto hear = [&](const std::string &aWhat)
            {
                heard.push_back(aWhat);
                if (aWhat == moment) end(*connection.lock());
                return 0;
            };
            const auto made = NetConnection::Create([hear](const Bytes &aPayload) { return hear(TextOf(aPayload)); },
                                                    false, [hear](bool) { return hear("<ping>"); });
            connection = made;
            made->OnStartReconnect = [hear] { hear("<lost>"); };
            made->OnReconnected = [hear] { hear("<back>"); };
            made->ConnectTo("127.0.0.1", server.Port());
            made->Send("hello");
            EXPECT_TRUE(RunUntil([&] { return !heard.empty() && heard.back() == moment; })) << name << moment;
            for (int frame = 0; frame < 100; ++frame) Engine::Frame::Run(0.1);
            EXPECT_EQ(heard.back(), moment) << name;
            EXPECT_FALSE(made->ClientConnected());
            // Ends the handlers before the locals they refer to go. After an end by Shutdown, this
            // is the second in a row.
            NetworkMgr::Instance().Shutdown();
            NetworkMgr::Instance().Init();
        }
}

TEST_F(Connections, BeginAnewInAnyState)
{
    GameServer server(Echo);
    // Clears the list, sends a text and waits for its echo. The tag on it proves that it was the
    // first message of a new link, not one more on the old.
    const auto comes = [&](NetConnection &aConnection, const std::string &aText)
    {
        EXPECT_TRUE(RunUntil([&] { return aConnection.StatusConnected(); })) << aText;
        mHeard.clear();
        aConnection.Send(aText);
        EXPECT_TRUE(Hears({aText}));
        EXPECT_EQ(server.Messages().back().Flags, 1) << aText;
    };
    const auto connection = Create();
    connection->Reconnect("while it is new"); // is passed over
    connection->ConnectTo("127.0.0.1", server.Port());
    connection->Reconnect("while it connects");
    connection->Reconnect("twice");
    comes(*connection, "connecting");
    for (int frame = 0; frame < 100; ++frame) Engine::Frame::Run(0.1);
    EXPECT_EQ(mHeard.size(), 1u) << "a link that stands is left alone";
    connection->Reconnect("while it stands");
    connection->Reconnect("while it waits to begin");
    comes(*connection, "standing");
    // ConnectTo takes the place of the Reconnect that still waits; if both went ahead, more
    // entries would show within the ten seconds below.
    connection->Reconnect("to go elsewhere");
    connection->ConnectTo("127.0.0.1", server.Port());
    comes(*connection, "elsewhere");
    for (int frame = 0; frame < 100; ++frame) Engine::Frame::Run(0.1);
    EXPECT_EQ(mHeard.size(), 1u);
}

// Varies how far a connection gets before it ends: up to 6 frames, with pauses of 0, 100 or 200
// microseconds. Round 10, for one, runs 3 frames with 100 microseconds each, reconnects and then
// shuts everything down. Where i % 3 is 2, neither Disconnect nor Reconnect is called.
TEST_F(Connections, EndAtAnyMoment)
{
    GameServer server(Echo);
    for (int i = 0; i < 100; ++i)
    {
        const auto connection = Create();
        connection->ConnectTo("127.0.0.1", server.Port());
        connection->Send("hello");
        for (int frame = 0; frame < i % 7; ++frame)
        {
            std::this_thread::sleep_for(std::chrono::microseconds(100 * (i % 3)));
            Engine::Frame::Run(1.0 / 60);
        }
        if (i % 3 == 0) connection->Disconnect();
        if (i % 3 == 1) connection->Reconnect("a test");
        if (i % 5 == 0)
        {
            NetworkMgr::Instance().Shutdown();
            NetworkMgr::Instance().Init();
            mHeard.clear();
            // 70 frames are about 1.2 seconds, longer than the one second or so after which a
            // Reconnect shows its loss.
            for (int frame = 0; frame < 70; ++frame) Engine::Frame::Run(1.0 / 60);
            EXPECT_TRUE(mHeard.empty()) << "nothing comes from connections of before";
        }
    }
    NetworkMgr::Instance().Shutdown(); // before the server
}
