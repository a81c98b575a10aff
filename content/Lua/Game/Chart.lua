-- The captain's fleet on the sea chart: where it sails, what it has seen, and which lairs it has won.
-- Game/ChartView.lua shows it. It tells by `eventManager` of a new "course", of a port that is "found", of the fleet's
-- "arrival" at a lair, and of a lair that is "won".
local Account = require("Game.Account")
local Pirates = require("Game.Pirates")
local Progress = require("Framework.Progress")
local Sea = require("Game.Sea")

local Chart = {
    SIGHT = 8,    -- units that the fleet sees up and down; to the sides, twice as far
    x = 0, y = 0, -- the fleet's field, with fractions
    way = {},     -- the points that are ahead: x and y of the first, and so on
    goal = 0,     -- the id of the lair for which it is bound, or where it has arrived; 0 for none
    seen = {},    -- the numbers of all squares in which it has been
    won = {},     -- the ids of lairs
}

local PACE = 2.2              -- fields a second
local SQUARE = 5              -- fields that one is long and wide
local ROW = Sea.SIZE // SQUARE -- squares that lie side by side

local isSeen = {} -- by a square's number
local current     -- the square where the fleet is

function Chart.lair()
    return Sea.find(Chart.goal)
end

-- The field in the middle of a square.
function Chart.middleOf(square)
    return (square % ROW + 0.5) * SQUARE + 0.5, (square // ROW + 0.5) * SQUARE + 0.5
end

local function see(square)
    isSeen[square] = true
    table.insert(Chart.seen, square)
    local x, y = Sea.placeOf(Chart.middleOf(square))
    for _, port in ipairs(Sea.ports) do
        local portX, portY = Sea.placeOf(port.x, port.y)
        if not port.isFound and ((portX - x) / 2) ^ 2 + (portY - y) ^ 2 < Chart.SIGHT ^ 2 then
            port.isFound = true
            eventManager:SendEvent("found", port)
        end
    end
end

local function lookOut()
    local x, y = Sea.nearest(Chart.x, Chart.y)
    local square = (y - 1) // SQUARE * ROW + (x - 1) // SQUARE
    if square == current then return end
    current = square
    if not isSeen[square] then see(square) end
    Progress.save()
end

-- To a field, or before the port that is there.
function Chart.sail(x, y)
    local port = Sea.portAt(x, y)
    if port then x, y = Sea.shoreOf(port) end
    Chart.goal = port and not port.isOurs and port.id or 0
    Chart.way = Sea.way(Chart.x, Chart.y, x, y)
    Progress.save()
    eventManager:SendEvent("course")
end

function Chart.isAtLair()
    return Chart.lair() ~= nil and Chart.way[1] == nil
end

function Chart.leaveLair()
    Chart.goal = 0
    Progress.save()
end

-- The captain's flag flies there from now on, and the pirates leave a chest.
function Chart.win(lair)
    if lair.isOurs then return end
    lair.isOurs = true
    table.insert(Chart.won, lair.id)
    Pirates.yield(true)
    Chart.leaveLair()
    eventManager:SendEvent("won", lair)
end

-- Whether no other one is left to be won.
function Chart.isLast(lair)
    for _, port in ipairs(Sea.ports) do
        if not port.isOurs and port ~= lair then return false end
    end
    return true
end

-- The nearest one that has yet to be won.
function Chart.nextLair()
    local nearest, least
    for _, port in ipairs(Sea.ports) do
        local distance = (port.x - Chart.x) ^ 2 + (port.y - Chart.y) ^ 2
        if not port.isOurs and (not least or distance < least) then nearest, least = port, distance end
    end
    return nearest
end

function Chart.update(seconds)
    local way, reach = Chart.way, PACE * seconds
    if not way[1] then return end
    local ahead = #way
    while way[1] and reach > 0 do
        local x, y = way[1] - Chart.x, way[2] - Chart.y
        local distance, step = (x * x + y * y) ^ 0.5, math.min(reach, 1) -- it looks out in each field
        if distance > step then
            Chart.x, Chart.y = Chart.x + x / distance * step, Chart.y + y / distance * step
        else
            Chart.x, Chart.y = table.remove(way, 1), table.remove(way, 1)
            step = distance
        end
        reach = reach - step
        lookOut()
    end
    if #way < ahead then eventManager:SendEvent("course") end
    if Chart.isAtLair() then eventManager:SendEvent("arrival") end
end

-- Where the captain has left the fleet. Land may lie there by now, or on its way.
function Chart.begin()
    local home, way, seen = Sea.ports[1], Chart.way, Chart.seen
    home.name, home.isOurs, home.isFound = Account.server.name, true, true
    for _, port in ipairs(Sea.ports) do
        for _, id in ipairs(Chart.won) do port.isOurs = port.isOurs or port.id == id end
    end
    Chart.seen = {}
    for _, square in ipairs(seen) do
        if square >= 0 and square < ROW * ROW and not isSeen[square] then see(square) end
    end
    if not Sea.isOpen(Chart.x, Chart.y) then Chart.x, Chart.y = Sea.shoreOf(home) end
    Chart.way = #way > 1 and Sea.way(Chart.x, Chart.y, way[#way - 1], way[#way]) or {}
    lookOut()
end

Progress.keep("chart", Chart, {
    x = 0.0, y = 0.0, way = { 0.0 }, goal = 0, seen = { 0 }, won = { 0 },
}, Chart.begin)

return Chart
