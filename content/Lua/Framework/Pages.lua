-- Opens pages by their names in Config/uiPageConfig.lua.
--
--   local openPage = require("Framework.Pages").open
--   openPage("MainPage")
--   openPage("TradePage", good, Quillmark.UI.EUILay.PLOT) -- over it, and page:GetParam() gives the good
local Pages = {}

local numbers = {}
for number, page in pairs(require("Config.uiPageConfig")) do numbers[page.name or number] = number end

function Pages.open(name, param, layer)
    local number = numbers[name] or error("there is no page " .. tostring(name), 2)
    return Quillmark.UI.UIItemManager.Ins:OpenPage(number, param ~= nil and OCDictionary("luaParam", param) or nil, layer)
end

return Pages
