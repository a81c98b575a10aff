-- A fresh morning: the fleet goes to sea.
local Ships = require("Film.Ships")
local Vector3 = Engine.Vector3

local Departure = { before = 2 }

local PACE = 4 -- units a second

local fleet

function Departure.open()
    local battle = Ships.open(9)
    battle:Find("Pirates").Owner.Active = false
    fleet = battle:Find("Captain")
    fleet.LocalPosition = Vector3(-14, 0, 0)
end

function Departure.update(seconds)
    fleet.LocalPosition = fleet.LocalPosition + Vector3(PACE * seconds, 0, 0)
end

function Departure.look(part)
    local x = fleet.LocalPosition.x
    Ships.look(Vector3(-4 + 10 * part, 1.6 + 2.5 * part, -17), Vector3(x + 1, 5.2, 0), 50)
end

return Departure
