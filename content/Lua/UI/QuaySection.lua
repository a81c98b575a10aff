-- The captain's walk on the quay, and the messages that captains leave there: Game/Quay.lua and Game/Bottles.lua.
local Bottles = require("Game.Bottles")
local Language = require("Game.Language")
local Quay = require("Game.Quay")
local Ranks = require("Game.Ranks")
local Voice = require("Game.Voice")
local place = require("UI.MainPage").place
local openPage = require("Framework.Pages").open

local UIHelper = Quillmark.UI.UIHelper
local text = Language.text

local QuaySection = {}

local WIDTH, MORE = 540, 148 -- of the card, and with the button that takes a message back
local WAVES, APART = 18, 8 -- bars on the card, and their distance
local GOLD, PALE = Engine.Color(1, 0.81, 0.54), Engine.Color(0.73, 0.66, 0.88, 0.5)
local READING = 5 -- seconds that news stay
local SPEECH = { captain = 0 } -- the message that the player is speaking

function QuaySection:Init(section)
    place(section)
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
    section:CallLater(function() self:update() end, 0, 0.001) -- in every frame
end

-- Without what is on the screen: its camera rests for a frame. The latest picture is also kept as a file.
function QuaySection:takePicture()
    local screens = Quillmark.UI.UIProxy.Instance:GetUICamera()
    if not screens.Enabled then return end -- one is being taken
    screens.Enabled = false
    Quillmark.Vesper.AppHost.Instance:CallLater(function() screens.Enabled = true end, 0) -- also if the quay closes
    local size = Engine.Vector2(Engine.Screen.Width(), Engine.Screen.Height())
    UIHelper.ScreenCapture(Engine.Vector2(0, 0), size, "postcard", function(name, picture)
        UIHelper.SaveTexture(name)
        openPage("PostcardPage", picture, Quillmark.UI.EUILay.PLOT)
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

function QuaySection:update()
    if not self.section then return end -- it was left in this very frame
    local message = Voice.isRecording() and SPEECH or Bottles.heard
    if message ~= self.message then self:showCard(message) end
    if message then self:showTime(message, Voice.time()) end
end

-- Whose message it is, in place of the hint.
function QuaySection:showCard(message)
    self.message = message
    local widgets = self.widgets
    widgets.card.Owner.Active, widgets.hint.Owner.Active = message ~= nil, message == nil
    if not message then return end
    local captain, canTakeBack = Ranks.captain(message.captain), message.captain == 0 and message ~= SPEECH
    widgets.portrait.Sprite = self.section:GetAssetSprite(captain.portrait)
    widgets.name.Text = captain.name
    widgets.takeBackButton.Owner.Active = canTakeBack
    widgets.card.SizeDelta = Engine.Vector2(canTakeBack and WIDTH + MORE or WIDTH, widgets.card.SizeDelta.y)
end

-- The waves rest until there is something to hear. What has been heard is golden.
function QuaySection:showTime(message, time)
    local isAway = message == SPEECH and self.isAway
    if message == SPEECH then self.widgets.name.Text = text(isAway and "letGoToForget" or "aboutSpeaking") end
    local seconds = math.floor(time or 0)
    self.widgets.time.Text = ("%d:%02d"):format(seconds // 60, seconds % 60)
    local heard = time and message ~= SPEECH and time / message.seconds * WAVES
    for index, wave in ipairs(self.waves) do
        local swell = time and math.sin(time * 7 + index * 0.7) * math.sin(time * 2.3 - index * 0.31) or 0
        if heard then swell = swell * math.max(0, 1 - math.abs(index - 0.5 - heard) / 5) end
        wave.rect.SizeDelta = Engine.Vector2(4, 5 + 26 * math.abs(swell))
        wave.image.Color = time and not isAway and index <= (heard or WAVES) and GOLD or PALE
    end
end

function QuaySection:DoDestroy()
    Quay.close()
    self.section = nil
end

return QuaySection
