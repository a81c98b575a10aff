-- The ship's cat: she strolls over the planks, sits down and washes. When she is tapped, she looks up and meows.
local Walk = require("Game.Walk")

local Cat = {}
Cat.__index = Cat

local PACE = 0.45 -- units a second, as her pictures walk

function Cat.new(quay, camera)
    local object = ResourceManager.AssetManager.instance:SyncLoadObj("Scene/Cat.objtpl", quay)
    local self = setmetatable({ quay = quay, body = object.Transform, rest = 3 }, Cat)
    self.body.LocalPosition = Engine.Vector3(-1.2, 0, 0.9)
    self.figure = object:GetBelow(Quillmark.Public.SpriteAnim)
    self.billboard = object:GetBelow(Quillmark.Framework.SpriteAsset.SpriteBillboard)
    self.billboard.LookAtCamera = camera
    object.Active = false -- her shadow would be there before her
    self.figure:PreloadAllAnimAsset(function() self.isDrawn = true end) -- perhaps only when the quay has been left
    return self
end

function Cat:meow()
    self.goal, self.rest = nil, 4
    self.figure:Play("meow", function() self.figure:Play("sit") end)
    SoundManager.Instance:PlayAudio("Meow")
end

function Cat:update(seconds)
    if self.isDrawn then self.body.Owner.Active, self.isDrawn = true, false end
    if self.goal then
        if Walk.go(self.body, self.goal, PACE, seconds) then
            self.goal, self.rest = nil, math.random(3, 6)
            self.figure:Play("sit")
        end
        local forward = self.body.Forward
        self.billboard:SetDirection(Engine.Vector2(forward.x, forward.z))
        return
    end
    self.rest = self.rest - seconds
    if self.rest > 0 then return end
    if math.random(3) == 1 then
        self.rest = 4
        self.figure:Play("wash")
    else
        self.goal = self.quay:PointToWorld(Engine.Vector3(math.random() * 6 - 3, 0, math.random() * 2.4 - 0.8))
        self.figure:Play("walk")
    end
end

return Cat
