-- The captain answers: a broadside lights up her sails.
local Ships = require("Film.Ships")
local Vector3 = Engine.Vector3

local Broadside = { before = 17.2 }

local BALLS = 0.4 -- of their size in the game, where they are seen from afar

function Broadside.open()
    local battle = Ships.open(21.5)
    battle:Find("Captain/flagship/Ship/Volley/Balls/Shot").LocalScale = Vector3(1, 1, 1) * BALLS
    Engine.SceneObject.Find("Wrecks").Active = false
end

function Broadside.look(part)
    Ships.look(Vector3(15 - part, 2.5, 12 + part), Vector3(-4, 5.5, 4), 44)
end

return Broadside
