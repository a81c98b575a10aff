-- What only those who make the game can do: in the developer console, "gm coins 500" calls coins("500") of these commands,
-- and "gm panel" opens the debug panel, which has buttons for some.
local Company = require("Game.Company")
local Costs = require("Game.Costs")
local Day = require("Game.Day")
local UtilsConsole = Quillmark.Tools.UtilsConsole

local GM = {}
local commands = {}

function commands.help()
    print("gm coins 500: earns so many, or 100")
    print("gm hour 17: goes on to that hour, or to the next one")
    print("gm panel: opens the debug panel")
    print("gm costs 10: tells after so many seconds what each screen costs that was open; needs the panel")
end

function commands.coins(count)
    Company.earn(math.floor(tonumber(count) or 100))
end

-- The next one, unless it is told.
function commands.hour(hour)
    Day.go((tonumber(hour) or Day.hour() // 1 + 1) % 24)
end

function commands.panel()
    Quillmark.Vesper.AppHost.Instance:InitUtilsConsole(true)
    GM.addShortcuts()
end

function commands.costs(seconds)
    Costs.record(tonumber(seconds) or 10)
end

-- They get what is written in the panel's field. Without a panel, this does nothing.
function GM.addShortcuts()
    UtilsConsole.AddShortcut("Coins", commands.coins)
    UtilsConsole.AddShortcut("Next hour", commands.hour)
    UtilsConsole.AddShortcut("Costs", commands.costs)
end

-- The console calls it.
function GM:dealGm(text)
    local name, rest = text:match("^%s*(%S*)%s*(.*)$")
    if not commands[name] then error('There is no "gm ' .. name .. '": see "gm help"', 0) end
    commands[name](rest)
end

Logic = { gmLogic = GM }

return GM
