-- A sea battle that plays by itself:
--
--   Battle.begin(function() ... end) -- calls back when the pirates have sunk, or somebody has seen enough
--
-- Assets/GameResources/Battle/Battle.objtpl is what happens when and where. UI/BattlePage.lua opens and closes it.
local objects = ResourceManager.AssetManager.instance
local pages = Quillmark.UI.UIItemManager.Ins

local Battle = {}

local RANGE = 40   -- units that a volley flies by Battle/Take 001.anim
local FAREWELL = 6 -- seconds to see the last one go down

local battle, fleets -- while it is there
local resting        -- cameras meanwhile, and the pages that were open

function Battle.begin(onWon)
    pages:OpenPage(12, OCDictionary("luaParam", { onWon = onWon }), Quillmark.UI.EUILay.PLOT)
end

local function load(path, parent)
    return objects:SyncLoadObj(path, parent).Transform
end

-- What a hero commands. It isn't below him, since he is switched off when he dies.
local function launch(place)
    local ship = load("Battle/Ship.objtpl", place)
    local model = load("Models/" .. place.Name .. ".glb", ship)
    local hero = place:Find("Hero").Owner:Get(BattleHero)
    hero.animation = model.Owner:Get(Engine.Animation)
    hero.attackEffect = ship:Find("Broadside").Owner:Get(Engine.ParticleSystem)
    hero.missile = ship:Find("Volley").Owner:Get(Missile)
    return { place = place, hero = hero, volley = ship:Find("Volley"), grave = ship:Find("Grave") }
end

-- The nearest that is still afloat.
local function findTarget(ship, others)
    local found, least
    for _, other in ipairs(others) do
        local way = other.place.Position - ship.place.Position
        local far = way.x * way.x + way.z * way.z
        if not other.sinks and (not least or far < least) then found, least = other, far end
    end
    return found, least
end

local function aim(ship, others)
    if ship.volley.Owner:Get(Engine.Animation):IsPlaying("") then return end
    local target, square = findTarget(ship, others)
    if not target then return end
    local place = target.place.Position
    ship.volley:LookAt(Engine.Vector3(place.x, ship.volley.Position.y, place.z))
    ship.volley.LocalScale = Engine.Vector3(1, 1, 1) * (math.sqrt(square) / RANGE / ship.place.LocalScale.x)
end

local function sink(ship)
    ship.sinks = true
    ship.hero.animation:Play("Sink")
    SoundManager.Instance:PlayAudio("Sinking")
end

local function watch()
    for i, fleet in ipairs(fleets) do
        for _, ship in ipairs(fleet) do
            if ship.hero.isDead and not ship.hero.Owner.Active and not ship.sinks then sink(ship) end
            aim(ship, fleets[3 - i])
        end
    end
end

-- All else is out of sight, and takes no time to draw.
local function rest(page)
    resting = { cameras = {}, pages = {} }
    for _, id in ipairs(pages.m_mainLayPageId) do
        local other = pages:GetPage(id).Owner
        if id ~= page and other.Active then table.insert(resting.pages, other) end
    end
    for _, other in ipairs(resting.pages) do other.Active = false end
    local screens, camera = Quillmark.UI.UIProxy.Instance:GetUICamera(), Engine.Camera.Main()
    while camera and camera ~= screens do
        camera.Enabled = false
        table.insert(resting.cameras, camera)
        camera = Engine.Camera.Main()
    end
end

function Battle.open(page, onEnd)
    rest(page)
    battle = load("Battle/Battle.objtpl")
    load("Sea/Sea.objtpl", battle)
    fleets = { {}, {} }
    for i, name in ipairs({ "Captain", "Pirates" }) do
        for j, place in ipairs(battle:Find(name).Children) do fleets[i][j] = launch(place) end
    end
    battle.Owner.Active = true
    local manager = BattleManager.Instance
    manager:CallLater(watch, 0, 0.2)
    EventManager.Instance:RegisterEvent(EventManager.EventType.BattleEnd, function()
        manager.startDelayTime = FAREWELL + 1 -- they don't come again
        manager:StartPlay()
        manager:CallLater(onEnd, FAREWELL)
    end)
    SoundManager.Instance:PlayMusic("Sea|Battle")
end

function Battle.close()
    if not battle then return end
    objects:DestroyObj(battle.Owner)
    for _, camera in ipairs(resting.cameras) do camera.Enabled = true end
    for _, page in ipairs(resting.pages) do page.Active = true end
    battle, fleets, resting = nil, nil, nil
    SoundManager.Instance:ResumLastMusic()
end

return Battle
