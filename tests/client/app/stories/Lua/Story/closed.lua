local openPage = require("Framework.Pages").open
local pages = Quillmark.UI.UIItemManager.Ins

return {
    function()
        for _ = 1, 4 do pages:HidePage(openPage("ShopPage", { goods = {} })) end
        for id in pairs(pages.m_pageMap) do pages:ClosePage(id) end -- hidden ones go at once
        return true
    end,
    function() return #pages.m_pageMap == 0 and "no page is left" end,
}
