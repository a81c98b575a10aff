-- The ships of Battle/Battle.objtpl before a camera of the film.
local Battle = require("Game.Battle")
local Day = require("Game.Day")

local Ships = {}

function Ships.open(hour)
    Day.go(hour)
    Battle.open(function() end)
    Ships.battle = Engine.SceneObject.Find("Battle").Transform
    return Ships.battle
end

-- From one place towards another, as they are in the battle, with so many degrees from bottom to top.
function Ships.look(eye, target, view)
    local camera = Ships.battle:Find("View/Camera")
    camera.Position = Ships.battle.Position + eye
    camera:LookAt(Ships.battle.Position + target)
    camera.Owner:Get(Engine.Camera).FieldOfView = view
end

return Ships
