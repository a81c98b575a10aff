-- The sea chart: a tap sends the fleet there, and at a lair it asks what to do. Game/ChartView.lua shows the sea behind
-- it.
local Chart = require("Game.Chart")
local ChartCamera = require("Game.ChartCamera")
local ChartView = require("Game.ChartView")
local Language = require("Game.Language")
local News = require("Game.News")
local View = require("Game.View")
local place = require("UI.MainPage").place
local openPage = require("Framework.Pages").open
local text = Language.text

local ChartSection = {}

function ChartSection:Init(section)
    place(section)
    self.widgets = section:GetComponentsNeed()
    Language.write(self.widgets)
    eventManager:AddListener("language", self, function() Language.write(self.widgets) end)
    eventManager:AddListener("won", self, function() self.widgets.tapTheSea.Owner.Active = false end)
    self.widgets.tapTheSea.Owner.Active = not Chart.won[1]
    self.widgets.find.onClick:Add(ChartCamera.follow)
    ChartView.open(section, Chart.sail)
    section:CallLater(function()
        if Chart.isAtLair() and View.isFree() then self:ask() end
    end, 0, 0.001) -- in every frame: another page may lie over the chart as the fleet arrives
end

function ChartSection:ask()
    local lair = Chart.lair()
    local function onAnswer(button)
        if button == 0 then openPage("BattlePage", lair, Quillmark.UI.EUILay.PLOT) else Chart.leaveLair() end
    end
    local question = text("shallAttack", Language.pick(lair.name))
    HostcodeToLuaFunction.UI_ShowPopup(question, 2, onAnswer, { text("attack"), text("notNow") })
end

function ChartSection:DoDestroy()
    News.see("chart")
    ChartView.close()
end

return ChartSection
