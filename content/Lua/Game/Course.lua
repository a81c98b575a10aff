-- The course of the fleet on the chart: a line from each point to the next, and a mark at its goal.
local Sea = require("Game.Sea")

local Runtime = Quillmark.Game.NationalWar.NationalWarMapRuntime

local Course = {}

local FLOW = 0.6 -- units a second, along the lines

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
    end
    x, y = Sea.placeOf(x, y)
    toX, toY = Sea.placeOf(toX, toY)
    Runtime.ChangeMarchLinePos(lines[number], x, y, toX, toY, FLOW, 0)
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

-- The first line begins where the fleet is.
function Course.begin(x, y, way)
    if shown > 0 then draw(1, x, y, way[1], way[2]) end
end

return Course
