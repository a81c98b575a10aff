-- How much of a good to buy or sell: a wheel of numbers, and a button for each.
local Stores = require("Game.Stores")
local text = require("Game.Language").text
local pages = Quillmark.UI.UIItemManager.Ins

local TradePage = {}

local MOST = 99
local WHEEL = { above2 = -2, above1 = -1, chosen = 0, below1 = 1, below2 = 2 }

function TradePage:Init(page, widgets)
    self.widgets, self.good, self.amount = widgets, page:GetParam(), 1
    widgets.picture.Sprite = page:GetAssetSprite("UI/town.png[" .. self.good.name .. "]")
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
    for name, step in pairs(WHEEL) do
        widgets[name]:Get(QuillButton).onClick:Add(function() self:choose(self.amount + step) end)
    end
    self:choose(1)
end

function TradePage:choose(amount)
    if amount < 1 or amount > MOST then return end
    self.amount = amount
    for name, step in pairs(WHEEL) do
        local number = amount + step
        local label = self.widgets[name].Transform:Find("Number").Owner:Get(Engine.Label)
        label.Text = number >= 1 and number <= MOST and tostring(number) or ""
    end
    local cost = amount * Stores.price(self.good)
    self.widgets.buyText.Text, self.widgets.sellText.Text = text("buy", cost), text("sell", cost)
    self.widgets.buy.IsInteractable = Stores.canBuy(self.good, amount)
    self.widgets.sell.IsInteractable = Stores.canBuy(self.good, -amount)
end

return TradePage
