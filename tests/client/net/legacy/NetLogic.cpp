/*
 * Runs the older client against a game server in the same process and checks what its users get to
 * hear, and in which order. The method name of a call selects how the server replies: whole,
 * damaged, many times over or with a hang-up. The fixture's observers and callbacks add short
 * words to one string, which a test waits for, compares and empties. NetLogic is static, so the
 * fixture ends it after a test. The NetSocket tests work on the socket itself, without NetLogic.
 */
#include "client/net/legacy/NetLogic.h"

#include "../GameServer.h"
#include "../Gather.h"
#include "client/core/MainLoop.h"
#include "client/core/TimeUtil.h"
#include "client/lua/NativeModules.h"
#include "client/net/legacy/PbSerializer.h"
#include "client/notifications/NotificationCenter.h"
#include "engine/core/Device.h"
#include "engine/core/Time.h"
#include "engine/lua/LuaEnvironment.h"
#include "engine/scene/Frame.h"
#include "protocol/Codec.h"
#include "protocol/envelope.pb.h"
#include "tests/support/Console.h"
#include "tests/support/WaitUntil.h"

#include <gtest/gtest.h>

using namespace Engine;
using namespace Quillmark::Net;

namespace
{
constexpr int BURST = 25; // messages

/// Answers each call with its own arguments, except for what its method asks.
void Serve(GameServer::Client &aClient, const GameServer::Message &aMessage)
{
    pb_vesper::TRequest request;
    Protocol::Decode(aMessage.Payload, request);
    pb_vesper::TResponse response;
    response.set_method(request.method());
    response.set_callbackhandler(request.callbackhandler());
    response.set_ret(request.args());
    // The request's token comes back as the error text, which the fixture prints behind the
    // parentheses: "later10()T1" shows that T1 was sent along, "next9()" that no token was.
    response.set_errmsg(request.token());
    response.set_isresponse(1);
    if (request.method() == "token") response.set_token("T1");
    if (request.method() == "time") response.set_time(1'800'000'000);
    std::string frame = GameServer::Frame(Protocol::Encode(response));
    // The message is cut before it is framed, so the damage shows in decoding the message and not
    // in splitting the stream.
    if (request.method() == "damaged") frame = GameServer::Frame(Protocol::Encode(response).substr(0, 15));
    if (request.method() == "raw") frame = request.args();
    // The loop writes 24 copies and the common write below adds the 25th.
    if (request.method() == "burst")
        for (int i = 1; i < BURST; ++i) aClient.Write(frame);
    // Half an answer and a hang-up, but on link 0 alone: a client that connects again and repeats
    // its login gets the whole answer.
    const bool isCut = request.method() == "User.Login" && aMessage.Link == 0;
    aClient.Write(isCut ? frame.substr(0, frame.size() / 2) : frame);
    if (isCut || request.method() == "bye") aClient.HangUp();
}

class OlderClient : public testing::Test
{
protected:
    OlderClient()
    {
        Device::PretendedNetwork = true;
        for (const int32_t id : {NetMixService::STATE_CHANGED, NetMixService::WAIT_BEGINS, NetMixService::WAIT_ENDS})
            NotificationCenter::Default().AddObserver(
                "test",
                [this](const auto &aNotification)
                {
                    const std::string info = aNotification->info.ToText();
                    mHeard += std::to_string(aNotification->id) + (info.empty() ? "" : "=" + info) + " ";
                },
                id);
    }
    ~OlderClient() override
    {
        // Observers and callbacks hold this fixture, so they must be gone before its members are;
        // the pretended network is global and would reach into later tests.
        NetLogic::Cleanup();
        NotificationCenter::Default().RemoveObserverImmediately("test");
        Device::PretendedNetwork.reset();
    }

    void Connect(int aPort)
    {
        NetLogic::Init();
        NetLogic::InitLuaCallbacks(
            [this](int32_t aPrev, int32_t aCurr)
            { mHeard += std::to_string(aPrev) + ">" + std::to_string(aCurr) + " "; },
            [this](uint32_t aHandle, const std::string &aMethod, uint32_t, int32_t aCode, const std::string &aToken,
                   uint32_t, int32_t, const Bytes &aPayload, bool aIsResent)
            {
                mHeard += aMethod + std::to_string(aHandle) + "(" + std::string(aPayload.begin(), aPayload.end()) +
                          ")" + aToken + (aCode ? "!" : "") + (aIsResent ? " again" : "") + " ";
            });
        NetLogic::Connect("127.0.0.1", aPort);
        NetLogic::Connect("127.0.0.1", aPort + 1); // it is on its way already
        // Each Connect gives a 300001, even the one that is ignored, and each change of state a
        // 300002, so the two need not match in number. 100001 carries the new state, as does the
        // right side of "1>2"; 2 is the state in which calls can be sent.
        EXPECT_TRUE(Hears("300001 300001 100001=1 0>1 300002 100001=2 1>2 300002 "));
    }

    testing::AssertionResult Hears(const std::string &aExpected)
    {
        // Waits for the length and not for the text, so wrong words fail at once and are shown.
        // Words that come later stay in the string and spoil the next comparison.
        const bool came = RunUntil([&] { return mHeard.size() >= aExpected.size(); });
        const std::string heard = std::exchange(mHeard, {});
        return came && heard == aExpected ? testing::AssertionSuccess() : testing::AssertionFailure() << heard;
    }

    // Words with a blank after each: "100001=2" is a notification with its info, "1>2" a change of
    // state, and "first7(abc)T1! again" an answer with method, handle, payload, error text, a mark
    // for a code other than 0 and one for a resent call.
    std::string mHeard;
};
}

TEST_F(OlderClient, CarriesCallsAndAnswers)
{
    EXPECT_FALSE(NetLogic::Inited() || NetLogic::GetNetState() || NetLogic::LuaSend(1, "early", "", false));
    GameServer server(Serve);
    // Connect does without Init and without callbacks; hence the notifications come, but no words
    // like "0>1".
    NetLogic::Connect("127.0.0.1", server.Port());
    EXPECT_TRUE(Hears("300001 100001=1 300002 100001=2 300002 "));
    NetLogic::Cleanup();
    EXPECT_FALSE(NetLogic::Inited());

    Connect(server.Port());
    // The last argument asks for a wait around the call: it begins with the sending and ends
    // before the answer is handed over.
    EXPECT_TRUE(NetLogic::LuaSend(7, "first", "abc", true));
    EXPECT_TRUE(Hears("300001 300002 first7(abc) "));
    EXPECT_EQ(server.Messages()[0].Tag, GameServer::TagOf(server.Messages()[0].Payload));
    // Both calls leave before the answer to the first is handled, so the second cannot carry the
    // token yet.
    NetLogic::LuaSend(8, "token", "", false);
    NetLogic::LuaSend(9, "next", "", false);
    EXPECT_TRUE(Hears("token8() next9() "));
    NetLogic::LuaSend(10, "later", "", false);
    EXPECT_TRUE(Hears("later10()T1 ")) << "the token goes along once it is known";
    EXPECT_EQ(server.Messages().back().Flags, 0);

    NetLogic::LuaSend(11, "time", "", false);
    EXPECT_TRUE(Hears("time11()T1 "));
    EXPECT_NEAR(TimeUtil::GetServerTime(), 1'800'000'000, 5);

    // Repeats the last call with its old handle 11. Two requests in a row lead to one answer, as
    // the second is ignored while the first is under way.
    NetLogic::IssueResend();
    NetLogic::IssueResend(); // under way
    EXPECT_TRUE(Hears("time11()T1 again "));

    NetLogic::RegisterMessageHandler("muted", true,
                                     [this](const Message &aMessage) { mHeard += aMessage.Method + " "; });
    // A second handler of the same name replaces the first, and true keeps the answer from the
    // script callback, so a lone "host " is heard.
    NetLogic::RegisterMessageHandler("muted", true, [this](const Message &) { mHeard += "host "; });
    NetLogic::LuaSend(1, "muted", "", false);
    EXPECT_TRUE(Hears("host "));

    // Four bytes of length and one of flags: length 0 with flag 4 is dropped silently, while the
    // same flag with a body is a message. The body is protobuf: 0x1A is field 3 with a length, 1
    // the length, and "x" the method; the handle stays 0.
    const std::string pong("\0\0\0\0\4", 5), body("\x1A\1x");
    NetLogic::LuaSend(1, "raw", pong + GameServer::Frame(body, 4), false);
    EXPECT_TRUE(Hears("x0() ")) << "only pings have no body";

    const ExpectedLine damaged("a damaged message came from the server, of the method \"damaged\"");
    // Method and error text lie within the 15 bytes that are left, handle and payload do not, so
    // the handler gets 0 instead of 1, no payload and an error code.
    NetLogic::LuaSend(1, "damaged", "payload", false);
    EXPECT_TRUE(Hears("damaged0()T1! "));
}

TEST_F(OlderClient, TellsOfTheEnd)
{
    GameServer server(Serve);
    Connect(server.Port());
    NetLogic::LuaSend(2, "bye", "now", false);
    EXPECT_TRUE(Hears("bye2(now) 100001=0 2>0 300002 ")) << "what came before the end comes first";
    EXPECT_FALSE(NetLogic::GetNetState() || NetLogic::LuaSend(3, "late", "", false));

    const struct
    {
        const char *What;
        // The first four bytes are the length, highest first: -1, then 3, then 0x00100001 =
        // 1048577, one more than 1 MB. Each of them must end the link without a message being
        // handed over.
        std::string Bytes;
    } cases[] = {
        {"a negative length", std::string("\xFF\xFF\xFF\xFF\0", 5)},
        {"a length below the header's", std::string("\0\0\0\3\0", 5)},
        {"more than 1 MB", std::string("\0\x10\0\1\0", 5)},
    };
    for (const auto &[what, bytes] : cases)
    {
        Connect(server.Port());
        NetLogic::LuaSend(2, "raw", bytes, false);
        EXPECT_TRUE(Hears("100001=0 2>0 300002 ")) << what;
    }

    Connect(server.Port());
    const ExpectedLine tooLong("网络模块错误: 消息长度超过最大值 当前值为");
    // The arguments alone fill 1048576 bytes, so the message around them exceeds the limit.
    // Refusing it ends the link as well.
    EXPECT_FALSE(NetLogic::LuaSend(2, "long", std::string(1 << 20, 'x'), false));
    EXPECT_TRUE(Hears("100001=0 2>0 300002 "));

    // A port beyond 65535 has to fail: cut to 16 bits, the sum would be the server's real port
    // again and the connection would succeed.
    for (const auto &[host, port] : {std::pair("nowhere.invalid", 1), std::pair("127.0.0.1", server.Port() + 65536)})
    {
        NetLogic::Connect(host, port);
        EXPECT_TRUE(Hears("300001 100001=1 0>1 300002 100001=0 1>0 300002 ")) << host;
    }

    Connect(server.Port());
    Device::PretendedNetwork = false;
    // The scale is global, so it is set back below; EXPECT_TRUE lets the test go on to that line
    // even when it fails.
    Time::Scale = 0;
    EXPECT_TRUE(Hears("100001=0 2>0 300002 ")) << "also while the game stands still";
    Time::Scale = 1;
}

TEST_F(OlderClient, SpreadsABurstOverFrames)
{
    GameServer server(Serve);
    Connect(server.Port());
    NetLogic::LuaSend(1, "burst", "", false);
    const size_t length = std::string("burst1() ").size();
    // An answer takes 9 characters, so the loop ends at 225, and one frame may add at most 90,
    // which is 10 answers. The 25 thus need three frames or more.
    for (size_t heard = 0; heard < 25 * length; heard = mHeard.size())
    {
        Frame::Run(0.01);
        ASSERT_LE(mHeard.size(), heard + 10 * length);
    }
    Application::Pause(false);
    EXPECT_TRUE(RunUntil([&] { return server.Messages().back().Flags == 2; })) << "a ping, when the app comes back";
}

TEST_F(OlderClient, MayBeEndedByItsOwnHandlers)
{
    GameServer server(Serve);
    Connect(server.Port());
    int heard = 0;
    NetLogic::RegisterMessageHandler("burst", false,
                                     [&](const Message &)
                                     {
                                         ++heard;
                                         // Ends NetLogic while it is still handing out the
                                         // gathered answers, from within the very handler that
                                         // Cleanup drops.
                                         NetLogic::Cleanup();
                                     });
    Gather(BURST, [] { NetLogic::LuaSend(1, "burst", "", false); });
    EXPECT_TRUE(RunUntil([&] { return heard > 0; }));
    EXPECT_EQ(heard, 1) << "what waited is dropped";

    mHeard.clear();
    NetLogic::Init();
    // Ends everything at the first change of state, 0 to 1. The wait's end is still told, but
    // nothing of state 2 may follow, which the extra frame below gives a chance to show.
    NetLogic::InitLuaCallbacks([](int32_t, int32_t) { NetLogic::Cleanup(); }, {});
    NetLogic::Connect("127.0.0.1", server.Port());
    EXPECT_TRUE(RunUntil([] { return !NetLogic::Inited(); }));
    Frame::Run(0.01);
    EXPECT_EQ(mHeard, "300001 100001=1 300002 ");
}

TEST_F(OlderClient, SendsItsLastWords)
{
    GameServer server(Serve);
    Connect(server.Port());
    EXPECT_TRUE(NetLogic::LuaSend(1, "logout", "", false));
    // No frame runs between sending and disconnecting, so the message must still go out after the
    // call to end. The new link sends nothing, hence exactly one message arrives.
    NetLogic::Disconnect();
    NetLogic::Connect("127.0.0.1", server.Port());
    EXPECT_TRUE(RunUntil([&] { return server.Messages().size() == 1; }));
}

TEST(NetSocket, KeepsOnlySoMuchWhileTheAppIsPaused)
{
    GameServer server(Serve);
    const auto socket = std::make_shared<NetSocket>();
    socket->onPauseReceivedPacketNum = 100;
    socket->isApplicationPause = true;
    const auto wait = [&](NetSocket::Status aState) { WaitUntil([&] { return socket->State() == aState; }); };
    socket->Connect("127.0.0.1", server.Port());
    wait(NetSocket::Status::Connected);
    PbSerializer serializer;
    // Five bursts of 25 and one farewell make 126 answers, of which 100 may be kept. The hang-up
    // after "bye" marks the end of them, and the packets can still be taken once the socket is
    // disconnected.
    for (const char *method : {"burst", "burst", "burst", "burst", "burst", "bye"})
        EXPECT_TRUE(socket->Send(serializer.Serialize(0, method, "")));
    wait(NetSocket::Status::Disconnected);
    int kept = 0;
    while (socket->TakePacket()) ++kept;
    EXPECT_EQ(kept, 100);
}

TEST(NetSocket, HasAServerWaitThatSendsMoreThanIsTaken)
{
    constexpr int PINGS = 50'000, LIMIT = PINGS / 2;
    const Listener server(
        [](Connection &aConnection)
        {
            std::string all;
            for (int i = 0; i < PINGS; ++i) all += std::string("\0\0\0\0\2", 5);
            aConnection.Write(all + GameServer::Frame("last"));
        });
    auto &pool = Quillmark::Framework::Net::NetworkMgr::PacketObjectPool;
    // The pool is shared, so packets left by earlier tests would count in the sum at the end.
    pool.Clear();
    const auto socket = std::make_shared<NetSocket>();
    socket->Connect("127.0.0.1", server.Port());
    int pings = 0;
    const auto hasEnded = [&]
    {
        // Taking packets makes room, and ReadOn lets the socket go on reading; at most 100 are
        // taken in a round, so the server is faster than this reader.
        socket->ReadOn();
        for (int i = 0; i < 100; ++i)
        {
            auto packet = socket->TakePacket();
            // An empty queue is not the end, as more may be on its way; the end is the first
            // packet that is no ping.
            if (!packet) return false;
            if (!packet->IsPing) return true;
            ++pings;
            pool.Restore(std::move(packet));
        }
        return false;
    };
    EXPECT_TRUE(RunUntil(hasEnded));
    EXPECT_EQ(pings, PINGS);
    int packets = 0;
    // Pings go back to the pool and are used again, so what lies there now tells how many existed
    // at the same time, not how many came.
    pool.Each([&](const Packet &) { ++packets; });
    EXPECT_LT(packets, LIMIT) << "so many were there at once";
    socket->Dispose();
}

TEST(NetSocket, StaysClosedAfterItsEnd)
{
    std::atomic<int> open = 0;
    const Listener server(
        [&](Connection &aConnection)
        {
            ++open;
            // Holds the connection until the client closes it, so that the counter shows the links
            // open at this moment.
            for (std::string text; aConnection.ReadMore(text);)
            {
            }
            --open;
        });
    for (int i = 0; i < 20; ++i)
    {
        const auto socket = std::make_shared<NetSocket>();
        socket->Connect("localhost", server.Port());
        socket->Dispose();
        socket->Connect("localhost", server.Port()); // as when a handler ended it that hears of the connecting
    }
    const auto last = std::make_shared<NetSocket>(); // if any other were still to come, it would come before this one
    last->Connect("localhost", server.Port());
    EXPECT_TRUE(RunUntil([&] { return last->State() == NetSocket::Status::Connected && open == 1; }));
    last->Dispose();
    EXPECT_TRUE(RunUntil([&] { return open == 0; }));
}

TEST_F(OlderClient, LetsScriptsLogInAgainAfterALossWithinAFrame)
{
    GameServer server(Serve);
    LuaEnvironment lua;
    Quillmark::Framework::LuaIntegration::AddNativeModules(lua);
    lua.Globals().Set("port", server.Port());
    // The first login is lost with its link, and the state callback connects again from within the
    // report of that loss. Once the answer is there, the script disconnects itself, and "not
    // answer" keeps it from connecting a third time. The callbacks may be set after Connect, as
    // changes of state are reported in later frames.
    lua.Run(R"lua(
        local pb, NetLogic = require("pb"), Quillmark.Net.NetLogic
        NetLogic.Connect("127.0.0.1", port)
        NetLogic.InitLuaCallbacks(
            function(before, now)
                if before == 2 and not answer then NetLogic.Connect("127.0.0.1", port) end
                if now == 2 then
                    assert(NetLogic.LuaSend(4, "nothing", nil, false))
                    NetLogic.LuaSend(5, "User.Login", pb.encode("TArgLogin", { Pid = "ada" }), true)
                end
            end,
            function(handle, method, time, code, text, number, isResponse, bytes, isResent)
                if method == "nothing" then return end
                assert(handle == 5 and code == 0 and isResponse == 1 and not isResent)
                answer = pb.decode("TArgLogin", bytes).Pid
                NetLogic.Disconnect()
            end)
        function done() return answer == "ada" and not NetLogic.GetNetState() end
    )lua",
            "test");
    EXPECT_TRUE(RunUntil([&] { return lua.Globals().Get<Delegate<bool()>>("done")(); }));
    const auto messages = server.Messages();
    // Two links with two calls each, "nothing" and "User.Login". Messages 0 and 2 are the first of
    // their links and carry a tag that fits their payload.
    ASSERT_EQ(messages.size(), 4u);
    for (const size_t first : {0, 2}) EXPECT_EQ(messages[first].Tag, GameServer::TagOf(messages[first].Payload));
    // The callbacks belong to the Lua environment, which is destroyed at the end of this body,
    // before the fixture's destructor ends NetLogic.
    NetLogic::CleanLuaCallbacks();
}

TEST_F(OlderClient, EndsAtAnyMoment)
{
    GameServer server(Serve);
    // Number of frames, length of sleep and way of ending follow the remainders by 5, 3 and 2, so
    // all 30 combinations come up at least three times in 100 rounds. Nothing is compared: the
    // test is passed by getting through, and sends may fail.
    for (int i = 0; i < 100; ++i)
    {
        NetLogic::Connect("127.0.0.1", server.Port());
        for (int frame = 0; frame < i % 5; ++frame)
        {
            std::this_thread::sleep_for(std::chrono::microseconds(100 * (i % 3)));
            Frame::Run(0.01);
            NetLogic::LuaSend(1, "burst", "", false);
        }
        if (i % 2) NetLogic::Disconnect();
        else NetLogic::Cleanup();
    }
}
