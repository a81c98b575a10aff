-- The game's server: calls its methods, and brings their answers.
--
--   local server = require("Game.Server").new("game.example.org", 8000)
--   server:login("User.Login", "TArgLogin", { Pid = "ada" }, "TRetLogin", function(answer, error, problem) ... end)
--   server:call("Shop.Buy", "TArgBuy", { Thing = 5 }, "TRetBuy", function(answer, error, problem) ... end)
--
-- Each connection begins with the login. Once the server accepts it, it gets all calls that it hasn't answered yet. If it
-- refuses, it gets those alone that were made after a refusal, such as one that makes a captain. In a game without a login,
-- calls needn't wait.
local pb = require("pb")
local now = TimeUtil.GetCurrentRunningTime -- in seconds, also while the game stands still or the phone sleeps

local Server = {}
Server.__index = Server

-- Seconds from one ping to the next. A server that says nothing in between is gone; or a long answer is on its way on a slow
-- line, and gets more time with the next connection.
local PING, LONGEST = 10, 80

function Server.new(host, port)
    local self = setmetatable({ calls = {}, count = 0, token = "", patience = PING, pinged = -LONGEST }, Server)
    self.connection = Quillmark.Framework.Net.NetConnection.Create(
        function(bytes) -- an error would hold up what comes next for a frame
            xpcall(self.hear, Engine.Console.Error, self, bytes)
        end,
        false,
        function(isPing)
            self.isSilent = false
            if isPing then self.connection:Pong() else self.knowsPings = true end
        end)
    self.connection.OnReconnected = function()
        self.isSilent, self.pinged = false, -LONGEST
        if self.hello then self:greet() else self:sendAll() end
    end
    self.connection:ConnectTo(host, port)
    self.onFrame = function() self:ping() end
    Engine.Frame.On(Engine.EPhase.INPUT, self.onFrame)
    return self
end

-- Takes the same as `call`, and is answered anew with each connection.
function Server:login(...)
    self.hello = { ... }
    self:greet()
end

-- The messages are those of the folder protocol/. An answer with an error comes with its code and text.
function Server:call(...)
    local number = self:keep(...)
    self.calls[number].needsNoLogin = self.isRefused
    if not self.greeting then self:send(number) end
end

function Server:close()
    Engine.Frame.Off(Engine.EPhase.INPUT, self.onFrame)
    self.connection:Disconnect()
end

function Server:greet()
    if self.greeting then self.calls[self.greeting] = nil end
    self.greeting = self:keep(table.unpack(self.hello)) -- until the server answers it
    self:send(self.greeting)
end

function Server:keep(method, request, content, answer, onAnswer)
    self.count = self.count + 1
    self.calls[self.count] = { method = method, bytes = pb.encode(request, content), answer = answer, onAnswer = onAnswer }
    return self.count
end

function Server:sendAll()
    for number = 1, self.count do
        local call = self.calls[number]
        if call and (call.needsNoLogin or not self.isRefused) then self:send(number) end
    end
end

function Server:send(number)
    local call = self.calls[number]
    local bytes = pb.encode("TRequest", {
        Method = call.method, Args = call.bytes, CallbackHandler = number, Token = self.token,
    })
    self.connection:Send(bytes)
end

function Server:hear(bytes)
    self.isSilent = false
    local response = pb.decode("TResponse", bytes)
    if response.Token ~= "" then self.token = response.Token end
    local number = response.CallbackHandler
    local call = self.calls[number]
    if not call then return eventManager:SendEvent(response.Method, response.Ret or "") end -- nobody has asked
    self.calls[number] = nil
    -- Long answers come through. That of the login tells it only if no other is awaited.
    if number ~= self.greeting or not next(self.calls) then self.patience = PING end
    if number == self.greeting then
        self.greeting = nil
        self.isRefused = response.Err ~= 0
        self:sendAll()
    end
    call.onAnswer(pb.decode(call.answer, response.Ret or ""), response.Err, response.ErrMsg)
end

function Server:ping()
    if now() < self.pinged + self.patience then return end
    if self.isSilent then
        self.patience = math.min(2 * self.patience, LONGEST)
        self.connection:Reconnect("the server is silent")
    else
        self.connection:Ping()
    end
    self.pinged = now()
    self.isSilent = self.knowsPings -- until it says something; older servers answer no ping
end

return Server
