-- The course of the fleet on the chart: a line from each point to the next, and a mark at its goal.
local Sea = require("Game.Sea")

local Runtime = Quillmark.Game.NationalWar.NationalWarMapRuntime

local Course = {}

local FLOW = 0.6 -- units a second, along the lines
local ORDER = 1  -- over the fog
local AHEAD = 0.6 -- fields

local parent, goal
local lines, shown -- all that have been made, and how many of them are seen

-- The object has a `MeshRenderer` with the material of the lines, and the goal below it. They end with it.
function Course.open(object)
    parent, goal, lines, shown = object, object.Transform:Find("Goal").Owner, {}, 0
end

local function draw(number, x, y, toX, toY)
    if not lines[number] then
        lines[number] = Runtime.CreateMarchLine(parent:Get(Engine.MeshRenderer).Material)
        lines[number].Transform:SetParent(parent.Transform)
        lines[number]:Get(Engine.MeshRenderer).SortingLayer = "UINormal"
    end
    x, y = Sea.placeOf(x, y)
    toX, toY = Sea.placeOf(toX, toY)
    Runtime.ChangeMarchLinePos(lines[number], x, y, toX, toY, FLOW, ORDER)
end

-- A way as Game/Sea.lua gives it, after another one.
function Course.show(way)
    for i = 3, #way, 2 do draw(i // 2 + 1, way[i - 2], way[i - 1], way[i], way[i + 1]) end
    shown = #way // 2
    for i, line in ipairs(lines) do line.Active = i <= shown end
    goal.Active = shown > 0
    if shown > 0 then
        local x, y = Sea.placeOf(way[#way - 1], way[#way])
        goal.Transform.LocalPosition = Engine.Vector3(x, y, 0)
    end
end

-- The first line begins just ahead of the fleet.
function Course.begin(x, y, way)
    if shown == 0 then return end
    local wayX, wayY = way[1] - x, way[2] - y
    local part = math.min(1, AHEAD / math.max(0.01, (wayX * wayX + wayY * wayY) ^ 0.5))
    draw(1, x + wayX * part, y + wayY * part, way[1], way[2])
end

return Course
