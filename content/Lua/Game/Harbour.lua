-- The world behind the screens: ships, the sea and the evening star, under the sky of Game/Day.lua. Scene/Harbour.objtpl is
-- what it looks like. Pages leave its left part free, or the upper one where the screen is held upright.
local Day = require("Game.Day")
local objects = ResourceManager.AssetManager.instance

local Harbour = {
    DEGREE = 0.32, -- units, for those who look round
}

local WAVE_LENGTH = 12.8 -- the bands of waves repeat after so many units
local HEIGHT = 10.8      -- of the view
local WIDTH = 9.6        -- of the view on a screen that is held upright
local PAGES = 0.59       -- up to which part of it they reach
local HORIZON = -1.2
local STAR = 2.35        -- how high she is,
local LOW_STAR = 0.45    -- and on a screen that is held upright, where the captain's coins would cover her
local FAR = 1000         -- where ships are bound for that leave the view
local SKY = 17.66        -- how far away the flat sky would be, to be as large as the real one

local harbour, camera, eye, sky, sea, islands, glitter, star, gulls, waves
local ships = {}           -- by their names: the body, its place, and where it is bound for
local view, aside = 0, 0   -- degrees to the right of the evening star: where players look, and what pages make of it
local lowest = 0           -- what they leave free
local isWhole, turnsBack = false, false

-- So far aside, ships are out of sight, however wide the view is.
local function edge()
    return eye.Height / 2 * eye.Shape + 6
end

-- From 0, there, to 1, here.
local function part(from, to, value)
    return math.max(0, math.min(1, (value - from) / (to - from)))
end

local function addShips(way, isBerthed)
    for pace, body in ipairs(way.Children) do
        ships[body.Name] = { body = body, place = 0, course = 0, pace = 2.2 + 0.3 * pace, isBerthed = isBerthed }
    end
end

-- Most are loaded once one of them sails: the game begins sooner.
local function find(name)
    if not ships[name] then addShips(objects:SyncLoadObj("Scene/Lane.objtpl", harbour).Transform, false) end
    return ships[name]
end

function Harbour.open()
    harbour = objects:SyncLoadObj("Scene/Harbour.objtpl").Transform
    addShips(harbour:Find("Berth"), true)
    islands = harbour:Find("Islands")
    star = harbour:Find("Vesper")
    glitter = harbour:Find("Glitter")
    gulls = { harbour:Find("Gulls/Left/Bird"), harbour:Find("Gulls/Right/Bird") }
    waves = { harbour:Find("Waves/Back/Band"), harbour:Find("Waves/Middle/Band"), harbour:Find("Waves/Front/Band") }
    camera = Engine.SceneObject.Find("Start/Camera").Transform
    eye = camera.Owner:Get(Engine.Camera)
    eye.Background = Engine.Color(0, 0, 0, 0) -- the sky has a camera of its own
    sky, sea = harbour:Find("Sky"), harbour:Find("Waves")
    SoundManager.Instance:PlayAudioDesSceneObj("Gulls", gulls[1].Owner) -- she takes her calls along
    Harbour.rest(false) -- the game may have ended at the chart,
    view, isWhole = 0, false -- or at the quay
end

-- What the yard has built for it, where there is something to see.
function Harbour.add(name)
    local building = islands:Find(name)
    if building then building.Owner.Active = true end
end

-- While another world fills the screen, nobody sees the harbour.
function Harbour.rest(isResting)
    for _, eye in ipairs({ camera, sky }) do eye.Owner:Get(Engine.Camera).Enabled = not isResting end
end

-- Looks so many degrees to the right of the evening star, while no page lies over the harbour.
function Harbour.look(angle)
    view, isWhole, turnsBack = (angle + 180) % 360 - 180, true, false
end

-- Softly, to the star.
function Harbour.lookBack()
    isWhole, turnsBack = false, true
end

-- Of what pages leave free: the left one, the lower one, and how wide the view is.
function Harbour.edges()
    local width = eye.Height * eye.Shape
    return camera.Position.x - width / 2, lowest, width
end

-- What repeats comes along.
local function frame()
    local isUpright = eye.Shape < 1 and not isWhole
    aside = isWhole and 0 or isUpright and -4 or 3
    lowest = isUpright and -3.7 or -HEIGHT / 2
    eye.Height = isUpright and WIDTH / eye.Shape or HEIGHT
    local x, y = (view + aside) * Harbour.DEGREE, isUpright and lowest + (0.5 - PAGES) * eye.Height or 0
    camera.Position = Engine.Vector3(x, y, camera.Position.z)
    sky.Owner:Get(Engine.Camera).FieldOfView = 2 * math.deg(math.atan(eye.Height / 2, SKY))
    sky.LocalAngles = Engine.Vector3(math.deg(math.atan(HORIZON - y, SKY)), view + aside, 0)
    star.LocalPosition = Engine.Vector3(star.LocalPosition.x, isUpright and LOW_STAR or STAR, star.LocalPosition.z)
    sea.LocalPosition = Engine.Vector3(x // WAVE_LENGTH * WAVE_LENGTH, sea.LocalPosition.y, sea.LocalPosition.z)
end

local function go(ship, from, to)
    ship.place, ship.course = from, to
    ship.body.LocalScale = Engine.Vector3(to < from and -1 or 1, 1, 1)
    ship.body.Owner.Active = true
end

-- Ships leave to the right, until nobody sees them.
function Harbour.sail(name)
    local ship = find(name)
    ship.isDue = false
    go(ship, ship.body.Owner.Active and ship.place or -edge(), FAR)
end

-- The flagship comes back from the left to her berth, the others from the sea to the town: not before they were out of sight.
function Harbour.moor(name)
    find(name).isDue = true
end

local function moveShip(ship, time, seconds)
    ship.place = ship.place + math.max(-ship.pace, math.min(ship.pace, (ship.course - ship.place) * 0.8)) * seconds
    ship.body.LocalPosition = Engine.Vector3(ship.place + 0.08 * math.sin(time * 0.4), 0.07 * math.sin(time * 1.1), 0)
    ship.body.LocalAngles = Engine.Vector3(0, 0, 1.6 * math.sin(time * 0.8))
    if ship.place * ship.course > 0 and math.abs(ship.place) > edge() then ship.body.Owner.Active = false end
end

local function moveShips(time, seconds)
    for _, ship in pairs(ships) do
        if ship.body.Owner.Active then
            moveShip(ship, time, seconds)
        elseif ship.isDue then
            ship.isDue = false
            if ship.isBerthed then go(ship, -edge(), 0) else go(ship, edge(), -FAR) end
        end
    end
end

-- The water glitters under the sun while that is low, and under the moon at night.
local function shine()
    local sun, moon = -uNimbSun.instance.Transform.Forward, -uNimbMoon.instance.Transform.Forward
    local light, color = sun, Engine.Color(1, 1, 1, part(-0.16, -0.04, sun.y) * part(0.7, 0.3, sun.y))
    if sun.y < -0.16 then
        local strength = 0.6 * part(-0.16, -0.3, sun.y) * part(0.1, 0.3, moon.y) * Day.moonlight()
        light, color = moon, Engine.Color(0.7, 0.85, 1.3, strength)
    end
    local angle = math.atan(light.x, light.z) - math.rad(view + aside)
    glitter.Owner.Active = color.a > 0 and math.cos(angle) > 0.3
    local x = (view + aside) * Harbour.DEGREE + SKY * math.tan(angle)
    glitter.LocalPosition = Engine.Vector3(x, glitter.LocalPosition.y, glitter.LocalPosition.z)
    glitter.Owner:Get(Engine.SpriteRenderer).Color = color
end

-- The evening star is there at dusk, and gulls sleep at night.
local function live(time)
    local hour = Day.hour()
    star.LocalScale = Engine.Vector3(1, 1, 1) * (1 + 0.06 * math.sin(time * 2.3))
    star.Owner:Get(Engine.SpriteRenderer).Color = Engine.Color(1, 1, 1, part(17.5, 18.2, hour) * part(20, 19.2, hour))
    local away = 12 * math.max(part(19, 19.5, hour), part(5.8, 5.3, hour))
    for i, gull in ipairs(gulls) do
        local x, y = 0.5 * math.sin(time * 0.3), 0.2 * math.sin(time * 0.7 + 2 * i)
        gull.LocalPosition = Engine.Vector3(x + away, y + away / 2, 0)
    end
end

function Harbour.update(seconds)
    if not camera then return end
    local time = Engine.Time.Now()
    for nearness, band in ipairs(waves) do
        local x = -(time * 0.25 * nearness) % WAVE_LENGTH
        band.LocalPosition = Engine.Vector3(x, 0.04 * nearness * math.sin(time * 0.9 + nearness), 0)
    end
    moveShips(time, seconds)
    shine()
    live(time)
    if turnsBack then view = math.abs(view) > 0.1 and view * math.exp(-6 * seconds) or 0 end
    frame()
end

return Harbour
