-- The quay, where the captain takes a walk: a small world in three dimensions. Scene/Quay.objtpl is what it looks like.
local Cat = require("Game.Cat")
local Pirates = require("Game.Pirates")
local Sailor = require("Game.Sailor")
local View = require("Game.View")
local Walk = require("Game.Walk")
local meet = require("UI.CaptainPage").open

local Input = Engine.Input
local UIEventListener = Quillmark.Lua.UIEventListener

local Quay = {}

local PACE = 1.5              -- units a second
local WIDE, DEEP = 3.7, 1.75  -- how far he can go from the middle
local HOLD = 0.5              -- seconds, to see who somebody is

local quay, captain, clips, camera, sailors, cat -- while it is open
local goal                                       -- where the captain walks to
local walks, isSteered = false, false
local stickX, stickY                             -- where the stick points, while it is pushed

-- What sticks call in each physics step: Objtpls/QuaySection.objtpl has one.
TGame = {}
function TGame:joyStickFace(x, y)
    stickX, stickY = x, y
end

-- Where the ground is under a point of the screen.
local function groundAt(point)
    local eye = camera.Transform.Position
    return Engine.Physics.Cast(Engine.Ray(eye, camera:ScreenToWorld(Engine.Vector3(point.x, point.y, 1)) - eye)).Point
end

-- The stick and the keys steer him as the camera sees it.
local function steer()
    local x, y = stickX, stickY
    if not x then x, y = Input.Axis("Horizontal"), Input.Axis("Vertical") end
    local wasSteered = isSteered
    isSteered = (x ~= 0 or y ~= 0) and View.isFree()
    if isSteered then
        local right, middle = camera.Transform.Right, quay.Position
        local ahead = captain.Position - middle + (right * x + Engine.Vector3(-right.z, 0, right.x) * y) * 0.5
        goal = middle + Engine.Vector3(math.max(-WIDE, math.min(WIDE, ahead.x)), 0, math.max(-DEEP, math.min(DEEP, ahead.z)))
    elseif wasSteered then
        goal = nil
    end
end

local function wave()
    clips:CrossFade("Wave", 0.2)
    for _, sailor in ipairs(sailors) do sailor:greet(captain) end
end

-- A tap is none if the finger has turned the camera.
local function onTap(body, act)
    UIEventListener.Get(body.Owner).onClickPosition = function(_, event)
        if not event.IsDragging then act(event.Position) end
    end
end

local function onHold(body, person)
    local listener = UIEventListener.Get(body.Owner)
    listener.durationThreshold = HOLD
    listener.onLongPress = function()
        if not View.isTurning then meet(person) end
    end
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
    clips:Find("Walk").Speed = PACE
    camera = quay:Find("Camera").Owner:Get(Engine.Camera)
    View.open(quay)

    sailors = {}
    for i, place in ipairs(quay:Find("Sailors").Children) do
        local sailor = Sailor.new(place)
        onTap(sailor.body, function() goal = sailor.body.Position end)
        onHold(sailor.body, sailor.person)
        sailors[i] = sailor
    end
    cat = Cat.new(quay, camera)
    onTap(cat.body, function() cat:meow() end)
    onHold(cat.body, cat.person)
    lookForPirates()
    eventManager:AddListener("pirates", Quay, lookForPirates)

    onTap(captain, wave)
    onTap(quay:Find("Ground"), function(point) goal = groundAt(point) end)
end

function Quay.close()
    eventManager:RemoveListeners(Quay)
    View.close()
    ResourceManager.AssetManager.instance:DestroyObj(quay.Owner)
    quay, goal, stickX, stickY = nil, nil, nil, nil
    walks, isSteered = false, false
end

function Quay.update(seconds)
    if not quay then return end
    for _, sailor in ipairs(sailors) do
        sailor:update(seconds, captain)
        sailor:fade(camera.Transform.Position, captain)
    end
    cat:update(seconds)
    View.update(seconds)
    steer()
    if goal and Walk.go(captain, goal, PACE, seconds) then goal = nil end
    if walks ~= (goal ~= nil) then
        walks = not walks
        clips:CrossFade(walks and "Walk" or "Idle", 0.25)
    end
end

return Quay
