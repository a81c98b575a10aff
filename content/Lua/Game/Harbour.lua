-- The world behind the screens: a ship, the sea and the evening star, under the sky of Game/Day.lua. Scene/Harbour.objtpl is
-- what it looks like.
local Day = require("Game.Day")

local Harbour = {
    DEGREE = 0.32, -- units, for those who look round
}

local WAVE_LENGTH = 12.8 -- the bands of waves repeat after so many units
local AWAY = 13          -- so far out, the ship is out of sight
local SKY = 17.66        -- how far away the flat sky would be, to be as large as the real one

local camera, sky, sea, glitter, ship, star, gulls, waves
local place, course = 0, 0 -- where the ship is, and where it is bound for
local view, turnsBack = 0, false

-- From 0, there, to 1, here.
local function part(from, to, value)
    return math.max(0, math.min(1, (value - from) / (to - from)))
end

function Harbour.open()
    local harbour = ResourceManager.AssetManager.instance:SyncLoadObj("Scene/Harbour.objtpl").Transform
    ship = harbour:Find("Ship/Body")
    star = harbour:Find("Vesper")
    glitter = harbour:Find("Glitter")
    gulls = { harbour:Find("Gulls/Left/Bird"), harbour:Find("Gulls/Right/Bird") }
    waves = { harbour:Find("Waves/Back/Band"), harbour:Find("Waves/Middle/Band"), harbour:Find("Waves/Front/Band") }
    camera = Engine.SceneObject.Find("Start/Camera").Transform
    camera.Owner:Get(Engine.Camera).Background = Engine.Color(0, 0, 0, 0) -- the sky has a camera of its own
    sky, sea = harbour:Find("Sky"), harbour:Find("Waves")
    SoundManager.Instance:PlayAudioDesSceneObj("Gulls", gulls[1].Owner) -- she takes her calls along
    Harbour.rest(false) -- the game may have ended at the chart,
    Harbour.look(0)     -- or at the quay
end

-- While another world fills the screen, nobody sees the harbour.
function Harbour.rest(isResting)
    for _, eye in ipairs({ camera, sky }) do eye.Owner:Get(Engine.Camera).Enabled = not isResting end
end

-- Looks so many degrees to the right of the evening star. What repeats comes along.
function Harbour.look(angle)
    view, turnsBack = (angle + 180) % 360 - 180, false
    local x = view * Harbour.DEGREE
    camera.Position = Engine.Vector3(x, camera.Position.y, camera.Position.z)
    sky.LocalAngles = Engine.Vector3(sky.LocalAngles.x, view, 0)
    sea.LocalPosition = Engine.Vector3(x // WAVE_LENGTH * WAVE_LENGTH, sea.LocalPosition.y, sea.LocalPosition.z)
end

-- Softly, to the star.
function Harbour.lookBack()
    turnsBack = true
end

-- The ship leaves to the right, and comes back from the left.
function Harbour.sail()
    course = AWAY
end

function Harbour.moor()
    if place > 0 then place = -AWAY end
    course = 0
end

-- The water glitters under the sun while that is low, and under the moon at night.
local function shine()
    local sun, moon = -uNimbSun.instance.Transform.Forward, -uNimbMoon.instance.Transform.Forward
    local light, color = sun, Engine.Color(1, 1, 1, part(-0.16, -0.04, sun.y) * part(0.7, 0.3, sun.y))
    if sun.y < -0.16 then
        local strength = 0.6 * part(-0.16, -0.3, sun.y) * part(0.1, 0.3, moon.y) * Day.moonlight()
        light, color = moon, Engine.Color(0.7, 0.85, 1.3, strength)
    end
    local angle = math.atan(light.x, light.z) - math.rad(view)
    glitter.Owner.Active = color.a > 0 and math.cos(angle) > 0.3
    local x = view * Harbour.DEGREE + SKY * math.tan(angle)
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
    if not ship then return end
    local time = Engine.Time.Now()
    for nearness, band in ipairs(waves) do
        local x = -(time * 0.25 * nearness) % WAVE_LENGTH
        band.LocalPosition = Engine.Vector3(x, 0.04 * nearness * math.sin(time * 0.9 + nearness), 0)
    end
    place = place + math.max(-3, math.min(3, (course - place) * 0.8)) * seconds
    ship.LocalPosition = Engine.Vector3(place + 0.08 * math.sin(time * 0.4), 0.07 * math.sin(time * 1.1), 0)
    ship.LocalAngles = Engine.Vector3(0, 0, 1.6 * math.sin(time * 0.8))
    shine()
    live(time)
    if turnsBack then
        Harbour.look(math.abs(view) > 0.1 and view * math.exp(-6 * seconds) or 0)
        turnsBack = view ~= 0
    end
end

return Harbour
