local objects = ResourceManager.AssetManager.instance
local captain, avatar, twin, hasFaded

return {
    function()
        captain = objects:SyncLoadObj("Ships/Captain.objtpl")
        avatar = captain:Get(Quillmark.Public.AvatarExtendedPublic)
        avatar:ReplacePredefinedMaterial("Red")
        return true
    end,
    function()
        if Play.Colour() ~= "red" then return end
        twin = Engine.SceneObject.Copy(captain)
        twin.Active = false
        avatar:AlphaTransitTo(0, 0.2, function() hasFaded = true end)
        return true
    end,
    function()
        if not hasFaded and Engine.Time.Scale > 0 then return end -- figures stand still with their game
        avatar:ReplacePredefinedMaterial()
        return true
    end,
    function()
        if Play.Colour() ~= "white" then return end
        objects:DestroyObj(captain)
        return true
    end,
    function()
        twin.Active = true
        if Play.Colour() ~= "red" then return end
        twin:Destroy()
        return "each has its own look"
    end,
}
