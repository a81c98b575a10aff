-- The town: a panel with small tabs, each of which opens a section in it.
local News = require("Game.News")
local place = require("UI.MainPage").place
local text = require("Game.Language").text
local pages = Quillmark.UI.UIItemManager.Ins

local TownSection = {}

local TITLES = { "stores", "ranks", "talk", "log" } -- names of texts, by tabs
local FIRST = 6 -- the section of the first tab, in Config/uiSectionConfig.lua

function TownSection:Init(section, pageId)
    place(section)
    self.widgets, self.pageId = section:GetComponentsNeed(), pageId
    eventManager:AddListener("language", self, function() self:show() end)
    self.widgets.tabs:RegisterActiveToggleChange(function(index) self:open(index) end)
    self.widgets.tabs:SetActiveToggleIndex(0)
    News.mark(section)
end

function TownSection:open(index)
    self:close()
    self.index = index
    self.opened = pages:OpenSection(FIRST + index, self.pageId)
    self:show()
end

function TownSection:show()
    self.widgets.title.Text = text(TITLES[self.index + 1])
end

function TownSection:close()
    if self.opened then pages:CloseSection(self.opened, self.pageId) end
end

function TownSection:DoDestroy()
    self:close()
end

return TownSection
