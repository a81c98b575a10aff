-- The world behind the screens: a ship, the sea and the evening star. Scene/Harbour.objtpl is what it looks like.
local Harbour = {
    DEGREE = 0.32, -- units, for those who look round
}

local WAVE_LENGTH = 12.8 -- the bands of waves repeat after so many units
local AWAY = 13          -- so far out, the ship is out of sight

local camera, stars, sea, ship, star, gulls, waves
local place, course = 0, 0 -- where the ship is, and where it is bound for
local view, turnsBack = 0, false

function Harbour.open()
    local harbour = ResourceManager.AssetManager.instance:SyncLoadObj("Scene/Harbour.objtpl").Transform
    ship = harbour:Find("Ship/Body")
    star = harbour:Find("Vesper")
    gulls = { harbour:Find("Gulls/Left/Bird"), harbour:Find("Gulls/Right/Bird") }
    waves = { harbour:Find("Waves/Back/Band"), harbour:Find("Waves/Middle/Band"), harbour:Find("Waves/Front/Band") }
    camera = Engine.SceneObject.Find("Start/Camera").Transform
    stars, sea = harbour:Find("Stars"), harbour:Find("Waves")
    Harbour.rest(false) -- the game may have ended at the chart,
    Harbour.look(0)     -- or at the quay
end

-- While another world fills the screen, nobody sees the harbour.
function Harbour.rest(isResting)
    camera.Owner:Get(Engine.Camera).Enabled = not isResting
end

-- Looks so many degrees to the right of the evening star. What repeats comes along.
function Harbour.look(angle)
    view, turnsBack = (angle + 180) % 360 - 180, false
    local x = view * Harbour.DEGREE
    camera.Position = Engine.Vector3(x, camera.Position.y, camera.Position.z)
    for _, part in ipairs({ stars, sea }) do
        part.LocalPosition = Engine.Vector3(x // WAVE_LENGTH * WAVE_LENGTH, part.LocalPosition.y, part.LocalPosition.z)
    end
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
    for i, gull in ipairs(gulls) do
        gull.LocalPosition = Engine.Vector3(0.5 * math.sin(time * 0.3), 0.2 * math.sin(time * 0.7 + 2 * i), 0)
    end
    star.LocalScale = Engine.Vector3(1, 1, 1) * (1 + 0.06 * math.sin(time * 2.3))
    if turnsBack then
        Harbour.look(math.abs(view) > 0.1 and view * math.exp(-6 * seconds) or 0)
        turnsBack = view ~= 0
    end
end

return Harbour
