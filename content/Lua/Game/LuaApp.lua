local LuaApp = {}

function LuaApp.onInit(app) end

function LuaApp.start()
    print("Hello from content/Lua/Game/LuaApp.lua")
end

function LuaApp.update(seconds) end

function LuaApp.lateUpdate(seconds) end

return LuaApp
