-- What captains say to each other, and about whom. It tells of each new line by `eventManager`.
local Account = require("Game.Account")
local Language = require("Game.Language")
local Ranks = require("Game.Ranks")
local Tables = require("Framework.Tables")

local plain = Engine.Label.Plain -- captains' own tags don't count

local Talk = {
    -- The latest ones, as { captain, text }, the last one last. Others say some gossip, by its number, and may speak of
    -- somebody.
    lines = {},
}

local PAUSE = 5 -- seconds between two lines
local MOST = 500

local rest, number = PAUSE, 0

local function say(captain, text, other)
    table.insert(Talk.lines, { captain = captain, text = text, other = other })
    if #Talk.lines > MOST then Talk.lines = table.move(Talk.lines, MOST // 2, MOST + 1, 1, {}) end -- half of them go
    eventManager:SendEvent("talk")
end

local function chat()
    number = number + 1
    say(Ranks.captain(number * 811 % 5000 + 1), number, Ranks.captain(number * 463 % 5000 + 1))
end

function Talk.say(text)
    say(Ranks.captain(0), text)
end

-- With codes of emoji, and a link with the number of whom it speaks of.
function Talk.read(line)
    if type(line.text) == "string" then return plain(line.text) end
    local text = Language.turn(Tables.Gossip, line.text)
    return text:format(("<link=%d><color=#ffcf8a>%s</color></link>"):format(line.other.number, plain(line.other.name)))
end

function Talk.update(seconds)
    rest = rest - seconds
    if rest > 0 then return end
    rest = PAUSE
    chat()
end

for _ = 1, 8 do chat() end -- before the captain came

return Talk
