-- The sea chart: a tap sends the fleet there, and at a lair it asks what to do. Game/ChartView.lua shows the sea behind
-- it.
local Account = require("Game.Account")
local Battle = require("Game.Battle")
local Chart = require("Game.Chart")
local ChartCamera = require("Game.ChartCamera")
local ChartView = require("Game.ChartView")
local Language = require("Game.Language")
local News = require("Game.News")
local place = require("UI.MainPage").place
local openPage = require("Framework.Pages").open
local text = Language.text

local ChartSection = {}

function ChartSection:Init(section)
    place(section)
    self.widgets = section:GetComponentsNeed()
    Language.write(self.widgets)
    eventManager:AddListener("language", self, function() Language.write(self.widgets) end)
    eventManager:AddListener("arrival", self, function() self:ask() end)
    eventManager:AddListener("course", self, function()
        if not Chart.way[1] then return end -- the fleet is there already
        Account.learn("sailing")
        self.widgets.tapTheSea.Owner.Active = false
    end)
    self.widgets.tapTheSea.Owner.Active = not Account.knows("sailing")
    self.widgets.find.onClick:Add(ChartCamera.follow)
    ChartView.open(section, Chart.sail)
    if Chart.isAtLair() then self:ask() end
end

function ChartSection:ask()
    local lair = Chart.lair()
    local function onAnswer(button)
        Chart.leaveLair()
        if button == 0 then self:attack(lair) end
    end
    local question = text("shallAttack", Language.pick(lair.name))
    HostcodeToLuaFunction.UI_ShowPopup(question, 2, onAnswer, { text("attack"), text("notNow") })
end

function ChartSection:attack(lair)
    Battle.begin(function()
        Chart.win(lair)
        openPage("ChestPage", nil, Quillmark.UI.EUILay.PLOT) -- the chest
    end, Chart.isLast(lair))
end

function ChartSection:DoDestroy()
    News.see("chart")
    ChartView.close()
end

return ChartSection
