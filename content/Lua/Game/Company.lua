-- The captain's company: its coins, its ships and their log, and what the yard has built. It tells of changes by
-- `eventManager`. Names are those of texts.
local Harbour = require("Game.Harbour")
local Tables = require("Framework.Tables")

local ships, newShips = {}, {} -- those of the captain, and those that the yard would build
for _, ship in pairs(Tables.Ship) do table.insert(ship.price == 0 and ships or newShips, ship) end

local Company = {
    coins = 60,
    earned = 0, -- by all voyages
    ships = ships,
    yard = {
        { name = "rigging", works = Tables.Work:find("part", "rigging") },
        { name = "newShips", works = newShips },
        { name = "forHarbour", works = Tables.Work:find("part", "forHarbour") },
    },
    log = {}, -- each voyage as { ship, pay }, the latest last
    speed = 1, pay = 1,
}

local function note(ship, pay)
    table.insert(Company.log, { ship = ship, pay = pay })
end

-- The captain before has left a log.
for voyage = 1, 12 do
    local ship = ships[voyage * 5 % #ships + 1]
    note(ship, ship.pay)
end

-- Coins come in, or go out if they are less than 0.
function Company.earn(coins)
    Company.coins = Company.coins + coins
    eventManager:SendEvent("coins", Company.coins)
end

-- The coins that a voyage brings, and its seconds.
function Company.voyage(ship)
    return math.floor(ship.pay * Company.pay), math.ceil(ship.trip / Company.speed)
end

function Company.send(ship)
    if ship.left then return end
    ship.time = select(2, Company.voyage(ship))
    ship.left = ship.time
    Harbour.sail()
    SoundManager.Instance:PlayMusic("Sea|Day")
    eventManager:SendEvent("fleet")
end

function Company.build(work)
    if work.done or Company.coins < work.price then return false end
    work.done = true
    if work.trip then
        table.insert(Company.ships, 1, work)
    else
        Company.speed, Company.pay = Company.speed * work.speed, Company.pay * work.gain
    end
    Company.earn(-work.price)
    eventManager:SendEvent("yard")
    return true
end

function Company.update(seconds)
    for _, ship in ipairs(Company.ships) do
        if ship.left then
            ship.left = ship.left - seconds
            if ship.left <= 0 then Company.land(ship) end
        end
    end
end

function Company.land(ship)
    ship.left = nil
    local isLast = true
    for _, other in ipairs(Company.ships) do isLast = isLast and not other.left end
    if isLast then
        Harbour.moor()
        SoundManager.Instance:PlayMusic("Harbour|Evening")
    end
    SoundManager.Instance:PlayAudio("Coins")
    local pay = Company.voyage(ship)
    note(ship, pay)
    Company.earned = Company.earned + pay
    Company.earn(pay)
    eventManager:SendEvent("landed", ship)
    eventManager:SendEvent("fleet")
end

return Company
