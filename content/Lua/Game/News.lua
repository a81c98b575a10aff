-- What is new to the captain, and how much of it, by keys such as "fleet/redGull". Pages mark what leads there. It tells of
-- changes by `eventManager`.
local Company = require("Game.Company")
local Progress = require("Framework.Progress")
local Talk = require("Game.Talk")

local News = {
    seen = {}, -- keys of what has been news before
}

local counts = {}

local function set(key, count)
    if counts[key] == count then return end
    counts[key] = count
    eventManager:SendEvent("news")
end

-- Of all whose keys begin so.
function News.count(start)
    local sum = 0
    for key, count in pairs(counts) do
        if key:sub(1, #start) == start then sum = sum + count end
    end
    return sum
end

function News.see(start)
    for key, count in pairs(counts) do
        if key:sub(1, #start) == start and count > 0 then counts[key], News.seen[key] = 0, true end
    end
    Progress.save()
    eventManager:SendEvent("news")
end

-- Shows the numbers on all markers of a page or section. Their comments are keys.
function News.mark(page)
    for _, marker in pairs(page:GetRedDotList()) do
        marker:SetTextByNumber(math.min(99, News.count(marker.comment)))
    end
end

-- Ships that the captain can pay for the first time.
local function lookAtYard()
    for _, offer in ipairs(Company.yard) do
        for _, work in ipairs(offer.works) do
            local key, canPay = "yard/" .. work.name, not work.done and Company.coins >= work.price
            if work.trip and not News.seen[key] then set(key, canPay and 1 or 0) end
        end
    end
end

eventManager:AddListener("coins", News, lookAtYard)
eventManager:AddListener("landed", News, function(ship) set("fleet/" .. ship.name, 1) end)
eventManager:AddListener("arrival", News, function() set("chart", 1) end)
eventManager:AddListener("talk", News, function(line)
    if Talk.isAboutPlayer(line) then set("town/talk", News.count("town/talk") + 1) end
end)

Progress.keep("news", News, { seen = { true } }, lookAtYard)

return News
