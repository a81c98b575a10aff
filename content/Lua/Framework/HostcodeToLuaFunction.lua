-- What the client asks the scripts for.
HostcodeToLuaFunction = {}

-- Shows a text with up to three buttons on page 4, which Config/uiPageConfig.lua keeps for that. `action` gets the index
-- of the one that is pressed, from 0. Without buttons there is one to leave by, "", for which that page has a word.
function HostcodeToLuaFunction.UI_ShowPopup(content, kind, action, buttons, layer)
    if not buttons or #buttons == 0 then buttons = { "" } end
    local param = OCDictionary("luaParam", { content = content, action = action, buttons = buttons })
    Quillmark.UI.UIItemManager.Ins:OpenPage(4, param, layer or Quillmark.UI.EUILay.ATTENTION)
end

-- Tells whether the game has the movie "intro.mp4" in its folder `movie`.
function HostcodeToLuaFunction.ExistCgRecourcesByPath(path)
    return { Quillmark.Framework.AssetManager.AssetMgr.Instance.CurAssetList:IsResFileExist("movie", path) }
end

-- Gives a text in the player's language. A game puts its own in place of this: the sample does in Game/Language.lua.
function HostcodeToLuaFunction.UI_FormatText(name, args)
    return { false, "the game has no HostcodeToLuaFunction.UI_FormatText, which gives the text \"" .. name .. '"' }
end
