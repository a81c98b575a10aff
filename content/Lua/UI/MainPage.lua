-- The captain's desk: what the company has, and a section for each of the tabs.
local Account = require("Game.Account")
local Company = require("Game.Company")
local pages = Quillmark.UI.UIItemManager.Ins

local MainPage = {}

function MainPage:Init(page, widgets)
    self.page, self.widgets = page, widgets
    widgets.captain.Text = Account.captain
    widgets.harbour.Text = Account.server.name
    self:showCoins(Company.coins)
    eventManager:AddListener("coins", self, function(coins) self:showCoins(coins) end)

    widgets.settings.onClick:Add(function() pages:OpenPage(3, nil, Quillmark.UI.EUILay.PLOT) end)
    widgets.tabs:RegisterToggle(widgets.fleet)
    widgets.tabs:RegisterToggle(widgets.yard)
    widgets.tabs:RegisterActiveToggleChange(function(index) self:showSection(index + 1) end)
    widgets.tabs:SetActiveToggleIndex(0)
end

function MainPage:showCoins(coins)
    self.widgets.coins.Text = tostring(coins)
    self.widgets.jump:ResetToBeginning()
    self.widgets.jump:Play(true, "", true)
end

function MainPage:showSection(key)
    pages:CloseSection(self.section or 0, self.page.Id)
    self.section = pages:OpenSection(key, self.page.Id)
end

function MainPage:DoDestroy()
    eventManager:RemoveListeners(self)
end

return MainPage
