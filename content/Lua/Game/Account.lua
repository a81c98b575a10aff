-- Who plays, and on which server. The platform knows the servers; where one has an address, the game logs in there.
local Json = require("Framework.Json")
local SDKManager = SDK.QuillMarkSDKManager

local Account = { captain = "", server = nil }

-- Calls onServers with a list of { serverID, name, about, state }.
function Account.findServers(onServers)
    PlatformWrapper:Ask(PlatformWrapper.LOGIN, SDKManager.Login, function()
        PlatformWrapper:Ask(PlatformWrapper.SERVERS, SDKManager.GetServiceList,
            function(answer) onServers(answer.servers) end)
    end)
end

-- Calls onReady once the captain is known there.
function Account.enter(server, captain, onReady)
    Account.captain, Account.server = captain, server
    local choose = function() SDKManager.SelectService(Json.encode({ serverID = server.serverID })) end
    PlatformWrapper:Ask(PlatformWrapper.HASH, choose, function(hash)
        if not server.host then return onReady() end -- it is played without a server
        Account.connection = require("Game.Server").new(server.host, server.port)
        Account.connection:call("User.Login", "TArgLogin", { Pid = hash.pid }, "TRetLogin", function(answer, error, text)
            if error == 0 then return onReady() end
            HostcodeToLuaFunction.UI_ShowPopup(text, 1, nil, { "OK" })
        end)
    end)
end

return Account
