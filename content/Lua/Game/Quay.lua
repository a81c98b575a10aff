-- The quay, where the captain takes a walk: a small world in three dimensions. Scene/Quay.objtpl is what it looks like.
local Cat = require("Game.Cat")
local Pirates = require("Game.Pirates")
local Sailor = require("Game.Sailor")
local Walk = require("Game.Walk")

local UIEventListener = Quillmark.Lua.UIEventListener

local Quay = {}

local PACE = 1 -- units a second, as the captain's clip walks

local quay, captain, clips, sailors, cat -- while it is open
local goal                               -- where the captain walks to

-- Where the ground is under a point of the screen.
local function groundAt(point)
    local camera = quay:Find("Camera").Owner:Get(Engine.Camera)
    local eye = camera.Transform.Position
    return Engine.Physics.Cast(Engine.Ray(eye, camera:ScreenToWorld(Engine.Vector3(point.x, point.y, 1)) - eye)).Point
end

local function go(place)
    if not goal then clips:CrossFade("Walk", 0.2) end
    goal = place
end

local function wave()
    clips:CrossFade("Wave", 0.2)
    for _, sailor in ipairs(sailors) do sailor:greet(captain) end
end

local function lookForPirates()
    for _, sailor in ipairs(sailors) do sailor:worry(Pirates.lurk()) end
end

function Quay.open()
    local objects = ResourceManager.AssetManager.instance
    quay = objects:SyncLoadObj("Scene/Quay.objtpl").Transform
    captain = quay:Find("Captain")
    objects:SyncLoadObj("Models/quay.glb", quay)
    clips = objects:SyncLoadObj("Models/captain.glb", captain):Get(Engine.Animation)
    clips:Find("Wave").Layer = 1 -- also while he walks

    sailors = {}
    for i, place in ipairs(quay:Find("Sailors").Children) do
        local sailor = Sailor.new(place)
        UIEventListener.Get(sailor.body.Owner).onClick = function() go(sailor.body.Position) end
        sailors[i] = sailor
    end
    cat = Cat.new(quay, quay:Find("Camera").Owner:Get(Engine.Camera))
    lookForPirates()
    eventManager:AddListener("pirates", Quay, lookForPirates)

    UIEventListener.Get(captain.Owner).onClick = wave
    UIEventListener.Get(quay:Find("Ground").Owner).onClickPosition = function(_, event)
        go(groundAt(event.Position))
    end
end

function Quay.close()
    eventManager:RemoveListeners(Quay)
    ResourceManager.AssetManager.instance:DestroyObj(quay.Owner)
    quay, goal = nil, nil
end

function Quay.update(seconds)
    if not quay then return end
    for _, sailor in ipairs(sailors) do sailor:update(seconds, captain) end
    cat:update(seconds)
    if goal and Walk.go(captain, goal, PACE, seconds) then
        goal = nil
        clips:CrossFade("Idle", 0.3)
    end
end

return Quay
