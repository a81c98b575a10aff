-- The captain answers.
local Ships = require("Film.Ships")
local Vector3 = Engine.Vector3

local Broadside = { before = 13.65 }

function Broadside.open()
    Ships.open(21.5)
end

function Broadside.look(part)
    Ships.look(Vector3(13 - 2 * part, 2.5, 17), Vector3(-1, 5, 0), 44)
end

return Broadside
