-- How players look about the chart: a finger drags it, and it glides on a little; two fingers or the wheel take it
-- nearer. At its edges it gives way, and comes back softly. Until somebody drags it, it stays with the fleet.
local Sea = require("Game.Sea")
local View = require("Game.View")

local LuaInputHelper = Quillmark.GD.Lua.LuaInputHelper
local Screen, Vector3 = Engine.Screen, Engine.Vector3

local ChartCamera = {}

local NEAREST, FARTHEST = 14, 38 -- units that one would see each way on a square screen
local SOFT = 0.12                -- seconds in which it does a good half of what it has to
local GLIDE = 0.35               -- the same, to stand still
local CALM = 3                   -- units a second: from there on it glides
local ZOOM = 2.5                 -- how much nearer fingers take it that part by the height of the screen
local EDGE = 4                   -- units beyond which it gives way
local ABOVE = Vector3(0, 4.1, 0) -- from the fleet to the middle: players see the port before which it lies

local camera
local place      -- in the middle
local isWithFleet
local size = 28
local nextSize   -- as players want it
local pinched    -- the point that stays where it is, in pixels from the middle
local way, speed -- of the finger since the last frame, in pixels; of the view, in units a second
local isHeld
local isStopped  -- by a finger that means nothing else

local function zoom(_, point, apart)
    if not View.isFree() then return end
    nextSize = math.max(NEAREST, math.min(FARTHEST, nextSize * math.exp(-ZOOM * apart / Screen.Height())))
    pinched = Vector3(point.x - Screen.Width() / 2, point.y - Screen.Height() / 2, 0)
end

local function show()
    camera.Height = size / camera.Shape ^ 0.5
    camera.Transform.Position = Vector3(place.x, place.y, camera.Transform.Position.z)
end

function ChartCamera.open(eye, start, onTap)
    camera, place = eye, start + ABOVE
    nextSize, pinched, way, isHeld = size, Vector3(), Vector3(), false
    ChartCamera.follow()
    LuaInputHelper.RegisterInput({
        freeClickDown = function()
            isStopped = speed:Length() > CALM
            speed = Vector3()
        end,
        freeClickUp = function(_, point, isOverPage)
            if isOverPage or isStopped or not View.isFree() then return end
            onTap(camera:ScreenToWorld(Vector3(point.x, point.y, 0)))
        end,
        freeDragBegin = function(_, _, isOverPage)
            isHeld = not isOverPage and View.isFree()
            isWithFleet = isWithFleet and not isHeld
        end,
        freeDragMove = function(_, _, moved) way = way - Vector3(moved.x, moved.y, 0) end,
        freeDragEnd = function() isHeld = false end,
        zoom = zoom,
    })
    show()
end

-- Stays with the fleet until somebody looks elsewhere.
function ChartCamera.follow()
    isWithFleet, speed = true, Vector3()
end

function ChartCamera.close()
    LuaInputHelper.Clear() -- nobody else listens to it
end

-- The width and height of what one sees from farthest away.
function ChartCamera.widest()
    local root = camera.Shape ^ 0.5
    return FARTHEST * root, FARTHEST / root
end

-- The nearest place that may be in the middle, if so much of the sea's edges stays out of view.
local function bound(wanted, edge)
    local function within(number, middle, most) return math.max(middle - most, math.min(middle + most, number)) end
    local middle = Sea.placeOf(Sea.MIDDLE, Sea.MIDDLE)
    return Vector3(
        within(wanted.x, middle, (Sea.WIDTH - camera.Height * camera.Shape) / 2 - 2 * edge),
        within(wanted.y, 0, (Sea.HEIGHT - camera.Height) / 2 - edge), 0)
end

function ChartCamera.update(seconds, fleet)
    if seconds <= 0 then return end
    local part = 1 - math.exp(-seconds / SOFT)
    local unit = camera.Height / Screen.Height() -- that a pixel shows
    if isHeld then
        place = place + way * unit
        speed = speed + (way * (unit / seconds) - speed) * part
    elseif isWithFleet then
        place = place + (bound(fleet + ABOVE, EDGE) - place) * part
    else
        place = place + speed * seconds
        speed = speed * math.exp(-seconds / GLIDE)
    end
    way = Vector3()

    local newSize = size + (nextSize - size) * part
    if not isWithFleet then place = place + pinched * (unit * (1 - newSize / size)) end
    size = newSize
    place = bound(place + (bound(place, EDGE) - place) * part, 0)
    show()
end

return ChartCamera
