-- The captain answers: a broadside lights up the sails, and the pirates burn.
local Ships = require("Film.Ships")
local Vector3 = Engine.Vector3

local Broadside = { before = 17.6 }

function Broadside.open()
    Ships.open(21.5)
end

function Broadside.look(part)
    Ships.look(Vector3(14 - part, 3, -9 + part), Vector3(-4, 5.5, 14), 44)
end

return Broadside
