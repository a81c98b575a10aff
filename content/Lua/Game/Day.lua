-- The sky over the whole game, and its clock: a day passes in some minutes, or just as where the player is.
--
--   Day.hour()   -- from 0 to 24
--   Day.go(20.5) -- it is half past eight in the evening, and time goes on from there
--   Day.isDark() -- whether the lanterns are lit
--   eventManager:AddListener("dark", self, function(isDark) ... end) -- they are lit or put out
--
-- Sky/Sky.objtpl has the light and the colours of each hour. Flat pictures follow them with the material Sky/picture.mat, and
-- what shines at night with Sky/lamp.mat. The sun goes down ahead, along z. Clouds and stars lie on the layer "Sky", 8: only
-- cameras with perspective can draw it.
local Day = {}

local LENGTH = 480                -- seconds that a day takes, about: dusk takes its time, and the night is short
local EVENING = 18.75             -- when the game begins: the evening star is up
local LIT, PUT_OUT = 17.7, 6.3    -- when lanterns are
local MOONRISE, MOONSET = 19.2, 5

local clock, moon
local isDark = false
local shown  -- the hour for which all is as it should be
local minute -- of the player's clock, as the sky shows it

function Day.hour()
    return clock.Timeline
end

function Day.isDark()
    return isDark
end

-- From 0, at new moon, to 1.
function Day.moonlight()
    return (1 + math.cos(math.rad(clock.sunAndMoon.moonShadowAngle))) / 2
end

function Day.go(hour)
    clock.Timeline = hour
    Day.update()
end

-- Whether it is as late as where the player is. That holds for the next start too.
function Day.isReal()
    return Engine.Preferences.GetInt("Real_Day", 0) == 1
end

function Day.setReal(isReal)
    Engine.Preferences.SetInt("Real_Day", isReal and 1 or 0)
    clock.PlayAtRuntime = not isReal
    minute = nil
    Day.go(EVENING)
end

-- The moon has the face of this day, and of the next after midnight.
local function takeDate(today)
    clock.locationAndDate.year, clock.locationAndDate.month, clock.locationAndDate.day = today.year, today.month, today.day
end

-- While it does, it stays as late as it is.
function Day.rest(isResting)
    clock.PlaySpeed = isResting and 0 or 24 / LENGTH
end

function Day.open()
    Engine.SceneObject.NameLayer(8, "Sky")
    local sky = ResourceManager.AssetManager.instance:SyncLoadObj("Sky/Sky.objtpl")
    clock, moon = sky:Get(uNimbTimeline), sky.Transform:Find("Moon")
    takeDate(os.date("*t"))
    Day.rest(false)
    clock.dayNightCycle.steppedInterval = 0.1 -- no eye sees the steps, and most frames have no new sky to draw
    Day.setReal(Day.isReal())
end

-- Low over the sea ahead, from left to right.
local function turnMoon(hour)
    local way = math.min((hour - MOONRISE) % 24 / (24 - MOONRISE + MOONSET), 1.5)
    moon.LocalAngles = Engine.Vector3(math.min(18, 40 * math.sin(math.pi * way)), 168 + 28 * way, 0)
end

function Day.update()
    if not clock then return end -- the game has yet to start
    if Day.isReal() and minute ~= os.time() // 60 then
        minute = os.time() // 60
        local now = os.date("*t")
        takeDate(now)
        clock.Timeline = now.hour + now.min / 60
    end
    local hour, wasDark = clock.Timeline, isDark
    if hour == shown then return end
    shown, isDark = hour, hour >= LIT or hour < PUT_OUT
    turnMoon(hour)
    if isDark ~= wasDark then eventManager:SendEvent("dark", isDark) end
end

return Day
