-- Hears what the platform tells, by the numbers of its answers.
--
--   PlatformWrapper:Ask(PlatformWrapper.LOGIN, SDK.QuillMarkSDKManager.Login, function(answer) ... end)
local Json = require("Framework.Json")

PlatformWrapper = {
    LOGIN = 2, HASH = 4, SERVERS = 6, PAY = 8, waiting = {},
    onVoice = {}, -- who hears what becomes of spoken messages, by number
}

-- Sends a request. The next answer of that number goes to the listener: nil if the platform had trouble with it. Whoever
-- asks last is heard, as a player may have closed the platform's window without an answer. Payments alone are answered in
-- turn: of two at once, both are paid.
function PlatformWrapper:Ask(type, request, onAnswer)
    request() -- if it fails, there is nothing to wait for
    if type ~= self.PAY or not self.waiting[type] then self.waiting[type] = {} end
    table.insert(self.waiting[type], onAnswer or false) -- it has its turn, though nobody listens
end

-- The client calls it.
function PlatformWrapper:onBackCall(number, json)
    local onAnswer = table.remove(self.waiting[number] or {}, 1)
    if not onAnswer then return end
    local _, answer = pcall(Json.decode, json)
    if type(answer) ~= "table" then
        Engine.Console.Warn("the platform's answer " .. number .. " can't be read: " .. json:sub(1, 200))
        answer = {}
    end
    onAnswer(tostring(answer.errornu) == "0" and answer or nil)
end

-- The client calls it too. Game/Voice.lua listens.
function PlatformWrapper:OnVoiceCallBack(type, json)
    local listener = self.onVoice[type]
    if listener then listener(Json.decode(json)) end
end
