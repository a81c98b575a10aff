-- The sea of the chart: 200 fields long and wide, with islands, the captain's port and the pirates' lairs, and the ways
-- round them. What there is stands in tables/Land.csv; where it lies, in tables/Isle.csv and tables/Port.csv.
--
-- Fields are diamonds, numbered from 1: x counts to the lower right, y to the upper right. Places between them have
-- fractions.
local PathFinder = require("PathFinder")
local Tables = require("Framework.Tables")

local Sea = {
    SIZE = 200,
    MIDDLE = 100.5,
    WIDTH = 600, HEIGHT = 300, -- of all fields together, in the world
    land = {},  -- its fields: { x, y }
    isles = {}, -- each with its picture, and x and y of its middle
    ports = {}, -- the same, with their names; the first is the captain's own, which has that of the server
}

local RIM = 5  -- fields along the edges that nobody sails on
local LAND = 1 -- of fields; 0 is water, and what else is above that is in the way too

local finder = PathFinder.new(Sea.SIZE, Sea.SIZE)

-- Where a field is in the world.
function Sea.placeOf(x, y)
    return (x + y) * 1.5, (y - x) * 0.75
end

function Sea.fieldAt(x, y)
    return x / 3 - y / 1.5, x / 3 + y / 1.5
end

-- The field whose middle is nearest to a place.
function Sea.nearest(x, y)
    local function inside(number) return math.max(1, math.min(Sea.SIZE, math.floor(number + 0.5))) end
    return inside(x), inside(y)
end

function Sea.isOpen(x, y)
    return finder:cost(Sea.nearest(x, y)) ~= nil
end

-- The points at which a ship turns on its way to a field, or to the nearest that it can reach: x and y of the first, and
-- so on.
function Sea.way(x, y, toX, toY)
    local fromX, fromY = Sea.nearest(x, y)
    local way = finder:straighten(finder:findNearest(fromX, fromY, Sea.nearest(toX, toY)))
    return { table.unpack(way, 3) } -- it is at the first
end

-- The port that is there, with its mountains and the raider before it.
function Sea.portAt(x, y)
    for _, port in ipairs(Sea.ports) do
        if (x - port.x) ^ 2 + (y - port.y) ^ 2 <= (port.reach + 1) ^ 2 then return port end
    end
end

function Sea.find(id)
    for _, port in ipairs(Sea.ports) do
        if port.id == id then return port end
    end
end

-- The field before a port, on the side that one sees.
function Sea.shoreOf(port)
    return Sea.nearest(port.x + port.reach + 2, port.y - port.reach - 1)
end

-- A row's x and y are those of its first field.
local function lay(row)
    local land = Tables.Land:find("name", row.land)[1] or error("Land.csv has no " .. row.land)
    local long, wide = #land.fields[1], #land.fields
    for j, fields in ipairs(land.fields) do
        for i, what in ipairs(fields) do
            local x, y = row.x + i - 1, row.y + j - 1
            if what > 0 then finder:block(x, y) end
            if what == LAND then table.insert(Sea.land, { x, y }) end
        end
    end
    return {
        id = row.id, name = row, reach = math.max(long, wide) / 2 + 0.5,
        picture = land.picture, won = land.won ~= "" and land.won or land.picture,
        x = row.x + (long - 1) / 2, y = row.y + (wide - 1) / 2,
    }
end

finder:block(1, 1, Sea.SIZE, RIM)
finder:block(1, 1, RIM, Sea.SIZE)
finder:block(1, Sea.SIZE - RIM + 1, Sea.SIZE, Sea.SIZE)
finder:block(Sea.SIZE - RIM + 1, 1, Sea.SIZE, Sea.SIZE)

for _, row in pairs(Tables.Isle) do table.insert(Sea.isles, lay(row)) end
for _, row in pairs(Tables.Port) do table.insert(Sea.ports, lay(row)) end

return Sea
