-- Makes objects of classes, for the client: a page "UI.LoginPage" is one of what Lua/UI/LoginPage.lua returns.
-- Its listeners at the eventManager end with it.
CSUtil = {}

function CSUtil.CreateLuaClass(path)
    if path == "" then error("its line in Lua/Config has no lua_class_path", 0) end
    local class = require(path)
    if type(class) ~= "table" then error(path .. " has to return its table", 0) end
    local object = setmetatable({}, { __index = class })
    function object:DoDestroy()
        eventManager:RemoveListeners(self)
        if class.DoDestroy then class.DoDestroy(self) end
    end
    return object
end
