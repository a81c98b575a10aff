-- Makes objects of classes, for the client: a page "UI.LoginPage" is one of what Lua/UI/LoginPage.lua returns.
CSUtil = {}

function CSUtil.CreateLuaClass(path)
    return setmetatable({}, { __index = require(path) })
end
