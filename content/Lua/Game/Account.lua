-- Who plays, and on which server. The platform knows the servers; where one has an address, the game logs in there.
local Json = require("Framework.Json")
local Language = require("Game.Language")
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
    isEntering = false, -- a login is under way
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

-- What players read. A game may lack the text, and has a problem all the same.
local function problemOf(name, server)
    return Language.text(name, server and Language.pick(server.name)) or ""
end

-- One login at a time. The event "login" tells its end: with a text that says what is wrong, or with none if the captain is
-- known there.
function Account.enter(server, captain)
    Account.isEntering = true
    local function finish(problem)
        Account.isEntering = false
        if not problem then
            Account.captain, Account.server = captain, server
            Progress.begin(Account.id)
        end
        eventManager:SendEvent("login", problem)
    end
    local function choose() SDKManager.SelectService(Json.encode({ serverID = server.serverID })) end
    PlatformWrapper:Ask(PlatformWrapper.HASH, choose, function(hash)
        if not hash then return finish(problemOf("noPlatform")) end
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
        onDone(problemOf("noServer", server))
    end, PATIENCE)
    connection:call("User.Login", "TArgLogin", { Pid = pid }, "TRetLogin", function(answer, error, problem)
        app.Stop(deadline)
        if error == 0 then
            Account.connection = connection
            return onDone()
        end
        connection:close()
        onDone(problem and problem ~= "" and problem or problemOf("refused", server))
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
