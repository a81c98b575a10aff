-- What one sees of the sea chart while it is open: Chart/Chart.objtpl with water, islands and ports, and the fleet with
-- its course.
local Chart = require("Game.Chart")
local ChartCamera = require("Game.ChartCamera")
local Course = require("Game.Course")
local Harbour = require("Game.Harbour")
local Language = require("Game.Language")
local Sea = require("Game.Sea")
local Water = require("Game.Water")

local MistyCore, MistyLogic = Quillmark.Game.Adventure.MistyCore, Quillmark.Game.Adventure.MistyLogic
local Vector3 = Engine.Vector3

local ChartView = {}

local DEPTH = 0.01    -- how much nearer things are for each unit that they lie lower: they cover those behind them
local COURSES = 16    -- that the fleet's pictures show: the first to the right, the next ones more and more to the left
local TURN = 150      -- degrees a second
local MIDDLE = Vector3(0, 0.8, 0) -- of the fleet's picture, from where it lies on the water
local ARROW = 3       -- units from there: beyond the name of a port that is close, and not below the desk's tabs
local NAMES = 0.00055 -- how large they are, for each unit that one would see each way on a square screen
local HEAD, FOOT = 165, 135 -- units of the pages that the captain's desk takes there
local HINT = 70             -- and the words on what to do below that, until the first lair is won

local chart, camera, fleet   -- while it is open
local section                -- keeps the pictures
local ports                  -- what shows them
local shape, height          -- of the view, for which all is laid out
local heading = 0            -- of the fleet, in degrees to the left
local course                 -- the number of the picture that shows it

local function placeOf(x, y)
    x, y = Sea.placeOf(x, y)
    return Vector3(x, y, y * DEPTH)
end

local function add(thing, pattern)
    local object = Engine.SceneObject.Copy(chart:Find(pattern).Owner, chart:Find("Land"))
    object.Transform.LocalPosition = placeOf(thing.x, thing.y)
    object:Get(Engine.SpriteRenderer).Sprite = section:GetAssetSprite(thing.picture)
    object.Active = true
    return object.Transform
end

local function showPort(port)
    local object, name = ports[port], ports[port]:Find("Name")
    local picture = section:GetAssetSprite(port.isOurs and port.won or port.picture)
    object.Owner:Get(Engine.SpriteRenderer).Sprite = picture
    object:Find("Raider").Owner.Active = not port.isOurs
    name.LocalPosition = Vector3(0, -picture.Size.y * picture.Pivot.y, 0)
    name:Find("Text").Owner:Get(Engine.Label).Text = Language.pick(port.name)
end

local function showFleet(seconds)
    fleet.LocalPosition = placeOf(Chart.x, Chart.y)
    local x, y = Chart.way[1], Chart.way[2]
    if x then
        Course.begin(Chart.x, Chart.y, Chart.way)
        x, y = x - Chart.x, y - Chart.y
        local turn = (math.deg(math.atan(y - x, x + y)) - heading + 180) % 360 - 180
        heading = heading + math.max(-TURN * seconds, math.min(TURN * seconds, turn))
    end
    local number = math.floor(heading / 360 * COURSES + 0.5) % COURSES
    if number == course then return end
    course = number
    local picture = section:GetAssetSprite(("Chart/fleet.png[fleet_%d]"):format(course))
    fleet:Find("Ship").Owner:Get(Engine.SpriteRenderer).Sprite = picture
end

-- An arrow tells where the next pirates are, until one sees them.
local function showArrow()
    local arrow, lair = fleet:Find("Arrow"), Chart.nextLair()
    local way = lair and placeOf(lair.x, lair.y) - fleet.LocalPosition or Vector3()
    arrow.Owner.Active = (way.x / 2) ^ 2 + way.y ^ 2 > Chart.SIGHT ^ 2
    arrow.LocalPosition = way * (ARROW / math.max(way:Length(), ARROW)) + MIDDLE
    arrow.LocalAngles = Vector3(0, 0, math.deg(math.atan(way.y, way.x)))
end

-- Names that would lie below those of the captain, or below the tabs, are left out.
local function showNames()
    local unit = camera.Height / Quillmark.UI.UIProxy.Instance:GetUIHeight()
    local middle, half = camera.Transform.Position.y, camera.Height / 2
    local head = Chart.won[1] and HEAD or HEAD + HINT
    for port, object in pairs(ports) do
        local name = object:Find("Name")
        local y = name.Position.y - middle
        name.Owner.Active = port.isFound == true and y < half - head * unit and y > FOOT * unit - half
    end
end

-- What depends on the size of the view.
local function fit()
    if camera.Shape ~= shape then
        shape = camera.Shape
        Water.fill(ChartCamera.widest())
    end
    if camera.Height == height then return end
    height = camera.Height
    local scale = Vector3(1, 1, 1) * (height * shape ^ 0.5 * NAMES)
    for _, port in pairs(ports) do port:Find("Name").LocalScale = scale end
end

-- Ports of ours have a lighthouse, which lifts the fog around them.
local function light(port)
    if not port.isOurs then return end
    local lamp = MistyLogic.Instance:GetMistyRevealer()
    lamp:SetPosition(placeOf(port.x, port.y))
    lamp:SetRadius(Chart.SIGHT)
    lamp:SetIsValid(true)
    MistyCore.AddRevealer(lamp)
end

local function layFog()
    local seen = {}
    for i, square in ipairs(Chart.seen) do seen[i] = placeOf(Chart.middleOf(square)) end
    local fog, middle = MistyLogic.Instance, placeOf(Sea.MIDDLE, Sea.MIDDLE)
    fog:Init(nil, chart, "Chart/Fog.objtpl", middle, Sea.WIDTH, Sea.HEIGHT, 1, Chart.SIGHT, seen)
    fleet.Owner:Get(Quillmark.Game.Adventure.CharactorRadius).Radius = Chart.SIGHT
    fog:AddCharactor(fleet.Owner)
    for _, port in ipairs(Sea.ports) do light(port) end
end

-- The field that a tap there means: a port's name stands for the port.
local function fieldAt(place)
    for port, object in pairs(ports) do
        local name = object:Find("Name/Text")
        local point = name:PointFromWorld(place)
        local isMeant = name.Owner.IsActiveInScene and name.Rect:Contains(Engine.Vector2(point.x, point.y))
        if isMeant then return port.x, port.y end
    end
    return Sea.fieldAt(place.x, place.y)
end

-- `onTap` gets the field.
function ChartView.open(holder, onTap)
    section = holder
    Harbour.rest(true)
    chart = ResourceManager.AssetManager.instance:SyncLoadObj("Chart/Chart.objtpl").Transform
    camera, fleet = chart:Find("Camera").Owner:Get(Engine.Camera), chart:Find("Land/Fleet")
    for _, isle in ipairs(Sea.isles) do add(isle, "Isle") end
    ports, shape, height, course = {}, nil, nil, nil
    for _, port in ipairs(Sea.ports) do
        ports[port] = add(port, "Port")
        ports[port].Owner.Name = port.name.en
        showPort(port)
    end
    layFog()
    Water.open(chart:Find("Water").Owner)
    Course.open(chart:Find("Course").Owner)
    Course.show(Chart.way)
    ChartCamera.open(camera, placeOf(Chart.x, Chart.y), function(place) onTap(fieldAt(place)) end)
    eventManager:AddListener("course", ChartView, function() Course.show(Chart.way) end)
    eventManager:AddListener("found", ChartView, function(port)
        showPort(port)
        SoundManager.Instance:PlayAudioDesSceneObj("Bell", ports[port].Owner)
    end)
    eventManager:AddListener("won", ChartView, function(port)
        showPort(port)
        light(port)
    end)
    eventManager:AddListener("language", ChartView, function()
        for _, port in ipairs(Sea.ports) do showPort(port) end
    end)
    ChartView.update(0)
end

function ChartView.close()
    eventManager:RemoveListeners(ChartView)
    ChartCamera.close()
    MistyLogic.Instance:Dispose()
    ResourceManager.AssetManager.instance:DestroyObj(chart.Owner)
    chart = nil
    Harbour.rest(false)
end

function ChartView.update(seconds)
    if not chart then return end
    showFleet(seconds)
    showArrow()
    ChartCamera.update(seconds, fleet.LocalPosition)
    fit()
    showNames()
    Water.show(camera.Transform.Position)
    MistyLogic.Instance:Update(seconds)
end

return ChartView
