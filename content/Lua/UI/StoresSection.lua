-- The goods: a click asks how much to buy or sell.
local Stores = require("Game.Stores")
local text = require("Game.Language").text

local StoresSection = {}

function StoresSection:Init(section)
    self.section, self.widgets = section, section:GetComponentsNeed()
    for _, event in ipairs({ "language", "coins" }) do
        eventManager:AddListener(event, self, function() self:show() end)
    end
    self:show()
end

function StoresSection:show()
    Quillmark.UI.UIHelper.CreatePart(self.widgets.good, self.widgets.goods, #Stores.goods, function(index, row)
        local good = Stores.goods[index]
        row.picture.Sprite = self.section:GetAssetSprite("UI/town.png[" .. good.name .. "]")
        row.name.Text = text(good.name)
        row.price.Text = tostring(Stores.price(good))
        row.stock.Text = good.stock > 0 and tostring(good.stock) or ""
        row.press.onClick:Add(function()
            Quillmark.UI.UIItemManager.Ins:OpenPage(5, OCDictionary("luaParam", good), Quillmark.UI.EUILay.PLOT)
        end)
    end)
end

function StoresSection:DoDestroy()
    eventManager:RemoveListeners(self)
end

return StoresSection
