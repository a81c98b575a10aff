-- The bay while pirates or their treasure are in it: Scene/Bay.objtpl is what it looks like. A tap on the ship fires the
-- harbour's cannon, one on the chest opens it. A hand shows that until it is done.
local Harbour = require("Game.Harbour")
local Pirates = require("Game.Pirates")
local openPage = require("Framework.Pages").open
local EffectExtended = Quillmark.Public.EffectExtendedPublic
local UIEventListener = Quillmark.Lua.UIEventListener
local objects = ResourceManager.AssetManager.instance

local Bay = {}

local FAREWELL = 10 -- seconds that a ship takes to sail away

local bay, clips, ship, life, flight -- while there is something to see
local hits = 0                       -- until the ship sinks, as it was last shown

local function show(name, place)
    local object = objects:SyncLoadObj("Effect/" .. name .. ".objtpl")
    local effect = object:Get(EffectExtended)
    effect.Position = place
    effect:Play(function() objects:DestroyObj(object) end)
end

local function sound(name, place)
    SoundManager.Instance:PlayAudioDesSceneObj(name, place.Owner)
end

local function fire()
    if not Pirates.lurk() or flight.Owner.Active then return end
    local cannon = bay:Find("Fort/Battery/Cannon")
    local from, to = cannon:Find("Mouth").Position, ship:Find("Side").Position
    show("Shot", from)
    sound("Cannon", cannon)
    cannon.Owner:Get(Quillmark.UI.TweenPosition):PlayLogic(true, "", true)
    flight.Owner.Active = true
    local way = flight.Owner:Get(Quillmark.UI.TweenCurve)
    way.from, way.to = from, to
    way:SetOnFinished(function()
        flight.Owner.Active = false
        show("Hit", to)
        sound("Hit", ship)
        Pirates.hit()
    end)
    way:PlayLogic(true, "", true)
end

-- The cannon stands in the corner, and the pirates lie left of the captain's own ship, or right of it in a narrow view.
local function findPlaces()
    if not bay then return end
    local x, y, width = Harbour.edges()
    local fort, lair = bay:Find("Fort"), bay:Find("Lair")
    fort.LocalPosition = Engine.Vector3(x, y, fort.LocalPosition.z)
    local side = width > 12 and math.min(x + 4.4, -5.2) or x + width - 0.9
    lair.LocalPosition = Engine.Vector3(side, lair.LocalPosition.y, lair.LocalPosition.z)
end

local function close()
    if bay then objects:DestroyObj(bay.Owner) end
    bay = nil
end

local function open()
    close()
    bay = objects:SyncLoadObj("Scene/Bay.objtpl").Transform
    clips = bay.Owner:Get(Engine.Animation)
    clips:Find("hit").Layer = 1 -- also while she comes
    ship, flight = bay:Find("Lair/Ship"), bay:Find("Flight/Ball")
    life = ship:Find("Bar/Life").Owner:Get(Quillmark.Framework.UI.LifebarMesh)
    clips:CallLater(findPlaces, 0, 0.3) -- windows change their size
    UIEventListener.Get(ship.Owner).onClick = fire
    UIEventListener.Get(bay:Find("Lair/Chest").Owner).onClick = function()
        openPage("ChestPage", nil, Quillmark.UI.EUILay.PLOT)
    end
end

local function sink()
    clips:Play("sink")
    show("Sinking", ship.Position)
    sound("Sinking", ship)
end

local function leave()
    clips:Play("leave")
    local left = bay
    clips:CallLater(function()
        if bay == left then close() end -- the next ones may have come at that very moment
    end, FAREWELL)
end

eventManager:AddListener("pirates", Bay, function()
    local before = hits
    hits = Pirates.hits
    if before == 0 then
        if hits > 0 then open() else close() end -- or the chest is taken
        return
    end
    if hits == before then return end -- it was the chest of others, from the sea chart
    ship:Find("Hand").Owner.Active = false
    if hits == 0 and Pirates.chest == 0 then return leave() end
    bay:Find("Lair/Chest/Hand").Owner.Active = hits == 0
    life:SetLifeVaule(hits / Pirates.HITS)
    clips:Play("hit")
    if hits == 0 then sink() end
end)

return Bay
