-- Dawn at the quay: the captain greets the crew.
local Day = require("Game.Day")
local Harbour = require("Game.Harbour")
local Quay = require("Game.Quay")

local Farewell = { before = 1 }

local orbit, clips

function Farewell.open()
    Day.go(6.5)
    Quay.open()
    local quay = Engine.SceneObject.Find("Quay").Transform
    orbit = quay:Find("View").Owner:Get(Engine.OrbitCamera)
    clips = quay:Find("Captain").Owner:GetBelow(Engine.Animation)
    clips:CallLater(function() clips:CrossFade("Wave", 0.2) end, Farewell.before + 0.8)
end

function Farewell.update(seconds)
    Quay.update(seconds)
end

function Farewell.look(part)
    local angle = 12 * (1 - part)
    orbit.X = angle
    orbit.Offset = Engine.Vector3(0, 0.7 + 0.5 * part, -7.2 + 1.3 * part)
    Harbour.look(angle)
end

return Farewell
