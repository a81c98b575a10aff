-- Over the battle for a lair, with which it opens: the curtain behind which the battle comes and goes, the ships' life bars,
-- a word for the victory, and a way out. Who has seen enough has won, too.
local Battle = require("Game.Battle")
local Chart = require("Game.Chart")
local Language = require("Game.Language")
local ShipBar = require("Game.ShipBar")
local fetch = require("Framework.Fetch")
local openPage = require("Framework.Pages").open
local pages = Quillmark.UI.UIItemManager.Ins

local BattlePage = {}

local FAREWELL, FEAST = 5.5, 10 -- seconds to see the last pirate go down, and the last one of all
local GLIMPSE = 2               -- of the feast that everybody sees

function BattlePage:Init(page, widgets)
    Language.write(widgets)
    self.page, self.widgets, self.lair = page, widgets, page:GetParam()
    widgets.leave.onClick:Add(function() self:leave() end)
    self:draw(true, function()
        fetch(Battle.NEEDS, function() self:open() end)
    end)
end

function BattlePage:open()
    self.bars = {}
    for _, fleet in ipairs(Battle.open(function() self:celebrate() end)) do
        for _, ship in ipairs(fleet) do table.insert(self.bars, ShipBar.new(ship, self.widgets.bars.Transform)) end
    end
    EventManager.Instance:RegisterEvent(EventManager.EventType.BattleStart, function()
        self.widgets.bars:PlayLogic(true, "", true)
    end)
    self.page:CallLater(function()
        for _, bar in ipairs(self.bars) do bar:update(Engine.Camera.Main(), Engine.Time.Delta()) end
    end, 0, 0.001) -- in every frame
    self:draw(false)
end

function BattlePage:celebrate()
    local widgets, isLast = self.widgets, Chart.isLast(self.lair)
    Chart.win(self.lair)
    widgets.bars:PlayLogic(false, "", true)
    widgets.victory.Text = Language.text(isLast and "lastVictory" or "victory")
    widgets.word.Active = true
    SoundManager.Instance:PlayAudio("Rank")
    if isLast then
        Battle.lightFireworks()
        widgets.leave.IsInteractable = false -- nobody misses that by a press that was for the battle
        self.page:CallLater(function() widgets.leave.IsInteractable = true end, GLIMPSE)
    end
    self.page:CallLater(function() self:leave() end, isLast and FEAST or FAREWELL)
end

function BattlePage:leave()
    if not Battle.isOn() then return end -- it has yet to come, or is out of sight
    if Chart.isLast(self.lair) and not self.lair.isOurs then return self:skip() end
    Chart.win(self.lair)
    self:draw(true, function()
        self.bars = {}
        self.widgets.all.Active = false
        Battle.close()
        openPage("ChestPage", nil, Quillmark.UI.EUILay.PLOT)
        self:draw(false, function() pages:ClosePage(self.page.Id) end)
    end)
end

-- To how the story ends.
function BattlePage:skip()
    self.widgets.leave.IsInteractable = false
    self:draw(true, function()
        Battle.win()
        self:draw(false)
    end)
end

-- Closes the curtain, behind which the scene changes, or opens it.
function BattlePage:draw(isClosing, onDrawn)
    local curtain = self.widgets.curtain
    if onDrawn then curtain:SetOneShotOnFinished(onDrawn) end
    curtain:PlayLogic(isClosing, "", true)
end

function BattlePage:DoDestroy()
    Battle.close() -- if nobody waited for the curtain
end

return BattlePage
