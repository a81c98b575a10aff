-- The pirates: when they lurk in the bay, what hits do to them, and the chest that a sunk ship leaves. It tells of changes
-- by `eventManager`, as "pirates".
local Account = require("Game.Account")
local Company = require("Game.Company")
local Progress = require("Framework.Progress")
local Tables = require("Framework.Tables")

local numbers, medals = Tables.Pirates[1], Tables.Medal

local Pirates = {
    HITS = numbers.hits, -- that a ship takes
    hits = 0,            -- until she sinks; 0 if nobody lurks
    chest = 0,           -- coins in the one that is afloat
    sunk = 0,
    isMedalNew = false,  -- until the captain has seen the latest
}

local voyages = numbers.first -- that have to end before the next one comes
local patience                -- seconds until she sails off, if nobody cares

local function tell()
    eventManager:SendEvent("pirates")
end

function Pirates.lurk()
    return Pirates.hits > 0
end

function Pirates.come()
    Pirates.hits, patience = Pirates.HITS, numbers.patience
    tell()
end

function Pirates.hit()
    if not Pirates.lurk() then return end
    Pirates.hits, patience = Pirates.hits - 1, numbers.patience
    if Pirates.hits == 0 then Pirates.yield() end
    tell()
end

-- Those who are beaten leave a chest, which holds so many times as much at a lair.
function Pirates.yield(isLair)
    local coins = numbers.coins + numbers.more * Pirates.sunk
    Pirates.chest = Pirates.chest + coins * (isLair and numbers.lair or 1)
    local medal = Pirates.medal()
    Pirates.sunk = Pirates.sunk + 1
    Pirates.isMedalNew = Pirates.isMedalNew or Pirates.medal() ~= medal
    Progress.save()
end

-- Coins out of the chest, at most those that are left.
function Pirates.take(coins)
    coins = math.min(coins, Pirates.chest)
    Pirates.chest = Pirates.chest - coins
    if coins == 0 then return end
    Company.earn(coins)
    if Pirates.chest == 0 then tell() end
end

-- The id of the captain's medal, 0 without any.
function Pirates.medal()
    local medal = 0
    for id, one in pairs(medals) do
        if Pirates.sunk >= one.sunk then medal = id end
    end
    return medal
end

function Pirates.update(seconds)
    if not Pirates.lurk() then return end
    patience = patience - seconds
    if patience > 0 then return end
    Pirates.hits = 0
    tell()
end

eventManager:AddListener("landed", Pirates, function()
    voyages = voyages - 1
    if voyages > 0 or Pirates.lurk() or Pirates.chest > 0 or not Account.knows("guide") then return end
    voyages = numbers.pause
    Pirates.come()
end)

-- A chest that was still afloat is taken at the login.
Progress.keep("pirates", Pirates, { chest = 0, sunk = 0, isMedalNew = false }, function() Pirates.take(Pirates.chest) end)

return Pirates
