-- The ranks of all captains, and a button that goes to one's own.
local Language = require("Game.Language")
local Ranks = require("Game.Ranks")
local Screen = require("Framework.Screen")
local meet = require("UI.CaptainPage").open
local widgetsOf = require("Framework.Widgets")
local place = require("UI.MainPage").place

local RanksSection = {}

function RanksSection:Init(section)
    place(section)
    self.section, self.widgets = section, section:GetComponentsNeed()
    local list = self.widgets.captains
    for _, event in ipairs({ "language", "coins" }) do
        eventManager:AddListener(event, self, function()
            self:show()
            list:RefreshActiveCellViews()
        end)
    end
    self.widgets.findMe.onClick:Add(function() list:JumpToDataIndex(Ranks.own() - 1) end)
    list:SetProtos({ self.widgets.captain })
    list:SetFillItemCallback(function(row, _, index) self:fill(index + 1, widgetsOf(row.sceneNode)) end)
    list:SetParam(Ranks.count)
    self:show()
end

function RanksSection:show()
    self.widgets.myRank.Text = Language.text("myRank", Ranks.own())
end

function RanksSection:fill(rank, row)
    local captain = Ranks.get(rank)
    row.rank.Text = tostring(rank)
    row.portrait.Sprite = self.section:GetAssetSprite(captain.portrait)
    Screen.write(row.name, captain.name, 21)
    row.coins.Text = Language.short(captain.coins)
    row.own.Owner.Active = captain.isOwn == true
    row.meet.onClick:Add(function() meet(captain) end)
end

return RanksSection
