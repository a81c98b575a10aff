-- Hit for the last time, a pirate goes to the pool while he still flashes. The next one is himself again.
local objects = ResourceManager.AssetManager.instance
local pirate

return {
    function()
        pirate = objects:SyncLoadObj_Pool("Ships/Captain.objtpl")
        pirate.Transform.Position = Engine.Vector3()
        local avatar = pirate:Get(Quillmark.Public.AvatarExtendedPublic)
        avatar:ReplacePredefinedMaterial("Red")
        avatar:CallLater(function() avatar:ReplacePredefinedMaterial() end, 0.5)
        return true
    end,
    function()
        if Play.Colour() ~= "red" then return end
        objects:DestroyObj_Pool(pirate)
        assert(objects:SyncLoadObj_Pool("Ships/Captain.objtpl") == pirate)
        pirate.Transform.Position = Engine.Vector3()
        return true
    end,
    function()
        if Play.Colour() ~= "white" and Engine.Time.Scale > 0 then return end -- a halted game's flash lasts
        objects:DestroyObj(pirate)
        return "sails again"
    end,
}
