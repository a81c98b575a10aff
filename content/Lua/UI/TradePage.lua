-- How much of a good to buy or sell: a wheel of numbers, and two buttons.
local Stores = require("Game.Stores")
local rise = require("Game.Rise")
local text = require("Game.Language").text
local pages = Quillmark.UI.UIItemManager.Ins

local TradePage = {}

local AMOUNTS = { 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 20, 30, 40, 50, 60, 70, 80, 90, Stores.MOST } -- a few swipes for all

function TradePage:Init(page, widgets)
    self.page, self.widgets, self.good = page, widgets, page:GetParam()
    self.data = { picture = self.good.picture, name = text(self.good.name) }
    widgets.wheel:SetElementInfo(#AMOUNTS, #AMOUNTS - 1)
    widgets.wheel:SetUpdateFunction(function(index, chosen, slot)
        slot:GetBelow(Engine.Label).Text = tostring(AMOUNTS[index + 1])
        if index == chosen then self:choose(AMOUNTS[index + 1]) end
    end)
    widgets.wheel:SetDefaultSelectIndex(0)
    eventManager:AddListener("coins", self, function() self:choose(self.amount) end) -- prices change as ships come home
    for sign, button in pairs({ [1] = widgets.buy, [-1] = widgets.sell }) do
        Quillmark.Lua.UIEventListener.Get(button.Owner).onClick = function() -- also while it can't be pressed
            local obstacle = Stores.obstacle(self.good, sign * self.amount)
            if not button.IsInteractable and obstacle then rise(obstacle, button.Transform) end
        end
    end
end

function TradePage:choose(amount)
    local price = Stores.price(self.good)
    self.amount = amount
    self.data.price, self.data.stock, self.data.cost = price, Stores.stock(self.good), amount * price
    self.widgets.buy.IsInteractable = Stores.canBuy(self.good, amount)
    self.widgets.sell.IsInteractable = Stores.canBuy(self.good, -amount)
end

-- Buys with 1, sells with -1.
function TradePage:trade(sign)
    eventManager:RemoveListeners(self) -- or the buttons would tell already why there can't be another trade
    Stores.buy(self.good, sign * self.amount)
    self:close()
end

function TradePage:close()
    pages:ClosePage(self.page.Id)
end

return TradePage
