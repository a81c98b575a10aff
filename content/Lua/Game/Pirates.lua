-- The pirates: when they lurk in the bay, what hits do to them, and the chest that a sunk ship leaves. It tells of changes
-- by `eventManager`, as "pirates".
local Account = require("Game.Account")
local Company = require("Game.Company")

local Pirates = {
    HITS = 4,  -- that a ship takes
    hits = 0,  -- until she sinks; 0 if nobody lurks
    chest = 0, -- coins in the one that is afloat
    sunk = 0,
}

local PATIENCE = 90                 -- seconds until she sails off, if nobody cares
local MEDALS = { 1, 3, 6, 10, 15 } -- so many sunk ones earn them

local voyages = 2 -- that have to end before the next one comes
local patience

local function tell()
    eventManager:SendEvent("pirates")
end

function Pirates.lurk()
    return Pirates.hits > 0
end

function Pirates.come()
    Pirates.hits, patience = Pirates.HITS, PATIENCE
    tell()
end

function Pirates.hit()
    if not Pirates.lurk() then return end
    Pirates.hits, patience = Pirates.hits - 1, PATIENCE
    if Pirates.hits == 0 then
        Pirates.sunk = Pirates.sunk + 1
        Pirates.chest = 80 + 40 * Pirates.sunk
    end
    tell()
end

-- Coins out of the chest, at most those that are left.
function Pirates.take(coins)
    coins = math.min(coins, Pirates.chest)
    Pirates.chest = Pirates.chest - coins
    if coins == 0 then return end
    Company.earn(coins)
    if Pirates.chest == 0 then tell() end
end

-- The captain's medal, 0 without any. They are in UI/treasure.png, and their names in the texts.
function Pirates.medal()
    local medal = 0
    while MEDALS[medal + 1] and Pirates.sunk >= MEDALS[medal + 1] do medal = medal + 1 end
    return medal
end

-- Whether the last one that was sunk has earned it.
function Pirates.isMedalNew()
    return Pirates.sunk == MEDALS[Pirates.medal()]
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
    voyages = 3
    Pirates.come()
end)

return Pirates
