-- The widgets of an item that a list has made, by the names in its LuaPart. It may have shown something else before: what
-- was added to its listeners then is gone.
return function(item)
    local part = item:Get(Quillmark.UI.LuaPart)
    Quillmark.UI.UIHelper.ClearLuaItemListner(part)
    return part:GetLuaTableParts()
end
