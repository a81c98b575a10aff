local ShopPage = {}

function ShopPage:Init(page, widgets)
    local shop = page:GetParam()
    widgets.name.OnEndEdit:Add(function(name) shop.name = name end)
    widgets.goods:SetParam(widgets.good, function(param)
        for number, cell in pairs(param.tblParts) do
            cell.name.Text = shop.goods[tonumber(number)]
            cell.press.onClick:Add(function() shop.bought = cell.name.Text end)
        end
    end, #shop.goods, true)
    widgets.leave.onClick:Add(function()
        Quillmark.UI.UIItemManager.Ins:ClosePage(page.Id)
        shop.isLeft = true
    end)
end

return ShopPage
