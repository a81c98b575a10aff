-- How loud it is, what is played, in which language, how fast a day passes, and the way out.
local Account = require("Game.Account")
local Day = require("Game.Day")
local Language = require("Game.Language")
local Loading = require("Framework.Loading")
local Songs = require("Game.Songs")
local Tables = require("Framework.Tables")
local Volume = require("Game.Volume")
local FilmPage = require("UI.FilmPage")
local openPage = require("Framework.Pages").open
local pages = Quillmark.UI.UIItemManager.Ins

local SettingsPage = {}

local function link(slider, volume)
    slider.Value = Volume.of(volume)
    slider.OnChanged:Add(function(value) Volume.set(volume, value) end)
end

function SettingsPage:Init(page, widgets)
    self.widgets = widgets
    link(widgets.musicVolume, Volume.MUSIC)
    link(widgets.soundVolume, Volume.SOUND)
    widgets.clock:ShowOn(Day.isReal())
    widgets.clock.OnChanged:Add(Day.setReal)
    widgets.close.onClick:Add(function() pages:ClosePage(page.Id) end)
    widgets.tell.onClick:Add(function()
        pages:ClosePageAfterTweenne(page) -- at once: the story shows, blurred, what it opens over
        if Account.server then openPage("StoryPage", nil, Quillmark.UI.EUILay.PLOT) else FilmPage.open() end
    end)
    widgets.leave.Owner.Active = Account.server ~= nil
    widgets.leave.onClick:Add(function() self:askToLeave() end)
    eventManager:AddListener("language", self, function() self:show() end)
    eventManager:AddListener("song", self, function(problem) self:showSongs(problem) end)
    page:CallLater(function() self:update() end, 0, 0.001) -- in every frame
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
    self:showSongs()
end

function SettingsPage:showSongs(problem)
    local news = problem or Songs.chosen ~= Songs.heard and "songComes"
    self.widgets.news.Text = news and Language.text(news) or ""
    self.ways = {}
    local songs = Tables.Song:list()
    Quillmark.UI.UIHelper.CreatePart(self.widgets.tune, self.widgets.tunes, #songs, function(index, choice)
        local song = songs[index]
        self.ways[song] = choice.way
        choice.name.Text = Language.pick(song)
        choice.press:ShowOn(song == Songs.chosen)
        choice.press.OnChanged:Add(function()
            SoundManager.Instance:PlayMusic("Harbour|Evening") -- to hear it at once, even while ships are at sea
            Songs.choose(song)
        end)
    end)
end

function SettingsPage:askToLeave()
    local function onAnswer(button)
        if button == 0 then Loading.restart() end
    end
    local answers = { Language.text("goAshore"), Language.text("notNow") }
    HostcodeToLuaFunction.UI_ShowPopup(Language.text("shallGoAshore"), #answers, onAnswer, answers)
end

function SettingsPage:update()
    for song, way in pairs(self.ways) do way.FillAmount = Songs.progress(song) end
end

return SettingsPage
