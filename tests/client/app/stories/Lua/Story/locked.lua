local board, button, group

return {
    function()
        board = Engine.SceneObject("Board")
        board:Add(Engine.Canvas).Order = 9999
        button = Engine.SceneObject("Button", board.Transform):Add(Engine.Image)
        button.Color = Engine.Color(1, 0, 0)
        group = button.Owner:Add(Quillmark.UI.GrayGroup)
        return true
    end,
    function()
        if Play.Colour() ~= "red" then return end
        -- A press locks it, and has it flash.
        group.Gray = true
        button.Material = Quillmark.Framework.AssetManager.AssetMgr.GetAssetMaterial("Ships/white.mat")
        return true
    end,
    function()
        if Play.Colour() ~= "grey" then return end
        button.Material = nil
        return true
    end,
    function()
        if Play.Colour() ~= "grey" then return end
        group.Gray = false
        return true
    end,
    function()
        if Play.Colour() ~= "red" then return end
        board:Destroy()
        return "unlocked again"
    end,
}
