-- Home under the evening star. The last picture is the view that the first page has.
local Day = require("Game.Day")
local Harbour = require("Game.Harbour")

local Home = { before = 3.5 }

function Home.open()
    Day.go(18.75)
    Harbour.sail("eveningStar")
    Harbour.update(100)
    Harbour.moor("eveningStar")
end

function Home.look(part)
    part = math.min(1, part / 0.8)
    Harbour.look(-32 * (1 - part * part * (3 - 2 * part)))
end

return Home
