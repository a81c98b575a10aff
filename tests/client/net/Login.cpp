#include "GameServer.h"
#include "client/core/MainLoop.h"
#include "client/core/Timer.h"
#include "client/lua/NativeModules.h"
#include "client/net/Link.h"
#include "client/net/NetConnection.h"
#include "client/net/NetworkMgr.h"
#include "engine/core/Files.h"
#include "engine/lua/LuaEnvironment.h"
#include "protocol/Codec.h"
#include "protocol/messages/session.pb.h"
#include "tests/support/Folder.h"

#include <algorithm>
#include <gtest/gtest.h>

using namespace Engine;
using namespace Quillmark::Framework;
using namespace Quillmark::Framework::Net;

namespace
{
/// Knows the method of the sample game's login, and hangs up in the middle of its first answer. It also tells of each
/// who comes in, which nobody has asked.
void Serve(GameServer::Client &aClient, const GameServer::Message &aMessage)
{
    if (aMessage.Flags & 4) return;
    pb::TRequest request;
    Protocol::Decode(aMessage.Payload, request);
    pb::TArgLogin login;
    Protocol::Decode(request.args(), login);
    pb::TRetLogin result;
    result.set_ret("welcome " + login.pid());
    result.set_openservertime(UINT64_MAX);
    pb::TResponse response;
    response.set_method(request.method());
    response.set_callbackhandler(request.callbackhandler());
    response.set_ret(Protocol::Encode(result));
    response.set_token("token of " + login.pid());
    std::string frame = GameServer::Frame(Protocol::Encode(response));
    if (aMessage.Link == 0 && login.pid() == "grace")
    {
        aClient.Write(frame.substr(0, frame.size() / 2));
        return aClient.HangUp();
    }
    response.set_method("User.CameIn");
    response.clear_callbackhandler();
    frame += GameServer::Frame(Protocol::Encode(response));
    aClient.Write(std::string("\0\0\0\0\2", 5) + frame);
}
}

TEST(Login, OfTheSampleGameOutlivesALoss)
{
    MainLoop::Instance();
    const Folder folder;
    for (const bool isSecure : {false, true})
    {
        NetworkMgr::Instance().Init();
        GameServer server(Serve, isSecure ? "game.test" : "");
        Files::Write(folder / "trusted.pem", server.Certificate());
        setenv("SSL_CERT_FILE", (folder / "trusted.pem").c_str(), 1);

        LuaEnvironment lua;
        LuaIntegration::AddNativeModules(lua);
        lua.Globals().Set("port", server.Port());
        NetConnection::ConfiguredTLSHostName = [isSecure] { return isSecure ? "game.test" : ""; };
        lua.Run("package.path = '" + Source("content/Lua/?.lua") + "'", "test");
        lua.Run(R"lua(
            local pb = require("pb")
            require("Framework.EventManager")
            answers = {}
            eventManager:AddListener("User.CameIn", answers, function(bytes) news = pb.decode("TRetLogin", bytes).Ret end)
            local server = require("Game.Server").new("127.0.0.1", port)
            for _, name in ipairs({ "ada", "grace", "joan" }) do
                server:call("User.Login", "TArgLogin", { Pid = name }, "TRetLogin", function(answer, code)
                    assert(code == 0 and answer.OpenServerTime == -1 and answer.ErrCode == 0)
                    answers[#answers + 1] = answer.Ret
                end)
            end
            function done() return #answers == 3 and news == 'welcome joan' end
        )lua",
                "test");
        EXPECT_TRUE(RunUntil([&] { return lua.Globals().Get<Delegate<bool()>>("done")(); }));
        lua.Run("assert(table.concat(answers, ', ') == 'welcome ada, welcome grace, welcome joan')", "test");
        lua.Run("assert(Quillmark.Framework.Net.NetworkMgr.Instance.LocalIP == '127.0.0.1')", "test");

        const auto isPong = [](const GameServer::Message &aMessage) { return aMessage.Flags == 4; };
        EXPECT_TRUE(RunUntil([&] { return std::ranges::any_of(server.Messages(), isPong); }));
        const auto isTagged = [](const GameServer::Message &aMessage)
        { return aMessage.Flags == 1 && aMessage.Tag == GameServer::TagOf(aMessage.Payload); };
        EXPECT_EQ(std::ranges::count_if(server.Messages(), isTagged), 2) << "once a link";
        NetworkMgr::Instance().Shutdown();
        Timer::Clear();
    }
    NetConnection::ConfiguredTLSHostName = {};
    unsetenv("SSL_CERT_FILE");
}
