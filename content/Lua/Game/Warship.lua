-- A ship of a battle. The scene has a place for her, named like her model, and there the hero who commands her.
local AssetMgr = Quillmark.Framework.AssetManager.AssetMgr
local audio = Quillmark.Game.Shared.AudioMgr.Instance
local objects = ResourceManager.AssetManager.instance

local Warship = {}
Warship.__index = Warship

local RANGE = 40  -- units that a broadside flies by Battle/Take 001.anim
local HULL = 12   -- hits that one of the captain's ships could take: more than there are
local CROWD = 20  -- units that she shoots farther rather than at whom another one aims
local BURNS = 0.7 -- of a pirate's life: with less, she is on fire
local SINKS = 4   -- seconds, as her clip has it
local LAYER = 9   -- of what throws shadows on the sea, as Battle/Battle.objtpl has it

-- The light of the pirates' shots. That of the captain's is golden, as Battle/Ship.objtpl has it.
local EERIE = Engine.Gradient({
    Engine.GradientKey(0, Engine.Color(0.3, 1, 0.6)), Engine.GradientKey(1, Engine.Color(0.2, 0.8, 0.7, 0)),
})

-- Light shines through her sails, and out of her windows at night. Her lanterns tell whose she is: they colour her sails.
local function dress(model)
    local function take(part, look)
        local material = AssetMgr.GetAssetMaterial(("Models/%s.glb[%s]"):format(model, part))
        material.Shader = AssetMgr.GetAssetMaterial(look).Shader
        return material
    end
    take("Sails", "Models/cloth.mat").Colors._Emission = take("Light", "Models/window.mat").Colors._Emission
end

-- What events of the clip "Take 001" sound like, and from where.
local function hear(volley, onHit)
    local events = volley.Owner:Get(Quillmark.Framework.UI.AnimationCustomEvt)
    for event, place in pairs({ Broadside = volley, FarHit = volley:Find("Balls") }) do
        events:RegisterEvtListener(event, function() audio:EmitAudioOn(event, place) end)
    end
    events:RegisterEvtListener("FarHit", onHit)
end

-- She isn't below her hero, who is switched off when he has lost.
function Warship.new(place)
    local ship = objects:SyncLoadObj("Battle/Ship.objtpl", place).Transform
    local function effect(name) return ship:Find(name).Owner:Get(Engine.ParticleSystem) end

    dress(place.Name)
    local hero = place:Find("Hero").Owner:Get(BattleHero)
    local model = objects:SyncLoadObj("Models/" .. place.Name .. ".glb", ship)
    for _, part in ipairs(model:GetAllBelow(Engine.LitRenderer)) do part.Owner.Layer = LAYER end
    hero.animation = model:Get(Engine.Animation)
    hero.missile = ship:Find("Volley").Owner:Get(Missile)
    hero.attackEffect = effect("Broadside")
    local isPirate = hero.attackCount ~= nil
    if isPirate then
        hero.dieEffect = effect("Grave")
        ship:Find("Volley/Balls").Owner:Get(Engine.TrailRenderer).Colors = EERIE
    end
    local self = setmetatable({
        place = place, home = place.LocalPosition, hero = hero, isPirate = isPirate, fire = effect("Fire"),
        mast = model.Transform:Find("Body/Mast"),
        life = 1,    -- what is left of it
        hunters = 0, -- that aim at her
    }, Warship)
    hear(ship:Find("Volley"), function() self.target:suffer() end)
    return self
end

-- To the middle of her fleet, from 0, where she belongs, to 1.
function Warship:close(part)
    local x, z = self.home.x, self.home.z
    self.place.LocalPosition = Engine.Vector3(x * (1 - 0.35 * part), 0, z + 0.5 * math.abs(x) * part)
end

function Warship:distance(other)
    local way = other.place.Position - self.place.Position
    return math.sqrt(way.x * way.x + way.z * way.z)
end

-- Pirates go down after their last broadside, however many have hit them.
function Warship:suffer()
    if self.isLost then return end
    local hero = self.hero
    self.life = self.isPirate and 1 - hero.attackCount / (hero.attackCountToDie + 1) or self.life - 1 / HULL
end

-- At one who is near and still afloat, once her last shots have arrived.
function Warship:aim(others)
    if self.hero.missile.animation:IsPlaying("") then return end
    if self.target then self.target.hunters = self.target.hunters - 1 end
    local target, least
    for _, other in ipairs(others) do
        local way = self:distance(other) + CROWD * other.hunters
        if not other.isLost and (not least or way < least) then target, least = other, way end
    end
    self.target = target
    if not target then return end
    target.hunters = target.hunters + 1
    local guns, place = self.hero.missile.Transform, target.place.Position
    guns:LookAt(Engine.Vector3(place.x, guns.Position.y, place.z))
    guns.LocalScale = Engine.Vector3(1, 1, 1) * (self:distance(target) / RANGE / self.place.LocalScale.x)
end

function Warship:sink()
    self.isLost, self.life = true, 0
    self.fire:Stop()
    local clips = self.hero.animation
    clips:Play("Sink")
    clips:CallLater(function() clips.Owner.Active = false end, SINKS)
    SoundManager.Instance:PlayAudioDesSceneObj("Sinking", self.place.Owner)
end

-- With all guns, and nothing in them.
function Warship:salute()
    local hero = self.hero
    hero:PlayAction("Attack", nil)
    hero:CallLater(function()
        hero.attackEffect:Play()
        audio:EmitAudioOn("Broadside", self.place)
    end, hero.attackDelayTime)
end

-- Now and then during the battle.
function Warship:update(others)
    self:aim(others)
    if not self.isPirate or self.isLost then return end
    if self.life < BURNS and not self.isBurning then
        self.isBurning = true
        self.fire:Play()
    end
    if self.hero.isDead and not self.hero.Owner.Active then self:sink() end
end

return Warship
