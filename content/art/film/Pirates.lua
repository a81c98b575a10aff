-- Green lanterns in the moonlight.
local Ships = require("Film.Ships")
local Vector3 = Engine.Vector3

local Pirates = { before = 3 }

function Pirates.open()
    Ships.open(21.5)
end

function Pirates.look(part)
    Ships.look(Vector3(-4 + 2 * part, 2.5, 12), Vector3(0, 13, 80), 34)
end

return Pirates
