-- The first of the game's sources to run, before Game/LuaApp.lua: what the client calls, and all others rely on.
require("Framework.CSUtil")
require("Framework.Meta")
require("Framework.EventManager")
require("Framework.PlatformWrapper")
require("Framework.HostcodeToLuaFunction")
