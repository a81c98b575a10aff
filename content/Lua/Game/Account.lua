-- Who plays, and on which server. The platform knows the servers; where one has an address, the game logs in there.
local Json = require("Framework.Json")
local Language = require("Game.Language")
local Loading = require("Framework.Loading")
local Progress = require("Framework.Progress")
local Server = require("Game.Server")
local Tables = require("Framework.Tables")
local SDKManager = SDK.QuillMarkSDKManager

local portraits = Tables.Portrait:list()

local Account = {
    captain = "", server = nil, connection = nil,
    id = "",    -- which the platform gives
    known = {}, -- what the captain has been through, such as the "guide"
    portrait = portraits[1], -- one of these
    portraits = portraits,
}

local PATIENCE = 8 -- seconds until a server that doesn't answer counts as down

-- Calls onServers with a list of { serverID, name, region, captains, state }, or with nil if the platform doesn't answer.
function Account.findServers(onServers)
    PlatformWrapper:Ask(PlatformWrapper.LOGIN, SDKManager.Login, function(login)
        if not login then return onServers(nil) end
        PlatformWrapper:Ask(PlatformWrapper.SERVERS, SDKManager.GetServiceList,
            function(answer) onServers(answer and answer.servers) end)
    end)
end

-- Calls onDone once the captain is known there, or else with what is wrong: an empty text if the game has no words for it.
function Account.enter(server, captain, onDone)
    local function finish(problem)
        if not problem then
            Account.captain, Account.server = captain, server
            Progress.begin(Account.id)
        end
        onDone(problem)
    end
    local function choose() SDKManager.SelectService(Json.encode({ serverID = server.serverID })) end
    PlatformWrapper:Ask(PlatformWrapper.HASH, choose, function(hash)
        if not hash then return finish(Language.text("noPlatform") or "") end
        Account.id = hash.pid
        if not server.host then return finish() end -- it is played without a server
        Account.login(server, hash.pid, finish)
    end)
end

function Account.login(server, pid, onDone)
    local connection = Server.new(server.host, server.port)
    local app = Quillmark.Vesper.AppHost.Instance
    local deadline = app:CallLater(function()
        connection:close()
        onDone(Language.text("noServer", Language.pick(server.name)) or "")
    end, PATIENCE)
    connection:login("User.Login", "TArgLogin", { Pid = pid }, "TRetLogin", function(answer, error, problem)
        if connection == Account.connection then -- it has come back
            if error ~= 0 then Loading.restart() end
            return
        end
        app.Stop(deadline)
        if error == 0 then
            Account.connection = connection
            return onDone()
        end
        connection:close()
        onDone(problem and problem ~= "" and problem or Language.text("refused", Language.pick(server.name)) or "")
    end)
end

function Account.knows(what)
    return Account.known[what] == true
end

function Account.learn(what)
    Account.known[what] = true
    Progress.save()
end

Progress.keep("account", Account, { known = { true } })

return Account
