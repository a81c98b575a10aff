-- The sea chart: a tap sends the fleet there, and at a lair it asks what to do. Game/ChartView.lua shows the sea behind it.
local Chart = require("Game.Chart")
local ChartView = require("Game.ChartView")
local Language = require("Game.Language")
local News = require("Game.News")
local pages = Quillmark.UI.UIItemManager.Ins
local text = Language.text

local ChartSection = {}

function ChartSection:Init(section)
    self.widgets = section:GetComponentsNeed()
    Language.write(self.widgets)
    eventManager:AddListener("language", self, function() Language.write(self.widgets) end)
    eventManager:AddListener("arrival", self, function() self:ask() end)
    self.widgets.find.onClick:Add(ChartView.follow)
    ChartView.open(section, Chart.sail)
    if Chart.isAtLair() then self:ask() end
end

function ChartSection:ask()
    News.see("chart")
    local lair = Chart.lair
    local function onAnswer(button)
        Chart.leaveLair()
        if button == 0 then self:attack(lair) end
    end
    local question = text("shallAttack", Language.pick(lair.name))
    HostcodeToLuaFunction.UI_ShowPopup(question, 2, onAnswer, { text("attack"), text("notNow") })
end

function ChartSection:attack(lair)
    Chart.win(lair)
    pages:OpenPage(10, nil, Quillmark.UI.EUILay.PLOT)
end

function ChartSection:DoDestroy()
    eventManager:RemoveListeners(self)
    ChartView.close()
end

return ChartSection
