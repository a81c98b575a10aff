-- The captain's walk on the quay, and the messages that captains leave there: Game/Quay.lua and Game/Bottles.lua.
local Account = require("Game.Account")
local Bottles = require("Game.Bottles")
local Language = require("Game.Language")
local Quay = require("Game.Quay")
local Ranks = require("Game.Ranks")
local Voice = require("Game.Voice")

local UIHelper = Quillmark.UI.UIHelper
local text = Language.text

local QuaySection = {}

local WIDTH, MORE = 640, 128 -- of the card, and with the button that takes a message back
local WAVES, APART = 24, 8 -- bars on the card, and their distance
local GOLD, PALE = Engine.Color(1, 0.81, 0.54), Engine.Color(0.73, 0.66, 0.88, 0.5)
local READING = 5 -- seconds that news stay

function QuaySection:Init(section)
    self.section, self.widgets, self.waves = section, section:GetComponentsNeed(), {}
    eventManager:AddListener("language", self, function() self:show() end)
    eventManager:AddListener("bottle", self, function(problem) self:tell(problem) end)
    self:show()
    Quay.open()
    self.widgets.camera.onClick:Add(function() self:takePicture() end)
    self.widgets.takeBackButton.onClick:Add(Bottles.takeBack)
    UIHelper.CreatePart(self.widgets.wave, self.widgets.waves, WAVES, function(index, wave)
        wave.rect.AnchoredPosition = Engine.Vector2((index - 0.5) * APART, 0)
        self.waves[index] = wave
    end)
    self:listenToMicrophone()
    section:CallLater(function() self:showCard() end, 0, 0.01)
end

-- Without what is on the screen: its camera rests for a frame. The picture is also kept as a file.
function QuaySection:takePicture()
    local number = Engine.Preferences.GetInt("postcards", 0) + 1
    Engine.Preferences.SetInt("postcards", number)
    local screens = Quillmark.UI.UIProxy.Instance:GetUICamera()
    screens.Enabled = false
    Quillmark.Vesper.VesperApp.Instance:CallLater(function() screens.Enabled = true end, 0) -- also if the quay closes
    local size = Engine.Vector2(Engine.Screen.Width(), Engine.Screen.Height())
    UIHelper.ScreenCapture(Engine.Vector2(0, 0), size, "postcard-" .. number, function(name, picture)
        UIHelper.SaveTexture(name)
        Quillmark.UI.UIItemManager.Ins:OpenPage(9, OCDictionary("luaParam", picture), Quillmark.UI.EUILay.PLOT)
    end)
end

-- The captain speaks as long as the button is held, and forgets it if the finger slides away.
function QuaySection:listenToMicrophone()
    local button = self.widgets.microphone
    button.onDown:Add(function()
        self.widgets.reach.Active, self.isAway = true, false
        Voice.record(function(message, problem)
            if message then Bottles.leave(message) end
            self:tell(problem or "isLeft")
        end)
    end)
    button.onExit:Add(function() self.isAway = true end)
    button.onEnter:Add(function() self.isAway = false end)
    button.onUp:Add(function()
        self.widgets.reach.Active = false
        if self.isAway then Voice.rest() else Voice.stop() end
    end)
end

-- For a while, in place of the hint. Without news, the hint comes back.
function QuaySection:tell(news)
    if not self.section then return end -- the captain has left the quay meanwhile
    self.news = news
    self:show()
    if self.silence then self.section.Stop(self.silence) end
    self.silence = news and self.section:CallLater(function() self:tell(nil) end, READING)
end

function QuaySection:show()
    Language.write(self.widgets)
    self.widgets.hint.Text = text(self.news or "takeAWalk")
end

-- Who speaks, and how far that is.
function QuaySection:showCard()
    local widgets, heard, speaks = self.widgets, Bottles.heard, Voice.isRecording()
    widgets.card.Owner.Active, widgets.hint.Owner.Active = speaks or heard ~= nil, not speaks and not heard
    if not speaks and not heard then return end
    local captain, time = Ranks.captain(speaks and 0 or heard.captain), Voice.time()
    local passed = math.floor(time or 0)
    widgets.portrait.Sprite = self.section:GetAssetSprite(captain.portrait)
    widgets.name.Text = speaks and text(self.isAway and "letGoToForget" or "aboutSpeaking") or captain.name
    widgets.time.Text = ("%d:%02d"):format(passed // 60, passed % 60)
    local isOwn = not speaks and captain.isOwn == true
    widgets.takeBackButton.Owner.Active = isOwn
    widgets.card.SizeDelta = Engine.Vector2(isOwn and WIDTH + MORE or WIDTH, widgets.card.SizeDelta.y)
    self:moveWaves(time, speaks and math.huge or heard.seconds)
end

-- They rest until there is something to hear. Of a message, those are golden that have been heard.
function QuaySection:moveWaves(time, seconds)
    local passed = time and seconds < math.huge and time / seconds * WAVES
    for index, wave in ipairs(self.waves) do
        local swell = time and math.sin(time * 7 + index * 0.7) * math.sin(time * 2.3 - index * 0.31) or 0
        if passed then swell = swell * math.max(0, 1 - math.abs(index - 0.5 - passed) / 5) end
        wave.rect.SizeDelta = Engine.Vector2(4, 5 + 26 * math.abs(swell))
        wave.image.Color = time and (not passed or index <= passed) and GOLD or PALE
    end
end

function QuaySection:DoDestroy()
    eventManager:RemoveListeners(self)
    Quay.close()
    self.section = nil
end

return QuaySection
