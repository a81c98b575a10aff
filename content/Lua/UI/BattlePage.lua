-- Over a battle: the curtain behind which it comes and goes, the ships' life bars, a word for the victory, and a way out.
local Battle = require("Game.Battle")
local Language = require("Game.Language")
local ShipBar = require("Game.ShipBar")
local pages = Quillmark.UI.UIItemManager.Ins

local BattlePage = {}

local FAREWELL, FEAST = 5.5, 10 -- seconds to see the last pirate go down, and the last one of all

function BattlePage:Init(page, widgets)
    Language.write(widgets)
    self.page, self.widgets, self.isLast = page, widgets, page:GetParam().isLast
    widgets.leave.onClick:Add(function() self:leave() end)
    self:draw(function() self:open() end)
end

function BattlePage:open()
    self.bars = {}
    for _, fleet in ipairs(Battle.open(self.page.Id, function() self:celebrate() end)) do
        for _, ship in ipairs(fleet) do table.insert(self.bars, ShipBar.new(ship, self.widgets.bars.Transform)) end
    end
    EventManager.Instance:RegisterEvent(EventManager.EventType.BattleStart, function()
        self.widgets.bars:PlayLogic(true, "", true)
    end)
    self.page:CallLater(function()
        for _, bar in ipairs(self.bars) do bar:update(Engine.Camera.Main(), Engine.Time.Delta()) end
    end, 0, 0.001) -- in every frame
end

function BattlePage:celebrate()
    local widgets = self.widgets
    widgets.bars:PlayLogic(false, "", true)
    widgets.victory.Text = Language.text(self.isLast and "lastVictory" or "victory")
    widgets.word.Active = true
    SoundManager.Instance:PlayAudio("Rank")
    if self.isLast then Battle.lightFireworks() end
    self.page:CallLater(function() self:leave() end, self.isLast and FEAST or FAREWELL)
end

function BattlePage:leave()
    if self.leaves then return end
    self.leaves = true
    local onWon = self.page:GetParam().onWon
    self:draw(function()
        self.bars = {}
        self.widgets.all.Active = false
        Battle.close()
        if onWon then onWon() end
    end, function() pages:ClosePage(self.page.Id) end)
end

-- Closes the curtain, has the scene changed behind it, and opens it again.
function BattlePage:draw(change, onOpened)
    local curtain = self.widgets.curtain
    curtain:SetOneShotOnFinished(function()
        change()
        if onOpened then curtain:SetOneShotOnFinished(onOpened) end
        curtain:PlayLogic(false, "", true)
    end)
    curtain:PlayLogic(true, "", true)
end

function BattlePage:DoDestroy()
    if not self.leaves then Battle.close() end -- nobody waited for the curtain
end

return BattlePage
