-- The captain's company: its coins, its ships and their log, and what the yard has built. It tells of changes by
-- `eventManager`. Names are those of texts.
local Harbour = require("Game.Harbour")
local Progress = require("Framework.Progress")
local Songs = require("Game.Songs")
local Tables = require("Framework.Tables")

local LOG = 200 -- voyages that it holds at most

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
    built = {},  -- by the yard, the latest last
    home = {},   -- the time by the device's clock when each ship that is at sea will be
    voyages = 0, -- that have ended
    log = {},    -- the latest of them as { ship, pay }, the last one last; ships by their ids
    speed = 1, pay = 1,
}

local function note(ship, pay)
    Company.voyages = Company.voyages + 1
    table.insert(Company.log, { ship = ship.id, pay = pay })
    if #Company.log > LOG then Company.log = table.move(Company.log, LOG // 2, LOG + 1, 1, {}) end -- half of them go
end

-- Coins come in, or go out if they are less than 0.
function Company.earn(coins)
    Company.coins = Company.coins + coins
    Progress.save()
    eventManager:SendEvent("coins", Company.coins)
end

-- The coins that a voyage brings, and its seconds.
function Company.voyage(ship)
    return math.floor(ship.pay * Company.pay), math.ceil(ship.trip / Company.speed)
end

function Company.countAtSea()
    local count = 0
    for _, ship in ipairs(Company.ships) do count = count + (ship.left and 1 or 0) end
    return count
end

local function leaveHarbour(ship)
    Harbour.sail(ship.name)
    if Songs.chosen == Songs.own then SoundManager.Instance:PlayMusic("Sea|Day") end -- another one is heard at sea, too
end

function Company.send(ship)
    if ship.left then return end
    ship.time = select(2, Company.voyage(ship))
    ship.left = ship.time
    Company.home[ship.name] = os.time() + ship.time
    Progress.save()
    leaveHarbour(ship)
    eventManager:SendEvent("fleet")
end

local function take(work)
    work.done = true
    if work.trip then
        table.insert(Company.ships, 1, work)
    else
        Company.speed, Company.pay = Company.speed * work.speed, Company.pay * work.gain
        if work.part == "forHarbour" then Harbour.add(work.name) end
    end
end

function Company.build(work)
    if work.done or Company.coins < work.price then return false end
    take(work)
    table.insert(Company.built, work.name)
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
    ship.left, Company.home[ship.name] = nil, nil
    if Company.countAtSea() == 0 then SoundManager.Instance:PlayMusic("Harbour|Evening") end
    Harbour.moor(ship.name)
    SoundManager.Instance:PlayAudio("Coins")
    local pay = Company.voyage(ship)
    note(ship, pay)
    Company.earned = Company.earned + pay
    Company.earn(pay)
    eventManager:SendEvent("landed", ship)
    eventManager:SendEvent("fleet")
end

-- Ships have sailed on while the game was paused or closed, or there was a battle.
function Company.catchUp()
    for _, ship in ipairs(Company.ships) do
        local home = Company.home[ship.name]
        if home then
            ship.time = select(2, Company.voyage(ship))
            ship.left = math.min(home - os.time(), ship.time) -- the clock may have been ahead as she left
            Company.home[ship.name] = os.time() + ship.left
        end
    end
    eventManager:SendEvent("fleet")
end

local function begin()
    for _, name in ipairs(Company.built) do
        for _, offer in ipairs(Company.yard) do
            for _, work in ipairs(offer.works) do
                if work.name == name then take(work) end
            end
        end
    end
    Company.catchUp()
    for _, ship in ipairs(Company.ships) do
        if ship.left and ship.left > 0 then leaveHarbour(ship) end
    end
end

Progress.keep("company", Company, {
    coins = 0, earned = 0, built = { "" }, home = { 0 }, voyages = 0, log = { { ship = 0, pay = 0 } },
}, begin)

return Company
