-- A sea battle that plays by itself. Battle/Battle.objtpl says who fights, when and where. UI/BattlePage.lua opens and
-- closes it.
local Company = require("Game.Company")
local Warship = require("Game.Warship")

local audio = Quillmark.Game.Shared.AudioMgr.Instance
local objects = ResourceManager.AssetManager.instance
local pages = Quillmark.UI.UIItemManager.Ins

local Battle = {
    NEEDS = { -- to be fetched before
        "Battle/Battle.objtpl", "Battle/Water.objtpl", "Battle/Ship.objtpl", "Battle/Bar.objtpl", "Sea/Sea.objtpl",
        "Models/flagship.glb", "Models/sloop.glb", "Models/pirate.glb", "Models/cloth.mat", "Models/window.mat",
    },
}

local SALUTE = 0.4 -- seconds from one ship's to the next one's

local battle, fleets -- while it is there
local resting        -- the cameras and pages that are switched off meanwhile, and how fast time goes

-- Whether it fills the screen. The rest of the game waits then.
function Battle.isOn()
    return battle ~= nil
end

-- What is out of sight needs no time to draw. It stays as late as it is.
local function rest()
    resting = { cameras = {}, pages = {}, lights = {}, speed = uNimbTimeline.instance.PlaySpeed }
    uNimbTimeline.instance.PlaySpeed = 0
    for _, body in ipairs({ uNimbSun.instance, uNimbMoon.instance }) do -- ships have shadows of their own
        resting.lights[body.Light] = body.Light.Shadow
        body.Light.Shadow = 0
    end
    for _, id in ipairs(pages.m_mainLayPageId) do
        local page = pages:GetPage(id).Owner
        if page.Active then table.insert(resting.pages, page) end
    end
    for _, page in ipairs(resting.pages) do page.Active = false end
    local screens, camera = Quillmark.UI.UIProxy.Instance:GetUICamera(), Engine.Camera.Main()
    while camera and camera ~= screens do
        camera.Enabled = false
        table.insert(resting.cameras, camera)
        camera = Engine.Camera.Main()
    end
end

-- Narrow screens show the battle from farther away, and the ships close together, one behind the other.
local function fit()
    local camera = battle:Find("View/Camera").Owner:Get(Engine.Camera)
    local narrow = math.max(0, math.min(1, 1.6 - camera.Shape))
    camera.FieldOfView = 36 + 18 * narrow
    camera.Transform.LocalPosition = Engine.Vector3(0, 18, -18) * narrow
    camera.Transform.LocalAngles = Engine.Vector3(9 * narrow, 0, 0)
    for _, fleet in ipairs(fleets) do
        for _, ship in ipairs(fleet) do ship:close(narrow) end
    end
end

-- Ships throw their shadows away from the sun, and at night from the moon; none while either rises or sets.
local function turnShadows()
    local shadows = battle:Find("View/Camera").Owner:Get(ShadowMapRenderer)
    local light = uNimbSun.instance.Transform
    if light.Forward.y > 0 then light = uNimbMoon.instance.Transform end
    shadows.lightTransform = light
    shadows.shadowOpacity = math.max(0, math.min(0.7, light.Forward.y * -5))
end

-- None of them looks like the next one.
local function turnIslets()
    for _, lane in ipairs({ "Left", "Right" }) do
        for i, islet in ipairs(battle:Find("Islets/" .. lane).Children) do
            islet.LocalAngles = Engine.Vector3(0, 130 * i, 0)
            islet.LocalScale = Engine.Vector3(1, 1, 1) * (1.2 - 0.25 * (i % 3))
        end
    end
end

local function update()
    if not battle then return end -- it was left in this very frame
    fit()
    turnShadows()
    for i, fleet in ipairs(fleets) do
        for _, ship in ipairs(fleet) do ship:update(fleets[3 - i]) end
    end
end

-- Returns both fleets. `onVictory` is called as soon as the last pirate goes down.
function Battle.open(onVictory)
    rest()
    audio:LoadBankAsync("Battle_bank")
    ShadowMapRenderer.textureSize = ShadowMapRenderer.Dimension.x512 -- the sea blurs them anyway
    battle = objects:SyncLoadObj("Battle/Battle.objtpl").Transform
    objects:SyncLoadObj("Sea/Sea.objtpl", battle)
    objects:SyncLoadObj("Battle/Water.objtpl", battle)
    fleets = { {}, {} }
    for i, name in ipairs({ "Captain", "Pirates" }) do
        for j, place in ipairs(battle:Find(name).Children) do fleets[i][j] = Warship.new(place) end
    end
    fit()
    turnShadows()
    battle.Owner.Active = true
    turnIslets()
    SoundManager.Instance:PlayMusic("Battle|Dusk")

    local manager = BattleManager.Instance
    manager:CallLater(update, 0, 0.2)
    EventManager.Instance:RegisterEvent(EventManager.EventType.BattleEnd, function()
        manager.startDelayTime = 1000 -- there is no next round
        manager:StartPlay()
        for i, ship in ipairs(fleets[1]) do manager:CallLater(function() ship:salute() end, 1 + SALUTE * i) end
        onVictory()
    end)
    return fleets
end

-- At once: the pirates are gone, also if they had yet to arrive.
function Battle.win()
    battle:Find("Pirates").Owner.Active = false
    EventManager.Instance:NotifyEvent(EventManager.EventType.ReadyToEndBattle)
end

function Battle.lightFireworks()
    objects:SyncLoadObj("Battle/Fireworks.objtpl", battle)
end

function Battle.close()
    if not battle then return end
    battle.Owner.Active = false -- until this frame ends, ships would fire on, without their sounds
    objects:DestroyObj(battle.Owner)
    battle, fleets = nil, nil
    for _, camera in ipairs(resting.cameras) do camera.Enabled = true end
    for _, page in ipairs(resting.pages) do page.Active = true end
    for light, shadow in pairs(resting.lights) do light.Shadow = shadow end
    uNimbTimeline.instance.PlaySpeed = resting.speed
    SoundManager.Instance:ResumLastMusic()
    audio:UnloadBank("Battle_bank")
    Company.catchUp()
end

return Battle
