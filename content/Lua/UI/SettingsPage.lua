-- How loud it is, in which language, how fast a day passes, and the way out.
local Account = require("Game.Account")
local Day = require("Game.Day")
local Language = require("Game.Language")
local FilmPage = require("UI.FilmPage")
local pages = Quillmark.UI.UIItemManager.Ins

local SettingsPage = {}

local function link(slider, name)
    slider.Value = Engine.Preferences.GetInt(name, 100)
    slider.OnChanged:Add(function(value)
        Engine.Preferences.SetInt(name, math.floor(value))
        SoundManager.Instance:SetMusicRTPCValue(name, value)
    end)
end

function SettingsPage:Init(page, widgets)
    self.widgets = widgets
    link(widgets.musicVolume, "Music_Volume")
    link(widgets.soundVolume, "Sound_Volume")
    widgets.clock:ShowOn(Day.isReal())
    widgets.clock.OnChanged:Add(Day.setReal)
    widgets.close.onClick:Add(function() pages:ClosePage(page.Id) end)
    widgets.tell.onClick:Add(function()
        pages:ClosePage(page.Id)
        if Account.server then pages:OpenPage(7, nil, Quillmark.UI.EUILay.PLOT) else FilmPage.open() end
    end)
    widgets.leave.Owner.Active = Account.server ~= nil
    widgets.leave.onClick:Add(function() Quillmark.Vesper.VesperApp.Instance:RestartGame() end)
    eventManager:AddListener("language", self, function() self:show() end)
    self:show()
end

function SettingsPage:show()
    Language.write(self.widgets)
    if not Account.server then self.widgets.storyAgain.Text = Language.text("film") end
    Quillmark.UI.UIHelper.CreatePart(self.widgets.choice, self.widgets.choices, #Language.all, function(index, choice)
        local language = Language.all[index]
        choice.name.Text = language.name
        choice.press:ShowOn(Language.isChosen(language.code))
        choice.press.OnChanged:Add(function() Language.choose(language.code) end)
    end)
end

function SettingsPage:DoDestroy()
    eventManager:RemoveListeners(self)
end

return SettingsPage
