-- The first of the game's sources to run, before Game/LuaApp.lua: what the client calls, and all others rely on.

-- Has the client look for updates at its next start too: docs/updates.md. It comes before all that may fail, or a slip there
-- would keep the update that mends it from players; and if this fails, the game goes on.
local AssetMgr = Quillmark.Framework.AssetManager.AssetMgr
pcall(Quillmark.Framework.FileUtils.DeleteFile, AssetMgr.ASSET_LIST_FILE_CHECK_PATH)

require("Framework.CSUtil")
require("Framework.Meta")
require("Framework.EventManager")
require("Framework.PlatformWrapper")
require("Framework.HostcodeToLuaFunction")
require("Framework.Screen")
require("Framework.Back")
