-- The goods: a click asks how much to buy or sell.
local Stores = require("Game.Stores")
local text = require("Game.Language").text
local place = require("UI.MainPage").place
local openPage = require("Framework.Pages").open

local StoresSection = {}

function StoresSection:Init(section)
    place(section)
    self.section, self.widgets = section, section:GetComponentsNeed()
    for _, event in ipairs({ "language", "coins" }) do
        eventManager:AddListener(event, self, function() self.widgets.goods:Refresh(false) end)
    end
    self.widgets.goods:SetParam(self.widgets.good, function(param)
        for number, cell in pairs(param.tblParts) do self:fill(Stores.goods[tonumber(number)], cell) end
    end, #Stores.goods, true)
end

function StoresSection:fill(good, cell)
    cell.picture.Sprite = self.section:GetAssetSprite(good.picture)
    cell.name.Text = text(good.name)
    cell.price.Text = tostring(Stores.price(good))
    cell.stock.Text = Stores.stock(good) > 0 and tostring(Stores.stock(good)) or ""
    cell.press.onClick:Add(function()
        openPage("TradePage", good, Quillmark.UI.EUILay.PLOT)
    end)
end

return StoresSection
