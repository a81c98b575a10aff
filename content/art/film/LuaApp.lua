-- The opening film: make.py plays this in place of the game, one shot a run. Each is made of the game's own scenes, and its
-- frames go to the program CAMERA as they are drawn.
--
-- A shot has `open()`, perhaps `update(seconds)`, and `look(part)`, which moves the camera by the part of the shot that has
-- passed. It is `before` seconds old when it is first seen.
local Day = require("Game.Day")
local Harbour = require("Game.Harbour")

local LuaApp = {}

local RATE = 30 -- frames a second

local shot = require("Film." .. os.getenv("SHOT"))
local last = tonumber(os.getenv("FRAMES"))
local frame = -math.floor(shot.before * RATE)
local isOpen = false
local camera

local function store()
    frame = frame + 1
    if frame <= 0 then return end
    camera = camera or io.popen(os.getenv("CAMERA"), "w")
    local size = Engine.Vector2(Engine.Screen.Width(), Engine.Screen.Height())
    local picture = Engine.PixelTexture.Capture(Engine.Rect(Engine.Vector2(0, 0), size))
    camera:write(picture.Pixels)
    picture:Destroy()
    if frame < last then return end
    camera:close()
    os.exit()
end

function LuaApp.onInit()
    Engine.Time.TargetFrameRate = RATE
end

function LuaApp.start()
    Day.open()
    Day.rest(true)
    uNimbTimeline.instance.locationAndDate.day = 24 -- the moon is full
    Harbour.open()
    Quillmark.Vesper.VesperAppBgTrans.Instance.Owner:Destroy()
    Quillmark.UI.UIProxy.Instance:GetUICamera().Enabled = false
    math.randomseed(5)
    shot.open()
    isOpen = true
    Engine.Frame.On(Engine.EPhase.DRAWN, store)
end

function LuaApp.update(seconds)
    Harbour.update(seconds)
    if shot.update then shot.update(seconds) end
end

function LuaApp.lateUpdate()
    if isOpen then shot.look(math.max(0, frame / last)) end
end

function LuaApp.onDestroy() end

return LuaApp
