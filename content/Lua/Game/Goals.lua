-- What the captain is to reach next, and what that brings: tables/Goal.csv, one after the other. Who has done it before is
-- paid as soon as it comes up. It tells by `eventManager`, as "goal", when one is reached, and when the next one comes.
local Account = require("Game.Account")
local Chart = require("Game.Chart")
local Company = require("Game.Company")
local Pirates = require("Game.Pirates")
local Progress = require("Framework.Progress")
local Stores = require("Game.Stores")
local Tables = require("Framework.Tables")

local Goals = {
    current = nil, -- a row of the table; none before the login, and once all are reached
    praise = 0,    -- seconds that the captain is still praised for it
    reached = {},  -- by ids
}

local PRAISE = 5

-- How much there is of what the table names. All other names are those of what the yard builds.
local COUNTS = {
    atSea = Company.countAtSea,
    bottles = function() return Account.knows("bottles") and 1 or 0 end,
    goods = function() return next(Stores.stocks) and 1 or 0 end,
    lairs = function() return #Chart.won end,
    pirates = function() return Pirates.sunk end,
}

local function count(what)
    if COUNTS[what] then return COUNTS[what]() end
    for _, name in ipairs(Company.built) do
        if name == what then return 1 end
    end
    return 0
end

local function goOn()
    Goals.current = nil
    for id, goal in pairs(Tables.Goal) do
        if not Goals.reached[id] then
            Goals.current = goal
            break
        end
    end
    eventManager:SendEvent("goal")
end

local function reach(goal)
    Goals.reached[goal.id], Goals.praise = true, PRAISE
    Company.earn(goal.coins)
    SoundManager.Instance:PlayAudio("Bell")
    eventManager:SendEvent("goal")
end

function Goals.update(seconds)
    if Goals.praise > 0 then
        Goals.praise = Goals.praise - seconds
        if Goals.praise <= 0 then goOn() end
    elseif Goals.current and Account.knows("guide") and count(Goals.current.what) >= Goals.current.count then
        reach(Goals.current)
    end
end

Progress.keep("goals", Goals, { reached = { true } }, goOn)

return Goals
