local openPage = require("Framework.Pages").open

local shop = { goods = {} }

return {
    function()
        openPage("ShopPage", shop)
        return true
    end,
    function() return Play.Tap("Main/ShopPage/Panel/Name") end,
    function() return Play.Write("Ada") end,
    function() return Play.PressBack() end,
    function() return shop.name and not shop.isLeft and Play.PressBack() end,
    function() return shop.isLeft and "wrote " .. (shop.name == "" and "nothing" or shop.name) .. ", and left" end,
}
