-- The captain's fleet on the sea chart: where it sails, what it has seen, and which lairs it has won. All that is kept
-- for the next start. Game/ChartView.lua shows it. It tells by `eventManager` of a new "course", of a port that is
-- "found", of the fleet's "arrival" at a lair, and of a lair that is "won".
local Account = require("Game.Account")
local Company = require("Game.Company")
local Json = require("Framework.Json")
local Pirates = require("Game.Pirates")
local Sea = require("Game.Sea")

local Preferences = Engine.Preferences

local Chart = {
    SIGHT = 8,    -- units that the fleet sees up and down; to the sides, twice as far
    x = 0, y = 0, -- the fleet's field, with fractions
    way = {},     -- the points that are ahead: x and y of the first, and so on
    lair = nil,   -- for which it is bound, or where it has arrived
    seen = {},    -- the numbers of all squares in which it has been
}

local PACE = 2.2              -- fields a second
local SQUARE = 5              -- fields that one is long and wide
local ROW = Sea.SIZE // SQUARE -- squares that lie side by side

local isSeen = {}  -- by a square's number
local spoils = 0   -- coins that the lairs have brought
local keptX, keptY -- the field where the fleet was kept

local function write(name, what)
    Preferences.SetText(name .. " " .. Account.id, Json.encode(what))
end

-- Nothing if it is damaged.
local function read(name)
    local isRead, what = pcall(Json.decode, Preferences.GetText(name .. " " .. Account.id, "{}"))
    return isRead and type(what) == "table" and what or {}
end

-- What was kept may be older than the chart, or damaged.
local function whole(value, most)
    local number = math.tointeger(value)
    return number and number >= 0 and number <= most and number or nil
end

local function list(value)
    return type(value) == "table" and value or {}
end

local function keepFleet()
    keptX, keptY = Sea.nearest(Chart.x, Chart.y)
    write("fleet", {
        x = keptX, y = keptY, toX = Chart.way[#Chart.way - 1], toY = Chart.way[#Chart.way],
        lair = Chart.lair and Chart.lair.id,
    })
end

local function keepChart()
    local won = {}
    for _, port in ipairs(Sea.ports) do
        if port.isOurs and port ~= Sea.ports[1] then table.insert(won, port.id) end
    end
    write("chart", { seen = Chart.seen, won = won, spoils = spoils })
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
    if x == keptX and y == keptY then return end
    keepFleet()
    local square = (y - 1) // SQUARE * ROW + (x - 1) // SQUARE
    if isSeen[square] then return end
    see(square)
    keepChart()
end

-- To a field, or before the port that is there.
function Chart.sail(x, y)
    local port = Sea.portAt(x, y)
    if port then x, y = Sea.shoreOf(port) end
    Chart.lair = port and not port.isOurs and port or nil
    Chart.way = Sea.way(Chart.x, Chart.y, x, y)
    keepFleet()
    eventManager:SendEvent("course")
    if Chart.isAtLair() then eventManager:SendEvent("arrival") end
end

function Chart.isAtLair()
    return Chart.lair ~= nil and Chart.way[1] == nil
end

function Chart.leaveLair()
    Chart.lair = nil
    keepFleet()
end

-- The captain's flag flies there from now on, and the pirates leave a chest.
function Chart.win(lair)
    lair.isOurs = true
    spoils = spoils + Pirates.yield()
    keepChart()
    Chart.leaveLair()
    eventManager:SendEvent("won", lair)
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

-- Once it is known who plays: all is as the captain has left it.
function Chart.begin()
    local home = Sea.ports[1]
    home.isOurs, home.isFound = true, true
    local chart, fleet = read("chart"), read("fleet")
    for _, id in ipairs(list(chart.won)) do
        local lair = Sea.find(id)
        if lair and not lair.isOurs then
            lair.isOurs = true
            Pirates.sunk = Pirates.sunk + 1
        end
    end
    spoils = whole(chart.spoils, 1e6) or 0
    if spoils > 0 then Company.earn(spoils) end
    for _, square in ipairs(list(chart.seen)) do
        if whole(square, ROW * ROW - 1) and not isSeen[square] then see(square) end
    end

    local x, y = whole(fleet.x, Sea.SIZE), whole(fleet.y, Sea.SIZE)
    if not x or not y or not Sea.isOpen(x, y) then x, y = Sea.shoreOf(home) end -- land may be there by now
    Chart.x, Chart.y = x, y
    local toX, toY, lair = whole(fleet.toX, Sea.SIZE), whole(fleet.toY, Sea.SIZE), Sea.find(fleet.lair)
    if toX and toY then Chart.way = Sea.way(Chart.x, Chart.y, toX, toY) end
    if lair and not lair.isOurs then Chart.lair = lair end
    lookOut()
end

return Chart
