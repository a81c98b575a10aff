-- The quay, where the captain takes a walk: a small world in three dimensions. Scene/Quay.objtpl is what it looks like.
local Account = require("Game.Account")
local Bottles = require("Game.Bottles")
local Cat = require("Game.Cat")
local Day = require("Game.Day")
local Pirates = require("Game.Pirates")
local Ranks = require("Game.Ranks")
local Sailor = require("Game.Sailor")
local Tables = require("Framework.Tables")
local View = require("Game.View")
local Walk = require("Game.Walk")
local CaptainPage = require("UI.CaptainPage")

local Input = Engine.Input
local UIEventListener = Quillmark.Lua.UIEventListener

local Quay = {}

local PACE = 1.5             -- units a second
local WIDE, DEEP = 3.6, 1.6  -- how far the captain can go from the middle
local HOLD = 0.5             -- seconds, to see who somebody is
local LOOKS = 7              -- of captains, in the model's texture

local quay, captain, clips, steps, camera, sailors, cat, glass -- while it is open
local goal                                       -- where the captain walks to
local walks, isSteered = false, false
local stickX, stickY                             -- where the stick points, while it is pushed
local taps                                       -- what a tap does, by the object that it meets

-- The stick of UI/Objtpls/QuaySection.objtpl calls this in each physics step.
TGame = {}
function TGame:joyStickFace(x, y)
    stickX, stickY = x, y
end

local function tap(point)
    local eye = camera.Transform.Position
    local way = camera:ScreenToWorld(Engine.Vector3(point.x, point.y, 1)) - eye
    local hit = Engine.Physics.Cast(Engine.Ray(eye, way))
    local act = hit.Collider and taps[hit.Collider.Owner]
    if act then act(hit.Point) end
end

-- As near to that place as the edges allow.
local function go(place)
    local middle = quay.Position
    local way = place - middle
    local x, z = math.max(-WIDE, math.min(WIDE, way.x)), math.max(-DEEP, math.min(DEEP, way.z))
    goal = middle + Engine.Vector3(x, 0, z)
end

-- The stick and the keys steer the captain as the camera sees it: he goes to a place just ahead of him.
local function steer()
    local x, y = stickX, stickY
    if not x then x, y = Input.Axis("Horizontal"), Input.Axis("Vertical") end
    local wasSteered = isSteered
    isSteered = (x ~= 0 or y ~= 0) and View.isFree()
    if isSteered then
        local right = camera.Transform.Right
        local forward = Engine.Vector3(-right.z, 0, right.x)
        go(captain.Position + (right * x + forward * y) * 0.5)
    elseif wasSteered then
        goal = nil
    end
end

local function wave()
    clips:CrossFade("Wave", 0.2)
    for _, sailor in ipairs(sailors) do sailor:greet(captain) end
end

local function showWhenHeld(body, look)
    local listener = UIEventListener.Get(body.Owner)
    listener.durationThreshold = HOLD
    listener.onLongPress = function()
        if View.isTurning then return end
        local one = Tables.Crew:find("look", look)[1]
        CaptainPage.open({ number = Ranks.count + one.id, name = one.name, portrait = one.picture })
    end
end

local function lookForPirates()
    for _, sailor in ipairs(sailors) do sailor:worry(Pirates.lurk()) end
end

-- The captain whom the player has chosen: the texture has the colours of all by their ids, one above the other.
local function dress(model)
    local place = (Account.portrait.id - 1) / LOOKS
    model:GetBelow(Engine.SkinnedRenderer).Material.Vectors._MainTex_ST = Engine.Vector4(1, 1, 0, place)
end

-- The lantern, the tavern behind the camera, and the moths between them.
local function light(isDark)
    quay:Find("Lantern").Owner.Active = isDark
    glass.Colors._Emission = isDark and Engine.Color(1, 0.85, 0.54) or Engine.Color(0.55, 0.62, 0.66)
end

function Quay.open()
    local objects = ResourceManager.AssetManager.instance
    quay = objects:SyncLoadObj("Scene/Quay.objtpl").Transform
    captain = quay:Find("Captain")
    glass = objects:SyncLoadObj("Models/quay.glb", quay):GetBelow(Engine.MeshRenderer).MoreMaterials[1]
    local model = objects:SyncLoadObj("Models/captain.glb", captain)
    dress(model)
    clips = model:Get(Engine.Animation)
    clips:Find("Wave").Layer = 1 -- also while he walks
    clips:Find("Walk").Speed = PACE
    steps = captain.Owner:Get(Engine.Animation)
    steps:Find("steps").Speed = PACE
    camera = quay:Find("Camera").Owner:Get(Engine.Camera)
    View.open(quay, tap)

    taps = {
        [captain.Owner] = wave,
        [quay:Find("Ground").Owner] = go,
    }
    sailors = {}
    for i, place in ipairs(quay:Find("Sailors").Children) do
        local sailor = Sailor.new(place)
        taps[sailor.body.Owner] = function() go(sailor.body.Position) end
        showWhenHeld(sailor.body, place.Name)
        sailors[i] = sailor
    end
    cat = Cat.new(quay, camera)
    taps[cat.body.Owner] = function() cat:meow() end
    showWhenHeld(cat.body, "Cat")
    Bottles.open(quay, taps)
    lookForPirates()
    eventManager:AddListener("pirates", Quay, lookForPirates)
    light(Day.isDark())
    eventManager:AddListener("dark", Quay, light)
end

function Quay.close()
    eventManager:RemoveListeners(Quay)
    View.close()
    Bottles.close()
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
    Bottles.update(seconds)
    View.update(seconds)
    steer()
    if goal and Walk.go(captain, goal, PACE, seconds) then goal = nil end
    if walks ~= (goal ~= nil) then
        walks = not walks
        clips:CrossFade(walks and "Walk" or "Idle", 0.25)
        if walks then steps:Play() else steps:Stop() end
    end
end

return Quay
