-- The captain's company: its coins, its ships, and what the yard has built. It tells of changes by `eventManager`. Names
-- are those of texts in Lua/Texts.
local Harbour = require("Game.Harbour")

local Company = {
    coins = 60,
    ships = {
        { name = "eveningStar", medal = "compass", trip = 6, pay = 25 },
        { name = "patience", medal = "anchor", trip = 12, pay = 60 },
        { name = "redGull", medal = "shell", trip = 20, pay = 120 },
    },
    works = {
        { name = "sails", about = "aboutSails", medal = "tower", price = 50, speed = 1.5 },
        { name = "holds", about = "aboutHolds", medal = "mountain", price = 90, pay = 1.5 },
        { name = "lamp", about = "aboutLamp", medal = "lighthouse", price = 200 },
    },
    speed = 1, pay = 1,
}

local function earn(coins)
    Company.coins = Company.coins + coins
    eventManager:SendEvent("coins", Company.coins)
end

-- The coins that a voyage brings, and its seconds.
function Company.voyage(ship)
    return math.floor(ship.pay * Company.pay), math.ceil(ship.trip / Company.speed)
end

function Company.send(ship)
    if ship.left then return end
    ship.left = select(2, Company.voyage(ship))
    Harbour.sail()
    SoundManager.Instance:PlayMusic("Sea|Day")
    eventManager:SendEvent("fleet")
end

function Company.build(work)
    if work.done or Company.coins < work.price then return false end
    work.done = true
    Company.speed = Company.speed * (work.speed or 1)
    Company.pay = Company.pay * (work.pay or 1)
    earn(-work.price)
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
    earn((Company.voyage(ship)))
    eventManager:SendEvent("fleet")
end

return Company
