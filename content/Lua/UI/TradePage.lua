-- How much of a good to buy or sell: a wheel of numbers, and two buttons.
local Stores = require("Game.Stores")
local text = require("Game.Language").text
local pages = Quillmark.UI.UIItemManager.Ins

local TradePage = {}

local MOST = 99

function TradePage:Init(page, widgets)
    self.widgets, self.good, self.amount = widgets, page:GetParam(), 1
    widgets.picture.Sprite = page:GetAssetSprite(self.good.picture)
    widgets.name.Text = text(self.good.name)
    widgets.price.Text = text("price", Stores.price(self.good))
    widgets.stock.Text = text("stock", self.good.stock)
    widgets.close.onClick:Add(function() pages:ClosePage(page.Id) end)
    local function trade(button, sign)
        button.onClick:Add(function()
            Stores.buy(self.good, sign * self.amount)
            pages:ClosePage(page.Id)
        end)
    end
    trade(widgets.buy, 1)
    trade(widgets.sell, -1)
    widgets.wheel:SetElementInfo(MOST, MOST - 1)
    widgets.wheel:SetUpdateFunction(function(index, chosen, slot)
        slot:GetBelow(Engine.Label).Text = tostring(index + 1)
        if index == chosen then self:choose(index + 1) end
    end)
    widgets.wheel:SetDefaultSelectIndex(0)
end

function TradePage:choose(amount)
    self.amount = amount
    local cost = amount * Stores.price(self.good)
    self.widgets.buyText.Text, self.widgets.sellText.Text = text("buy", cost), text("sell", cost)
    self.widgets.buy.IsInteractable = Stores.canBuy(self.good, amount)
    self.widgets.sell.IsInteractable = Stores.canBuy(self.good, -amount)
end

return TradePage
