-- The picture that stands in front of the game while it loads. Resources/start.scene has it, but a game need not.
local Loading = {}

-- A game that opens that scene once more has two: the latest in sight counts. Amid loading, the other is in sight too.
local Background = Quillmark.Vesper.VesperAppBgTrans
local shown = Engine.Scene.FindAll(Background)
for i = 1, #shown - 1 do shown[i].Owner.Active = false end
local background = shown[#shown] or Background.Instance
local picture = background and background.Owner
local isRestarting = false

local function fade(alpha, onEnd)
    picture.Active = true
    picture:Get(Engine.CanvasGroup).BlocksPointers = alpha > 0 -- taps already mean what comes up
    local tween = Quillmark.UI.TweenAlpha.Begin(picture, 0.5, alpha)
    tween.ignoreTimeScale = true -- a halted game can be left too
    tween:SetOnFinished(onEnd)
end

-- Lets it fade away, unless the game is about to begin anew.
function Loading.leave()
    if picture and picture.Active and not isRestarting then fade(0, function() picture.Active = false end) end
end

-- Begins the game anew behind it.
function Loading.restart()
    local function restart() Quillmark.Vesper.AppHost.Instance:RestartGame() end
    isRestarting = true
    if picture then fade(1, restart) else restart() end
end

return Loading
