-- How players look round the quay: a swipe turns the camera about the captain, two fingers or the wheel take it nearer.
-- It follows them softly, and so glides on a little when they let go. A finger that does neither taps.
local Harbour = require("Game.Harbour")

local LuaInputHelper = Quillmark.GD.Lua.LuaInputHelper

local View = { isTurning = false }

local TURN = 220                    -- degrees for a swipe over the whole screen
local NEAREST, FARTHEST = 0.55, 1.6 -- times as far away as in Scene/Quay.objtpl
local FOLLOW = 8                    -- the higher, the less softly

local orbit, arm, behind
local angle, distance         -- as it is
local nextAngle, nextDistance -- as players want it

local function show()
    orbit.X = angle
    orbit.Offset = arm * distance
    Harbour.look(angle)
    behind.LocalPosition = Engine.Vector3((angle % 360 < 180 and 180 or -180) * Harbour.DEGREE, 0, 0)
end

function View.open(quay, onTap)
    orbit, behind = quay:Find("View").Owner:Get(Engine.OrbitCamera), quay:Find("Bay/Behind")
    arm = orbit.Offset
    angle, distance, nextAngle, nextDistance = 0, 1, 0, 1
    show()
    LuaInputHelper.RegisterInput({
        freeClickUp = function(_, point, isOverPage)
            if not isOverPage and View.isFree() then onTap(point) end
        end,
        freeDragBegin = function(_, _, isOverPage) View.isTurning = not isOverPage end,
        freeDragMove = function(_, _, way)
            if View.isTurning and View.isFree() then
                nextAngle = nextAngle + way.x / Engine.Screen.Width() * TURN
            end
        end,
        freeDragEnd = function() View.isTurning = false end,
        zoom = function(_, _, apart)
            if not View.isFree() then return end
            local factor = math.exp(-2 * apart / Engine.Screen.Height())
            nextDistance = math.max(NEAREST, math.min(FARTHEST, nextDistance * factor))
        end,
    })
end

function View.close()
    LuaInputHelper.Clear() -- nobody else listens to it
    View.isTurning = false
    Harbour.lookBack()
end

-- Whether no page lies over the quay, or over the chart: there is nothing in the middle of the screen then.
function View.isFree()
    local middle = Engine.Vector2(Engine.Screen.Width(), Engine.Screen.Height()) * 0.5
    return Engine.EventSystem.Current() ~= nil and #Engine.EventSystem.Hits(middle) == 0
end

function View.update(seconds)
    local turn, way = nextAngle - angle, nextDistance - distance
    if math.abs(turn) < 0.01 and math.abs(way) < 0.001 then return end
    local part = 1 - math.exp(-FOLLOW * seconds)
    angle, distance = angle + turn * part, distance + way * part
    show()
end

return View
