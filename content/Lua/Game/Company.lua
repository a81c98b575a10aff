-- The captain's company: its coins, its ships, and what the yard has built. It tells of changes by `eventManager`.
local Harbour = require("Game.Harbour")

local Company = {
    coins = 60,
    ships = {
        { name = "Evening Star  晚星", medal = "compass", trip = 6, pay = 25 },
        { name = "Patience  忍耐", medal = "anchor", trip = 12, pay = 60 },
        { name = "Red Gull  红鸥", medal = "shell", trip = 20, pay = 120 },
    },
    works = {
        { name = "Lighter sails  轻帆", about = "Ships are back sooner", medal = "tower", price = 50, speed = 1.5 },
        { name = "Deeper holds  深舱", about = "Each voyage pays more", medal = "mountain", price = 90, pay = 1.5 },
        { name = "A new lamp  新灯塔", about = "Seen from far away", medal = "lighthouse", price = 200 },
    },
    speed = 1, pay = 1,
}

local function earn(coins)
    Company.coins = Company.coins + coins
    eventManager:SendEvent("coins", Company.coins)
end

function Company.send(ship)
    if ship.left then return end
    ship.left = ship.trip / Company.speed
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
    earn(math.floor(ship.pay * Company.pay))
    eventManager:SendEvent("fleet")
end

return Company
