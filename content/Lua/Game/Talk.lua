-- What captains say to each other. It tells of each new line by `eventManager`.
local Account = require("Game.Account")
local Language = require("Game.Language")
local Ranks = require("Game.Ranks")

local Talk = { lines = {} } -- as { captain, text }, the latest last; others say one of the texts' gossip, by its number

local PAUSE = 5 -- seconds between two lines

local rest = PAUSE

local function say(captain, text)
    table.insert(Talk.lines, { captain = captain, text = text })
    eventManager:SendEvent("talk")
end

local function chat()
    local number = #Talk.lines + 1
    say(Ranks.get(number * 811 % 5000 + 1), number)
end

function Talk.say(text)
    say(Ranks.get(Ranks.own()), text)
end

function Talk.read(line)
    local gossip = Language.text("gossip")
    return type(line.text) == "string" and line.text or gossip[(line.text - 1) % #gossip + 1]
end

function Talk.update(seconds)
    rest = rest - seconds
    if rest > 0 then return end
    rest = PAUSE
    chat()
end

for _ = 1, 8 do chat() end -- before the captain came

return Talk
