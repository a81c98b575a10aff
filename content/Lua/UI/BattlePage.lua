-- Over a battle: the curtain behind which it comes and goes, and a way out of it.
local Battle = require("Game.Battle")
local Language = require("Game.Language")
local pages = Quillmark.UI.UIItemManager.Ins

local BattlePage = {}

function BattlePage:Init(page, widgets)
    Language.write(widgets)
    self.curtain = widgets.curtain
    local onWon = page:GetParam().onWon
    local function leave()
        if self.leaves then return end
        self.leaves = true
        self:draw(function()
            Battle.close()
            if onWon then onWon() end
        end, function() pages:ClosePage(page.Id) end)
    end
    widgets.leave.onClick:Add(leave)
    self:draw(function() Battle.open(page.Id, leave) end)
end

-- Closes the curtain, has the scene changed behind it, and opens it again.
function BattlePage:draw(change, onOpened)
    self.curtain:SetOneShotOnFinished(function()
        change()
        if onOpened then self.curtain:SetOneShotOnFinished(onOpened) end
        self.curtain:PlayLogic(false, "", true)
    end)
    self.curtain:PlayLogic(true, "", true)
end

function BattlePage:DoDestroy()
    if not self.leaves then Battle.close() end -- nobody waited for the curtain
end

return BattlePage
