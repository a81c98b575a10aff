local objects = ResourceManager.AssetManager.instance
local boat, hull, painted

return {
    function()
        boat = objects:SyncLoadObj("Ships/Boat.objtpl")
        hull = boat:Get(Engine.MeshRenderer)
        painted = hull.OwnMaterial
        painted.Colors._Color = Engine.Color(1, 0, 0)
        return true
    end,
    function()
        if Play.Colour() ~= "red" then return end
        hull.Material = Quillmark.Framework.AssetManager.AssetMgr.GetAssetMaterial("Ships/white.mat")
        hull.OwnMaterial.Colors._Color = Engine.Color(1, 1, 0.9) -- it smoulders
        return true
    end,
    function()
        if Play.Colour() ~= "white" then return end
        collectgarbage()
        hull.Material = painted
        return true
    end,
    function()
        if Play.Colour() ~= "red" then return end
        objects:DestroyObj(boat)
        return "the boat is red again"
    end,
}
