-- A sailor on the quay: he walks to and fro, looks out to sea, and greets his captain.
local Walk = require("Game.Walk")

local Sailor = {}
Sailor.__index = Sailor

local PACE = 1            -- units a second, as his clip walks
local NEAR = 1.4          -- from there he greets
local SMILE, FROWN = 1, 2 -- of the model's shape keys, which begin with 0

local function makeFace(renderer)
    local face = Quillmark.Framework.FacialAnimationController(renderer)
    face:AddFacialAmination("smile", SMILE, 0, 0.3, 0, 2.5, 100, 0.6, 0, 1, 0)
    face:AddFacialAmination("frown", FROWN, 0, 0.4, 0, 1e6, 100, 0, 0, 1, 0)
    face:AddFacialAmination("relax", FROWN, 0, 0, 100, 0, 100, 0.6, 0, 1, 0)
    return face
end

-- The place has the name of his look. Below it are those between which he walks; they face what he looks at there.
function Sailor.new(place)
    local objects = ResourceManager.AssetManager.instance
    local object = objects:SyncLoadObj("Scene/Sailor.objtpl", place)
    local model = objects:SyncLoadObj("Models/sailor.glb", object.Transform)
    object.Active = true
    local avatar = object:Get(Quillmark.Public.AvatarExtendedPublic)
    avatar:ReplacePredefinedMaterial(place.Name)

    local self = setmetatable({ isWorried = false, isThin = false }, Sailor)
    self.body, self.avatar = object.Transform, avatar
    self.clips = model:Get(Engine.Animation)
    self.face = makeFace(model:GetBelow(Engine.SkinnedRenderer))
    self.clips:Find("Greet").Layer = 1
    self.view, self.otherView = table.unpack(place.Children)
    self.body.Position = self.view.Position
    self:lookOut()
    return self
end

function Sailor:lookOut()
    self.goal = nil
    self.way = self.view.Forward
    self.rest = math.random(4, 9) -- seconds
    self.clips:CrossFade("Look", 0.4)
end

function Sailor:greet(captain)
    self.goal = nil
    self.way = captain.Position - self.body.Position
    self.rest = 3
    self.clips:CrossFade("Idle", 0.3)
    self.clips:CrossFade("Greet", 0.2)
    if not self.isWorried then
        self.face:Stop()
        self.face:Play("smile")
    end
end

-- While pirates lurk.
function Sailor:worry(isWorried)
    if self.isWorried == isWorried then return end
    self.isWorried = isWorried
    self.face:Play(isWorried and "frown" or "relax")
end

-- Whoever stands between the camera and the captain is seen through.
function Sailor:fade(eye, captain)
    if self.isFading then return end
    local way, place = captain.Position - eye, self.body.Position - eye
    local part = (way.x * place.x + way.z * place.z) / (way.x ^ 2 + way.z ^ 2)
    local aside = math.abs(way.x * place.z - way.z * place.x) / way:Length()
    local isInWay = part > 0 and part < 1 and aside < 0.7
    if isInWay == self.isThin then return end
    self.isThin, self.isFading = isInWay, true
    self.avatar:AlphaTransitTo(isInWay and 0.25 or 1, 0.25, function() self.isFading = false end)
end

function Sailor:update(seconds, captain)
    self.face:Update(seconds)
    local wasNear = self.isNear
    self.isNear = self.body.Position:Distance(captain.Position) < NEAR
    if self.isNear and not wasNear then self:greet(captain) end

    if self.goal then
        if Walk.go(self.body, self.goal, PACE, seconds) then self:lookOut() end
        return
    end
    Walk.turn(self.body, self.way, seconds)
    self.rest = self.rest - seconds
    if self.rest > 0 then return end
    self.view, self.otherView = self.otherView, self.view
    self.goal = self.view.Position
    self.clips:CrossFade("Walk", 0.2)
end

return Sailor
