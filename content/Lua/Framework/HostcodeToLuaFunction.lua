-- What the client asks the scripts for.
HostcodeToLuaFunction = {}

-- Shows a text with up to three buttons. `action` gets the index of the one that is pressed, from 0.
function HostcodeToLuaFunction.UI_ShowPopup(content, kind, action, buttons, layer)
    local param = OCDictionary("luaParam", { content = content, action = action, buttons = buttons })
    Quillmark.UI.UIItemManager.Ins:OpenPage(4, param, layer or Quillmark.UI.EUILay.ATTENTION)
end
