local openPage = require("Framework.Pages").open
local pages = Quillmark.UI.UIItemManager.Ins

local shop = { goods = {} }
local below, page, hint

return {
    function()
        below = openPage("QuestionPage", { content = "Below" })
        page = openPage("ShopPage", shop)
        return true
    end,
    function() return Play.Tap("Main/ShopPage/Panel/Name") end,
    function() return Play.Write("Ada") end,
    function() return Play.PressBack() end,
    function()
        if not shop.name then return false end
        pages:HidePage(openPage("ShopPage", { goods = {} })) -- nobody sees it
        HostcodeToLuaFunction.UI_ShowPopup("Leave?", 2, function() shop.isAsked = true end, { "Yes", "No" })
        return true
    end,
    function() return Engine.EventSystem.Current() and Play.PressBack() end, -- the question lies over the way out
    function() return Play.Tap("Attention/QuestionPage/Panel/No") end,
    function()
        if not shop.isAsked or not Engine.EventSystem.Current() or shop.isLeft then return false end
        pages:GetPage(page).Owner:Add(Engine.CanvasGroup).BlocksPointers = false -- fingers meet the page below there
        hint = openPage("QuestionPage", { content = "There is the way out" })
        pages:GetPage(hint).Owner:Add(Engine.TouchPenetrate)
        return true
    end,
    function() return Engine.EventSystem.Current() and Play.PressBack() end,
    function()
        if not shop.isLeft then return false end
        pages:ClosePage(below)
        pages:ClosePage(hint)
        return "wrote " .. (shop.name == "" and "nothing" or shop.name) .. ", and left"
    end,
}
