local openPage = require("Framework.Pages").open
local pages = Quillmark.UI.UIItemManager.Ins

local shop = { goods = {} }
local page, question, field

return {
    function()
        page = openPage("ShopPage", shop)
        question = openPage("QuestionPage", { content = "What is your name?" })
        return true
    end,
    function()
        if not Engine.EventSystem.Current() then return false end
        pages:ClosePage(question)
        field = pages:GetPage(page).Transform:Find("Panel/Name").Owner:Get(Engine.InputField)
        field:Activate()
        return Play.Write("Ada") -- while the question still moves out
    end,
    function()
        if field.Text ~= "Ada" then return false end
        field.OnEndEdit:Add(function() pages:HidePage(page) end)
        pages:ClosePage(page) -- as all do for a battle
        return true
    end,
    function() return shop.name and Engine.EventSystem.Current() and "wrote " .. shop.name end,
}
