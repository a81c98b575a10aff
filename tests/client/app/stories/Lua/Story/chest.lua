local objects = ResourceManager.AssetManager.instance
local chests, chest, clips
local coins = 0

local function fill() -- as a countdown does
    local row = chests.Transform:Find("Chest").Owner
    Quillmark.UI.UIHelper.CreatePart(row, chests.Transform, 1, function(_, widgets) chest = widgets end)
end

return {
    function()
        chests = objects:SyncLoadObj("UI/Chests.objtpl", Engine.SceneObject.Find("UIBaseRoot/Canvas/Main").Transform)
        fill()
        clips = chest.sceneNode:Get(Engine.Animation)
        chest.events:RegisterEvtListener("IsOpen", function() coins = coins + 10 end)
        return clips:Play("open")
    end,
    function()
        fill()
        clips:Advance(0.02) -- clips stand still with their game
        return coins > 0
    end,
    function()
        objects:DestroyObj(chests)
        return coins .. " coins, though its row was filled anew"
    end,
}
