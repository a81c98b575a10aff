-- The first of the game's sources to run, before Game/LuaApp.lua: what the client calls, and all others rely on.
require("Framework.CSUtil")
require("Framework.Meta")
require("Framework.EventManager")
require("Framework.PlatformWrapper")
require("Framework.HostcodeToLuaFunction")
require("Framework.Screen")
require("Framework.Back")

-- Has the client look for updates at its next start too, even if the scripts that follow fail: docs/updates.md.
local AssetMgr = Quillmark.Framework.AssetManager.AssetMgr
Quillmark.Framework.FileUtils.DeleteFile(AssetMgr.ASSET_LIST_FILE_CHECK_PATH)
