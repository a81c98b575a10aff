-- The sample game: a ship under the evening star. The client calls `start` once and `update` every frame, with the
-- seconds that have gone by since the last one.
local LuaApp = {}

local WAVE_LENGTH = 12.8 -- the bands of waves repeat after so many units

local ship, star, gulls, waves

-- What swings around the place where the scene has it.
local function Floating(path)
    local transform = Engine.SceneObject.Find(path).Transform
    return { transform = transform, home = transform.LocalPosition }
end

local function Move(thing, x, y)
    thing.transform.LocalPosition = thing.home + Engine.Vector3(x, y, 0)
end

function LuaApp.start()
    ship = Floating("Start/Ship")
    star = Floating("Start/Vesper")
    gulls = { Floating("Start/Gulls/Left"), Floating("Start/Gulls/Right") }
    waves = { Floating("Start/Waves/Back"), Floating("Start/Waves/Middle"), Floating("Start/Waves/Front") }
    print("The evening star is up. Change me: content/Lua/Game/LuaApp.lua")
end

function LuaApp.update(seconds)
    local time = Engine.Time.Now()
    for nearness, band in ipairs(waves) do
        Move(band, -(time * 0.25 * nearness) % WAVE_LENGTH, 0.04 * nearness * math.sin(time * 0.9 + nearness))
    end
    Move(ship, 0.08 * math.sin(time * 0.4), 0.07 * math.sin(time * 1.1))
    ship.transform.LocalAngles = Engine.Vector3(0, 0, 1.6 * math.sin(time * 0.8))
    for i, gull in ipairs(gulls) do
        Move(gull, 0.5 * math.sin(time * 0.3), 0.2 * math.sin(time * 0.7 + 2 * i))
    end
    star.transform.LocalScale = Engine.Vector3(1, 1, 1) * (1 + 0.06 * math.sin(time * 2.3))
end

return LuaApp
