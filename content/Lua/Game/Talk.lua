-- What captains say to each other, and about whom. It tells of each new line by `eventManager`, as "talk".
local Account = require("Game.Account")
local Language = require("Game.Language")
local Ranks = require("Game.Ranks")
local Tables = require("Framework.Tables")

local plain = Engine.Label.Plain -- captains' own tags don't count

local Talk = {
    -- The latest ones, as { captain, text }, the last one last. Others say some gossip, by its number, and may speak of
    -- an `other` captain, by theirs.
    lines = {},
}

local PAUSE = 5 -- seconds between two lines
local MOST = 500
local OWN = 5   -- each so many lines are about the player, if about anybody

local rest, number = PAUSE, 0

local function say(captain, text, other)
    table.insert(Talk.lines, { captain = captain, text = text, other = other })
    if #Talk.lines > MOST then Talk.lines = table.move(Talk.lines, MOST // 2, MOST + 1, 1, {}) end -- half of them go
    eventManager:SendEvent("talk", Talk.lines[#Talk.lines])
end

local function chat()
    number = number + 1
    say(Ranks.captain(number * 811 % 5000 + 1), number, number % OWN > 0 and number * 463 % 5000 + 1 or 0)
end

function Talk.say(text)
    say(Ranks.captain(0), text)
end

-- With codes of emoji, and a link with the number of whom it speaks of.
function Talk.read(line)
    if type(line.text) == "string" then return plain(line.text) end
    local text, name = Language.turn(Tables.Gossip, line.text), plain(Ranks.captain(line.other).name)
    return Language.fill(text, ("<link=%d><color=#ffcf8a>%s</color></link>"):format(line.other, name))
end

-- Whether others speak of the player.
function Talk.isAboutPlayer(line)
    return Talk.read(line):find("<link=0>", 1, true) ~= nil
end

function Talk.update(seconds)
    rest = rest - seconds
    if rest > 0 then return end
    rest = PAUSE
    chat()
end

for _ = 1, 8 do chat() end -- before the captain came

return Talk
