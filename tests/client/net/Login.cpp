/*
 * Runs the game's Lua server object against a GameServer and checks what becomes of logins and
 * calls when links break, fall silent, are slow or refuse them. Scripts sets up the environment,
 * where ask sends a request and heard joins the answers in the order of their callbacks. On the
 * other side a handler decodes the request and Answer makes the response. Handlers run beside the
 * test's thread, while the scripts move on as RunUntil and Wait run frames.
 */
#include "GameServer.h"
#include "client/core/MainLoop.h"
#include "client/core/Timer.h"
#include "client/lua/NativeModules.h"
#include "client/net/Link.h"
#include "client/net/NetConnection.h"
#include "client/net/NetworkMgr.h"
#include "engine/core/Files.h"
#include "engine/core/Time.h"
#include "engine/lua/LuaEnvironment.h"
#include "engine/scene/Frame.h"
#include "protocol/Codec.h"
#include "protocol/messages/session.pb.h"
#include "tests/support/Console.h"
#include "tests/support/Folder.h"

#include <algorithm>
#include <gtest/gtest.h>

using namespace Engine;
using namespace Quillmark::Framework;
using namespace Quillmark::Framework::Net;

namespace
{
/// The scripts of a game, while it runs. Its clock stands still.
struct Scripts : LuaEnvironment
{
    explicit Scripts(const GameServer &aServer)
    {
        MainLoop::Instance();
        NetworkMgr::Instance().Init();
        LuaIntegration::AddNativeModules(*this);
        Globals().Set("port", aServer.Port());
        Run("package.path = '" + Source("content/Lua/?.lua") + "'", "test");
        // ask takes the method itself, server.call or server.login, and passes server as its first
        // argument. OpenServerTime is sent as UINT64_MAX and must arrive as -1, the same 64 bits
        // with a sign. A failed assert keeps the answer off the list, so Hear fails as well.
        Run(R"lua(
            pb = require("pb")
            require("Framework.EventManager")
            clock, answers = 0, {}
            TimeUtil = { GetCurrentRunningTime = function() return clock end }
            server = require("Game.Server").new("127.0.0.1", port)
            function ask(how, name)
                how(server, "User.Login", "TArgLogin", { Pid = name }, "TRetLogin", function(answer, code)
                    assert(code == 0 and answer.OpenServerTime == -1 and answer.ErrCode == 0)
                    answers[#answers + 1] = answer.Ret
                end)
            end
            function heard() return table.concat(answers, ", ") end
        )lua",
            "test");
    }
    // Runs before the base class takes the Lua state down, so connections and timers that may hold
    // Lua functions end first.
    ~Scripts()
    {
        NetworkMgr::Instance().Shutdown();
        Timer::Clear();
    }

    // Asks Lua for the joined answers while frames run, until they match exactly. Answers are only
    // added, so a wrong one can't be mended and the wait runs out; one that comes after the match
    // goes unnoticed here.
    testing::AssertionResult Hear(const std::string &aAnswers)
    {
        std::string heard;
        if (RunUntil([&] { return (heard = Globals().Get<Delegate<std::string()>>("heard")()) == aAnswers; }))
            return testing::AssertionSuccess();
        return testing::AssertionFailure() << "heard " << heard;
    }
    /// So many pings go by.
    void Wait(int aPings)
    {
        for (int i = 0; i < aPings; ++i)
        {
            Run("clock = clock + 10", "test");
            Frame::Run(0.002);
        }
    }
};

pb::TRequest RequestOf(const GameServer::Message &aMessage)
{
    pb::TRequest request;
    Protocol::Decode(aMessage.Payload, request);
    return request;
}

std::string NameIn(const pb::TRequest &aRequest)
{
    pb::TArgLogin login;
    Protocol::Decode(aRequest.args(), login);
    return login.pid();
}

/// With another method, it is one that nobody has asked for.
std::string Answer(const pb::TRequest &aRequest, const std::string &aEvent = {}, int aError = 0)
{
    pb::TRetLogin result;
    result.set_ret("welcome " + NameIn(aRequest));
    result.set_openservertime(UINT64_MAX);
    pb::TResponse response;
    response.set_err(aError);
    response.set_method(aEvent.empty() ? aRequest.method() : aEvent);
    // The number lets the client find the callback that waits; an event goes without it and is
    // known by its method.
    if (aEvent.empty()) response.set_callbackhandler(aRequest.callbackhandler());
    response.set_ret(Protocol::Encode(result));
    response.set_token("token of " + NameIn(aRequest));
    return GameServer::Frame(Protocol::Encode(response));
}

bool IsPing(const GameServer::Message &aMessage) { return aMessage.Flags == 2; }
}

// Without a login, calls still survive a hang-up: grace's answer is cut in half on link 0, so she
// is asked for again on link 1, but ada, who was answered, is not.
TEST(Login, IsNotNeededToOutliveALoss)
{
    const Folder folder;
    for (const bool isSecure : {false, true})
    {
        // Hangs up in the middle of an answer, and tells of each who comes in. It takes no notice of pings.
        GameServer server(
            [](GameServer::Client &aClient, const GameServer::Message &aMessage)
            {
                if (aMessage.Flags & 6) return;
                const pb::TRequest request = RequestOf(aMessage);
                const std::string answer = Answer(request);
                if (aMessage.Link == 0 && NameIn(request) == "grace")
                {
                    aClient.Write(answer.substr(0, answer.size() / 2));
                    return aClient.HangUp();
                }
                // The zeros would end a plain literal, hence the size of 5. The event goes ahead
                // of the answer, so news is set by the time the answer is heard; the ping must
                // bring the pong that is looked for below.
                aClient.Write(std::string("\0\0\0\0\2", 5) + Answer(request, "User.CameIn") + answer);
            },
            isSecure ? "game.test" : "");
        Files::Write(folder / "trusted.pem", server.Certificate());
        // OpenSSL reads this variable for its trusted certificates, so it must be set before the
        // scripts connect. It belongs to the whole process, like ConfiguredTLSHostName, and both
        // are put back at the end.
        setenv("SSL_CERT_FILE", (folder / "trusted.pem").c_str(), 1);
        NetConnection::ConfiguredTLSHostName = [isSecure] { return isSecure ? "game.test" : ""; };

        Scripts scripts(server);
        scripts.Run(R"lua(
            eventManager:AddListener("User.CameIn", answers, function(bytes) news = pb.decode("TRetLogin", bytes).Ret end)
            for _, name in ipairs({ "ada", "grace", "joan" }) do ask(server.call, name) end
        )lua",
                    "test");
        EXPECT_TRUE(scripts.Hear("welcome ada, welcome grace, welcome joan"));
        scripts.Run("assert(Quillmark.Framework.Net.NetworkMgr.Instance.LocalIP == '127.0.0.1')", "test");
        // Thirty seconds of unanswered pings pass with no call open; without a login this must not
        // cost the link.
        scripts.Wait(3);
        scripts.Run("ask(server.call, 'mary')", "test");
        EXPECT_TRUE(scripts.Hear("welcome ada, welcome grace, welcome joan, welcome mary"));
        EXPECT_EQ(scripts.Globals().Get<std::string>("news"), "welcome mary");

        const auto isPong = [](const GameServer::Message &aMessage) { return aMessage.Flags == 4; };
        EXPECT_TRUE(RunUntil([&] { return std::ranges::any_of(server.Messages(), isPong); }));
        const auto isTagged = [](const GameServer::Message &aMessage)
        { return aMessage.Flags == 1 && aMessage.Tag == GameServer::TagOf(aMessage.Payload); };
        // A link's first message is tagged, so a third link, begun because of the pings, would
        // make it 3.
        EXPECT_EQ(std::ranges::count_if(server.Messages(), isTagged), 2) << "once a link";
    }
    NetConnection::ConfiguredTLSHostName = {};
    unsetenv("SSL_CERT_FILE");
}

// A login is repeated on a new connection under a new number, ahead of the calls still open. ada
// has number 1 and the others 2 to 4, so when joan goes unanswered, link 1 gets ada5, joan3 and
// mary4. grace has her answer and isn't asked for again; ada's callback runs twice, hence her
// second welcome.
TEST(Login, BeginsEachConnection)
{
    struct Case
    {
        std::string Unanswered;
        bool IsSilent; // the server is gone without a word
        std::string Before, After, Again;
    };
    const Case cases[] = {
        {"ada", false, "", "welcome ada, welcome grace, welcome joan, welcome mary", "ada5 grace2 joan3 mary4 "},
        {"joan", false, "welcome ada, welcome grace", ", welcome ada, welcome joan, welcome mary", "ada5 joan3 mary4 "},
        {"joan", true, "welcome ada, welcome grace", ", welcome ada, welcome joan, welcome mary", "ada5 joan3 mary4 "},
    };
    for (const Case &one : cases)
    {
        SCOPED_TRACE(one.Unanswered + (one.IsSilent ? " waits for a silent server" : " is cut off"));
        std::atomic<bool> isGone = false;
        GameServer server(
            [&](GameServer::Client &aClient, const GameServer::Message &aMessage)
            {
                if (isGone && aMessage.Link == 0) return;
                if (IsPing(aMessage)) return aClient.Write(std::string("\0\0\0\0\4", 5));
                const pb::TRequest request = RequestOf(aMessage);
                const std::string answer = Answer(request);
                // Falls back to false with the first request on link 1, so the answers there are
                // whole.
                isGone = NameIn(request) == one.Unanswered && aMessage.Link == 0;
                aClient.Write(answer.substr(0, isGone ? answer.size() / 2 : answer.size()));
                if (isGone && !one.IsSilent) aClient.HangUp();
            });
        Scripts scripts(server);
        scripts.Run("ask(server.login, 'ada')", "test");
        scripts.Run("for _, name in ipairs({ 'grace', 'joan', 'mary' }) do ask(server.call, name) end", "test");
        EXPECT_TRUE(scripts.Hear(one.Before));
        // A silent server keeps the connection open, so it takes 20 seconds of the scripts' clock
        // to give it up.
        if (one.IsSilent) scripts.Wait(2);
        EXPECT_TRUE(scripts.Hear(one.Before + one.After));

        std::string again;
        for (const GameServer::Message &message : server.Messages())
            if (const pb::TRequest request = RequestOf(message); message.Link == 1 && !IsPing(message))
                again += NameIn(request) + std::to_string(request.callbackhandler()) + " ";
        EXPECT_EQ(again, one.Again) << "calls keep their numbers";

        // A weak table doesn't keep the object alive, so its entry is gone after the collection
        // unless something else still refers to it.
        scripts.Run("server:close() kept = setmetatable({ server }, { __mode = 'v' }) server = nil", "test");
        scripts.CollectGarbage();
        scripts.Run("assert(not kept[1], 'something still calls it')", "test");
    }
}

// An answer that takes 25 seconds must get through, though silence is otherwise noticed within 21.
// Until grace's answer is due, pings get no reply, as if stuck behind it; the first ping after
// that gets the answer instead of a pong. The handler's begin and late serve all links: should the
// client begin anew, ada's login clears late, and grace's call starts the 25 seconds afresh.
TEST(Login, WaitsForLongAnswersOnASlowLine)
{
    constexpr double LONG = 25; // seconds; what comes behind the answer waits, too
    std::atomic<double> clock = 0;
    std::atomic<bool> isGone = false;
    std::mutex mutex; // a link may still be heard as the next one begins
    GameServer server(
        [&, begin = 0.0, late = std::string()](GameServer::Client &aClient, const GameServer::Message &aMessage) mutable
        {
            const std::lock_guard lock(mutex);
            if (isGone) return;
            if (IsPing(aMessage))
            {
                if (late.empty()) return aClient.Write(std::string("\0\0\0\0\4", 5));
                if (clock >= begin + LONG) aClient.Write(late);
                return;
            }
            if (NameIn(RequestOf(aMessage)) == "joan") return; // some calls are never answered
            const std::string answer = Answer(RequestOf(aMessage));
            const bool isLong = NameIn(RequestOf(aMessage)) == "grace";
            begin = clock;
            late = isLong ? answer : "";
            if (!isLong) aClient.Write(answer);
        });
    Scripts scripts(server);
    scripts.Run("ask(server.login, 'ada')", "test");
    EXPECT_TRUE(scripts.Hear("welcome ada"));
    scripts.Run("ask(server.call, 'joan') ask(server.call, 'grace')", "test");
    // Half a second goes by in each call, for the server and the scripts alike. The result tells
    // whether grace was the last to be heard.
    const auto passTime = [&]
    {
        clock = clock + 0.5;
        scripts.Globals().Set("clock", clock.load());
        return scripts.Globals().Get<Delegate<std::string()>>("heard")().ends_with("grace");
    };
    EXPECT_TRUE(RunUntil(passTime));

    // Once it has come, the next silence is noticed as soon as ever, as by one tunnel after another.
    isGone = true;
    const double begin = clock;
    bool isNoticed = false;
    const auto usual = Console::OnLine;
    Console::OnLine += [&](const std::string &aText, const std::string &, ELine)
    { isNoticed |= aText.find("the server is silent") != aText.npos; };
    // passTime stays true here, since nothing is answered any more; it is called to move the
    // clock.
    EXPECT_TRUE(RunUntil([&] { return passTime() && isNoticed; }));
    Console::OnLine = usual;
    EXPECT_LE(clock, begin + 21);
}

// Until a captain is made, requests get error 7, which ask's assert would not accept. The first
// refusal sends a second login and User.Create; the second returns early because of isMaking. Once
// User.Create is answered, ask logs in. grace's call must stay back all that time, or it would be
// refused.
TEST(Login, LetsWhoIsRefusedMakeACaptain)
{
    for (const bool breaks : {false, true})
    {
        SCOPED_TRACE(breaks ? "the line breaks meanwhile" : "on a good line");
        GameServer server(
            [breaks, hasCaptain = false](GameServer::Client &aClient, const GameServer::Message &aMessage) mutable
            {
                if (IsPing(aMessage)) return;
                const pb::TRequest request = RequestOf(aMessage);
                const bool isMaking = request.method() == "User.Create";
                // Comes before hasCaptain is set, so the next link still refuses logins and
                // User.Create has to be sent again there.
                if (isMaking && breaks && aMessage.Link == 0) return aClient.HangUp();
                hasCaptain |= isMaking;
                aClient.Write(Answer(request, {}, hasCaptain ? 0 : 7));
            });
        Scripts scripts(server);
        scripts.Run(R"lua(
            local function login()
                server:login("User.Login", "TArgLogin", { Pid = "ada" }, "TRetLogin", function(_, code)
                    assert(code == 7)
                    if isMaking then return end
                    isMaking = true
                    login() -- once more, while she makes one
                    server:call("User.Create", "TArgLogin", { Pid = "ada" }, "TRetLogin", function()
                        ask(server.login, "ada")
                    end)
                end)
            end
            login()
            ask(server.call, "grace")
        )lua",
                    "test");
        EXPECT_TRUE(scripts.Hear("welcome ada, welcome grace")) << "what was called before waits until she is in";
    }
}

// Answers are held back until ada's request, the last one, and then go out in one write: 100 whose
// callbacks raise an error, then hers. She must be heard less than 50 frames after the first
// error, so frames have to get past more than one of them.
TEST(Login, IsHeardAmidABurstOfSlips)
{
    constexpr int COUNT = 100;
    GameServer server(
        [burst = std::string()](GameServer::Client &aClient, const GameServer::Message &aMessage) mutable
        {
            if (IsPing(aMessage)) return;
            burst += Answer(RequestOf(aMessage));
            if (NameIn(RequestOf(aMessage)) == "ada") aClient.Write(burst);
        });
    Scripts scripts(server);
    scripts.Globals().Set("count", COUNT);
    const ExpectedLine slip("no such fish");
    scripts.Run(R"lua(
        for _ = 1, count do
            server:call("Fish", "TArgLogin", {}, "TRetLogin", function()
                began = began or Engine.Time.Frame()
                error("no such fish")
            end)
        end
        ask(server.login, "ada")
    )lua",
                "test");
    EXPECT_TRUE(scripts.Hear("welcome ada"));
    EXPECT_LT(Time::Frame() - scripts.Globals().Get<int64_t>("began"), COUNT / 2);
}
