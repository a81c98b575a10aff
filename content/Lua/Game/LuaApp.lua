-- The sample game: a ship under the evening star.
local LuaApp = {}

local WAVE_LENGTH = 12.8 -- the bands of waves repeat after so many units

local Welcome = require("Game.Welcome")

local ship, star, gulls, waves
local sailing = 0 -- how far the ship has gone
local speed = 0

-- The app is there. What the game needs for good is made here.
function LuaApp.onInit(app)
end

-- The platform is ready: the game begins.
function LuaApp.start()
    -- content/Assets/GameResources/Scene/Harbour.objtpl
    local harbour = ResourceManager.AssetManager.instance:SyncLoadObj("Scene/Harbour.objtpl").Transform
    ship = harbour:Find("Ship/Body")
    star = harbour:Find("Vesper")
    gulls = { harbour:Find("Gulls/Left/Bird"), harbour:Find("Gulls/Right/Bird") }
    waves = { harbour:Find("Waves/Back/Band"), harbour:Find("Waves/Middle/Band"), harbour:Find("Waves/Front/Band") }
    Welcome.open(function() speed = 0.6 end)
    print("The evening star is up. Change me: content/Lua/Game/LuaApp.lua")
end

-- Every frame, with the seconds since the last one.
function LuaApp.update(seconds)
    if not ship then return end
    local time = Engine.Time.Now()
    for nearness, band in ipairs(waves) do
        local x = -(time * 0.25 * nearness) % WAVE_LENGTH
        band.LocalPosition = Engine.Vector3(x, 0.04 * nearness * math.sin(time * 0.9 + nearness), 0)
    end
    sailing = sailing + speed * seconds
    ship.LocalPosition = Engine.Vector3(sailing + 0.08 * math.sin(time * 0.4), 0.07 * math.sin(time * 1.1), 0)
    ship.LocalAngles = Engine.Vector3(0, 0, 1.6 * math.sin(time * 0.8))
    for i, gull in ipairs(gulls) do
        gull.LocalPosition = Engine.Vector3(0.5 * math.sin(time * 0.3), 0.2 * math.sin(time * 0.7 + 2 * i), 0)
    end
    star.LocalScale = Engine.Vector3(1, 1, 1) * (1 + 0.06 * math.sin(time * 2.3))
end

-- Every frame, after all else has moved.
function LuaApp.lateUpdate(seconds)
end

-- The app was paused or resumed, or another part of the client has something to tell.
function LuaApp.dispatchToLuaInt(event, number)
end

function LuaApp.dispatchToLuaString(event, text)
end

-- Has to be there, though the client doesn't call it.
function LuaApp.onDestroy()
end

return LuaApp
