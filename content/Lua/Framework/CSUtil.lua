-- Makes objects of classes, for the client: a page "UI.LoginPage" is one of what Lua/UI/LoginPage.lua returns.
CSUtil = {}

function CSUtil.CreateLuaClass(path)
    local class = require(path)
    if type(class) ~= "table" then error(path .. " has to return its table", 0) end
    return setmetatable({}, { __index = class })
end
