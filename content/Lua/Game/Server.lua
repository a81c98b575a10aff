-- The game's server: calls its methods, and brings their answers.
--
--   local server = require("Game.Server").new("game.example.org", 8000)
--   server:call("User.Login", "TArgLogin", { Pid = "ada" }, "TRetLogin", function(answer) print(answer.Ret) end)
local pb = require("pb")

local Server = {}
Server.__index = Server

function Server.new(host, port)
    local self = setmetatable({ calls = {}, count = 0, token = "" }, Server)
    self.connection = Quillmark.Framework.Net.NetConnection.Create(
        function(bytes) self:hear(bytes) end,
        false,
        function(isPing)
            if isPing then self.connection:Pong() end
        end)
    -- Calls that were under way went down with the old connection.
    self.connection.OnReconnected = function()
        for number = 1, self.count do
            if self.calls[number] then self:send(number) end
        end
    end
    self.connection:ConnectTo(host, port)
    return self
end

-- The messages are those of the folder protocol/. An answer with an error comes with its code and text.
function Server:call(method, request, content, answer, onAnswer)
    self.count = self.count + 1
    self.calls[self.count] = { method = method, bytes = pb.encode(request, content), answer = answer, onAnswer = onAnswer }
    self:send(self.count)
end

function Server:close()
    self.connection:Disconnect()
end

function Server:send(number)
    local call = self.calls[number]
    local bytes = pb.encode("TRequest", {
        Method = call.method, Args = call.bytes, CallbackHandler = number, Token = self.token,
    })
    self.connection:Send(bytes)
end

function Server:hear(bytes)
    local response = pb.decode("TResponse", bytes)
    if response.Token ~= "" then self.token = response.Token end
    local call = self.calls[response.CallbackHandler]
    if not call then return eventManager:SendEvent(response.Method, response.Ret or "") end -- nobody has asked
    self.calls[response.CallbackHandler] = nil
    call.onAnswer(pb.decode(call.answer, response.Ret or ""), response.Err, response.ErrMsg)
end

return Server
