-- The captain's company: its coins, its ships and their log, and what the yard has built. It tells of changes by
-- `eventManager`. Names are those of texts in Lua/Texts.
local Harbour = require("Game.Harbour")

local Company = {
    coins = 60,
    earned = 0, -- by all voyages
    ships = { -- their pictures are in UI/ships.png
        { name = "eveningStar", trip = 6, pay = 25 },
        { name = "patience", trip = 12, pay = 60 },
        { name = "redGull", trip = 20, pay = 120 },
        { name = "oldLantern", trip = 30, pay = 200 },
        { name = "blueHeron", trip = 45, pay = 320 },
        { name = "threeSisters", trip = 60, pay = 450 },
    },
    yard = { -- medals are in UI/ui.png
        { name = "rigging", works = {
            { name = "sails", about = "aboutSails", medal = "compass", price = 50, speed = 1.5 },
            { name = "holds", about = "aboutHolds", medal = "anchor", price = 90, pay = 1.5 },
        } },
        { name = "newShips", works = {
            { name = "teacup", about = "aboutTeacup", price = 40, ship = { trip = 8, pay = 30 } },
            { name = "braveKettle", about = "aboutKettle", price = 300, ship = { trip = 15, pay = 150 } },
            { name = "nightMoth", about = "aboutMoth", price = 500, ship = { trip = 8, pay = 100 } },
            { name = "thunderhead", about = "aboutThunder", price = 900, ship = { trip = 90, pay = 1200 } },
            { name = "sweetHome", about = "aboutHome", price = 1500, ship = { trip = 240, pay = 4000 } },
        } },
        { name = "forHarbour", works = {
            { name = "lamp", about = "aboutLamp", medal = "lighthouse", price = 200 },
        } },
    },
    log = {}, -- each voyage as { ship, pay }, the latest last
    speed = 1, pay = 1,
}

local function note(ship, pay)
    table.insert(Company.log, { ship = ship.name, pay = pay })
end

-- The captain before has left a log.
for voyage = 1, 12 do
    local ship = Company.ships[voyage * 5 % 6 + 1]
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
    Company.speed = Company.speed * (work.speed or 1)
    Company.pay = Company.pay * (work.pay or 1)
    if work.ship then
        table.insert(Company.ships, 1, { name = work.name, trip = work.ship.trip, pay = work.ship.pay })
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
