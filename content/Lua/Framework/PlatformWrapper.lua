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
function PlatformWrapper:onBackCall(type, json)
    local onAnswer = self.waiting[type]
    self.waiting[type] = nil
    if not onAnswer then return end
    local answer = Json.decode(json)
    onAnswer(tostring(answer.errornu) == "0" and answer or nil)
end

-- The client calls it too. Game/Voice.lua listens.
function PlatformWrapper:OnVoiceCallBack(type, json)
    local listener = self.onVoice[type]
    if listener then listener(Json.decode(json)) end
end
