-- The water that the chart's camera sees. There are as many fields as fill its widest view: those that leave it on one
-- side come into it on the other.
--
-- Fields lie as the black squares of a chessboard: (x, y) is in column x + y, and in row y - x.
local Sea = require("Game.Sea")

local Runtime = Quillmark.Game.NationalWar.NationalWarMapRuntime

local Water = {}

local WIDTH, HEIGHT = 1.5, 0.75 -- units from a column to the next, and from a row
local SHALLOW = 2.4             -- fields around the land

local coasts                   -- from the first time on
local parent, material         -- while it is open
local fields                   -- by their place among these columns and rows
local columns, rows
local left, bottom             -- the first of them

local function put(column, row)
    if (column + row) % 2 == 1 then return end
    local place = column % columns * rows + row % rows
    local x, y = (column - row) // 2, (column + row) // 2
    if fields[place] then return Runtime.ChangeWaterGridPos(fields[place], x, y) end
    fields[place] = Runtime.CreateWaterGrid(x, y, material)
    fields[place].Transform:SetParent(parent, false)
end

-- Near the land, the shader makes light water and foam. A picture with a pixel for each field tells it how near that is.
local function makeCoasts()
    local spots = {} -- around a field of land
    for x = -2, 2 do
        for y = -2, 2 do
            local near = 1 - (x * x + y * y) ^ 0.5 / SHALLOW
            if near > 0 then table.insert(spots, { x = x, y = y, near = near }) end
        end
    end
    table.sort(spots, function(one, other) return one.near > other.near end)
    local picture, drawn = Engine.PixelTexture(Sea.SIZE + 1, Sea.SIZE + 1), {}
    picture.HasColors = false
    for _, spot in ipairs(spots) do
        local right, up, color = spot.x, spot.y, Engine.Color(spot.near, 0, 0)
        for _, field in ipairs(Sea.land) do
            local x, y = field[1] + right, field[2] + up
            local place = y * Sea.SIZE + x
            if not drawn[place] then
                drawn[place] = true
                picture:SetPixel(x, y, color)
            end
        end
    end
    return picture
end

-- The object has a `MeshRenderer` with the water's material. The fields end with it.
function Water.open(object)
    coasts = coasts or makeCoasts()
    parent, material, fields = object.Transform, object:Get(Engine.MeshRenderer).Material, {}
    material.Textures._Coasts = coasts
    material:SetKeyword("COASTS", true)
end

-- Makes as many fields as such a view needs.
function Water.fill(width, height)
    for _, field in pairs(fields) do field:Destroy() end
    fields = {}
    columns, rows = 2 * math.ceil(width / WIDTH / 2) + 4, 2 * math.ceil(height / HEIGHT / 2) + 4 -- even numbers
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
