-- The quay, where the captain takes a walk: a small world in three dimensions. Scene/Quay.objtpl is what it looks like.
local UIEventListener = Quillmark.Lua.UIEventListener

local Quay = {}

local PACE = 1   -- units a second, as his clip walks
local TURN = 300 -- degrees a second

local quay, captain, walker, clips -- while it is open
local goal                         -- where he walks to

-- Where the ground is under a point of the screen.
local function groundAt(point)
    local camera = quay:Find("Camera").Owner:Get(Engine.Camera)
    local eye = camera.Transform.Position
    return Engine.Physics.Cast(Engine.Ray(eye, camera:ScreenToWorld(Engine.Vector3(point.x, point.y, 1)) - eye)).Point
end

function Quay.open()
    local objects = ResourceManager.AssetManager.instance
    quay = objects:SyncLoadObj("Scene/Quay.objtpl").Transform
    captain = quay:Find("Captain")
    walker = captain.Owner:Get(Engine.CharacterController)
    objects:SyncLoadObj("Models/quay.glb", quay)
    clips = objects:SyncLoadObj("Models/captain.glb", captain):Get(Engine.Animation)
    clips:Find("Wave").Layer = 1 -- also while he walks

    UIEventListener.Get(captain.Owner).onClick = function() clips:CrossFade("Wave", 0.2) end
    UIEventListener.Get(quay:Find("Ground").Owner).onClickPosition = function(_, event)
        if not goal then clips:CrossFade("Walk", 0.2) end
        goal = groundAt(event.Position)
    end
end

function Quay.close()
    ResourceManager.AssetManager.instance:DestroyObj(quay.Owner)
    quay, goal = nil, nil
end

function Quay.update(seconds)
    if not goal then return end
    local way = goal - captain.Position
    local distance = (way.x ^ 2 + way.z ^ 2) ^ 0.5
    local heading = captain.LocalAngles.y
    local turn = (math.deg(math.atan(way.x, way.z)) - heading + 180) % 360 - 180
    captain.LocalAngles = Engine.Vector3(0, heading + math.max(-TURN * seconds, math.min(TURN * seconds, turn)), 0)

    local touch = walker:Move(Engine.Vector3(way.x, 0, way.z) * (math.min(PACE * seconds, distance) / distance))
    if touch.Sides or distance < 0.05 then
        goal = nil
        clips:CrossFade("Idle", 0.3)
    end
end

return Quay
