-- The ranks of all captains, and a button that goes to one's own.
local Ranks = require("Game.Ranks")
local text = require("Game.Language").text

local RanksSection = {}

local SHOWN = 30

function RanksSection:Init(section)
    self.section, self.widgets, self.first = section, section:GetComponentsNeed(), 1
    for _, event in ipairs({ "language", "coins" }) do
        eventManager:AddListener(event, self, function() self:show() end)
    end
    self.widgets.findMe.onClick:Add(function()
        self.first = math.max(1, math.min(Ranks.own() - 2, Ranks.count - SHOWN + 1))
        self:show()
    end)
    self:show()
end

function RanksSection:show()
    self.widgets.myRank.Text = text("myRank", Ranks.own())
    Quillmark.UI.UIHelper.CreatePart(self.widgets.captain, self.widgets.captains, SHOWN, function(index, row)
        local rank = self.first + index - 1
        local captain = Ranks.get(rank)
        row.rank.Text = tostring(rank)
        row.portrait.Sprite = self.section:GetAssetSprite("UI/captains.png[" .. captain.portrait .. "]")
        row.name.Text = captain.name
        row.coins.Text = tostring(captain.coins)
        row.own.Owner.Active = captain.isOwn == true
    end)
end

function RanksSection:DoDestroy()
    eventManager:RemoveListeners(self)
end

return RanksSection
