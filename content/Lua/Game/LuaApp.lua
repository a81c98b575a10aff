-- The sample game: captains send their ships out from a harbour at dusk. It begins here.
local Loading = require("Framework.Loading")
local Battle = require("Game.Battle")
local Chart = require("Game.Chart")
local ChartView = require("Game.ChartView")
local Day = require("Game.Day")
local GM = require("Game.GM")
local Goals = require("Game.Goals")
local Harbour = require("Game.Harbour")
local Quay = require("Game.Quay")
local Company = require("Game.Company")
local Pirates = require("Game.Pirates")
require("Game.Bay")
local Songs = require("Game.Songs")
local Talk = require("Game.Talk")
local FilmPage = require("UI.FilmPage")
local Voice = require("Game.Voice")
local Volume = require("Game.Volume")
local openPage = require("Framework.Pages").open

local LuaApp = {}
local hasBegun = false

-- The client is there. What the game needs for good is made here.
function LuaApp.onInit(app)
    Volume.apply(Volume.MUSIC)
    Volume.apply(Volume.SOUND)
end

local function openFirstPage()
    SoundManager.Instance:PlayMusic("Harbour|Evening")
    openPage("LoginPage")
    Loading.leave()
end

-- The platform is ready: the game begins, for the first time with a film if there is a window to see it in.
function LuaApp.start()
    if Quillmark.Public.App.Instance then SDK.QuillMarkSDKManager.InitSDK() end -- that host leaves it to us
    Songs.open()
    Day.open()
    Harbour.open()
    GM.addShortcuts()
    if Engine.Screen.IsWindow() and Engine.Preferences.GetInt("film", 0) == 0 then
        Engine.Preferences.SetInt("film", 1)
        FilmPage.open(openFirstPage)
    else
        openFirstPage()
    end
    hasBegun = true
    print("The evening star is up. Change me: content/Lua/Game/LuaApp.lua")
end

-- Every frame, with the seconds since the last one; also while the platform gets ready.
function LuaApp.update(seconds)
    if not hasBegun or Battle.isOn() then return end
    Day.update()
    Harbour.update(seconds)
    Quay.update(seconds)
    Chart.update(seconds)
    ChartView.update(seconds)
    Company.update(seconds)
    Pirates.update(seconds)
    Goals.update(seconds)
    Talk.update(seconds)
end

local PAUSES = { -- whether they pause the app; the last two come from the older host
    event_application_onpause = true, event_application_resumed = false,
    ["GameEvent.Event.Application.Onparse"] = true, ["GameEvent.Event.Application.Resumed"] = false,
}

-- The app was paused or resumed, or another part of the client has something to tell.
function LuaApp.dispatchToLuaInt(event, number)
    local isPaused = PAUSES[event]
    if isPaused == nil then return end
    SoundManager.Instance:NotifyPauseStateChange(isPaused)
    Voice.pause(isPaused)
    if not isPaused then Company.catchUp() end
end

-- Has to be there, though only older hosts call it.
function LuaApp.onDestroy()
end

return LuaApp
