local objects = ResourceManager.AssetManager.instance
local sea, ship

local function moveTo(x)
    ship.LocalPosition = Engine.Vector3(x, 5, 0)
    return true
end

return {
    function()
        sea = objects:SyncLoadObj("Ships/Sea.objtpl")
        ship = sea.Transform:Find("Ship")
        local other = objects:SyncLoadObj("Ships/Sea.objtpl") -- of a second battle, which ends first
        objects:DestroyObj(other)
        return true
    end,
    function() return Play.Colour() == "black" and moveTo(12) end,
    function() return Play.Colour() == "red" and moveTo(0) end,
    function()
        if Play.Colour() ~= "black" then return end
        objects:DestroyObj(sea)
        return "the shadow went along"
    end,
}
