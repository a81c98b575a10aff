-- The ships: a click sends one out.
local Company = require("Game.Company")
local Guide = require("Game.Guide")
local News = require("Game.News")
local text = require("Game.Language").text
local widgetsOf = require("Framework.Widgets")
local place = require("UI.MainPage").place

local FleetSection = {}

function FleetSection:Init(section, pageId)
    place(section)
    self.section = section
    self.widgets = section:GetComponentsNeed()
    self.widgets.ships:SetUpdateFunction(function(index, item)
        local ship = Company.ships[index + 1]
        if ship then self:fill(ship, widgetsOf(item)) end
        return ship ~= nil
    end, false)
    eventManager:AddListener("language", self, function() self:show() end)
    eventManager:AddListener("fleet", self, function() self:show() end)
end

function FleetSection:DoShow()
    self:show()
end

function FleetSection:show()
    self.widgets.title.Text = text("yourFleet")
    self.widgets.ships:UpdateItem(true)
end

function FleetSection:fill(ship, card)
    card.picture.Sprite = self.section:GetAssetSprite(ship.picture)
    card.name.Text = text(ship.name)
    card.about.Text = ship.left and text("atSea") or text("voyage", Company.voyage(ship))
    card.press.IsInteractable = not ship.left
    card.grey.Gray = ship.left ~= nil
    card.way.Active = ship.left ~= nil
    if ship.left then
        local bar = card.way:Get(ProgressBar)
        bar.Progress = 1 - ship.left / ship.time
        bar:PlayProgressAnimation(0, 1, ship.left, true)
    end
    card.press.onClick:Add(function() Company.send(ship) end)
    card.new.Owner.Active = not ship.left and News.count("fleet/" .. ship.name) > 0
    Guide.note(ship.name, card.press)
end

function FleetSection:DoDestroy()
    News.see("fleet")
end

return FleetSection
