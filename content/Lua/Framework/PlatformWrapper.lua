-- Hears what the platform tells, by the numbers of its answers.
--
--   PlatformWrapper:Ask(PlatformWrapper.LOGIN, SDK.QuillMarkSDKManager.Login, function(answer) ... end)
local Json = require("Framework.Json")

PlatformWrapper = {
    LOGIN = 2, HASH = 4, SERVERS = 6, PAY = 8, waiting = {},
    onVoice = {}, -- who hears what becomes of spoken messages, by number
}

-- Sends a request. The next answer of that number goes to the listener: nil if the platform had trouble with it.
function PlatformWrapper:Ask(type, request, onAnswer)
    self.waiting[type] = onAnswer
    request()
end

-- The client calls it.
function PlatformWrapper:onBackCall(number, json)
    local onAnswer = self.waiting[number]
    self.waiting[number] = nil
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
