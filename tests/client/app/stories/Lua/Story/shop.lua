local openPage = require("Framework.Pages").open

local shop = { goods = { "fish", "tea", "silk" } }

return {
    function()
        openPage("ShopPage", shop)
        return true
    end,
    function() return Play.Tap("Main/ShopPage/Panel/Name") end,
    function() return Play.Write("Ada") end,
    function() return Play.TapText("tea") end,
    function() return shop.bought and Play.Tap("Main/ShopPage/Panel/Leave") end,
    function() return shop.isLeft and not Play.Finds("Main/ShopPage") and shop.name .. " bought " .. shop.bought end,
}
