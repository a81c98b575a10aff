-- The water that the chart's camera sees. There are as many fields as fill its widest view: those that leave it on one side
-- come into it on the other.
--
-- Fields lie as the black squares of a chessboard: (x, y) is in column x + y, and in row y - x.
local Runtime = Quillmark.Game.NationalWar.NationalWarMapRuntime

local Water = {}

local WIDTH, HEIGHT = 1.5, 0.75 -- units from a column to the next, and from a row

local parent, material
local fields = {}
local columns, rows = 0, 0
local left, bottom -- the first of them

local function put(column, row)
    if (column + row) % 2 == 1 then return end
    local place = column % columns * rows + row % rows
    local x, y = (column - row) // 2, (column + row) // 2
    if fields[place] then return Runtime.ChangeWaterGridPos(fields[place], x, y) end
    fields[place] = Runtime.CreateWaterGrid(x, y, material)
    fields[place].Transform:SetParent(parent, false)
end

-- The object has a `MeshRenderer` with the water's material. The fields end with it.
function Water.open(object, width, height)
    for _, field in pairs(fields) do field:Destroy() end
    parent, material, fields = object.Transform, object:Get(Engine.MeshRenderer).Material, {}
    columns, rows = 2 * math.ceil(width / WIDTH / 2) + 2, 2 * math.ceil(height / HEIGHT / 2) + 2 -- even numbers
    left, bottom = -math.huge, -math.huge
end

-- Lays it around that place.
function Water.show(place)
    local newLeft, newBottom = math.floor(place.x / WIDTH) - columns // 2, math.floor(place.y / HEIGHT) - rows // 2
    if newLeft == left and newBottom == bottom then return end
    for column = newLeft, newLeft + columns - 1 do
        local first, last = newBottom, newBottom + rows - 1
        if column >= left and column < left + columns then -- only what is new of it
            if newBottom > bottom then first = math.max(first, bottom + rows) else last = math.min(last, bottom - 1) end
        end
        for row = first, last do put(column, row) end
    end
    left, bottom = newLeft, newBottom
end

return Water
