-- A chest from a pool opens each time for the function that it got when it was made. In a row, it opens for that entry alone.
local objects = ResourceManager.AssetManager.instance
local made, opened = nil, 0

local function open(events, seconds)
    local clips = events.Owner:Get(Engine.Animation)
    clips:Play("open")
    clips:Advance(seconds)
end

return {
    function()
        for _ = 1, 2 do
            local chests = objects:SyncLoadObj_Pool("UI/Chests.objtpl")
            local events = chests.Transform:Find("Chest").Owner:Get(Quillmark.Framework.UI.AnimationCustomEvt)
            if chests ~= made then events:RegisterEvtListener("IsOpen", function() opened = opened + 1 end) end
            made = chests
            open(events, 0.4)
            objects:DestroyObj_Pool(chests)
        end
        return true
    end,
    function()
        for i = 1, 2 do
            local chests = objects:SyncLoadObj_Pool("UI/Chests.objtpl")
            local row = chests.Transform:Find("Chest").Owner
            Quillmark.UI.UIHelper.CreatePart(row, chests.Transform, 1, function(_, widgets)
                if i == 1 then widgets.events:RegisterEvtListener("IsOpen", function() opened = opened + 10 end) end
                if i == 1 then open(widgets.events, 0.1) else widgets.sceneNode:Get(Engine.Animation):Advance(0.4) end
            end)
            objects:DestroyObj_Pool(chests)
        end
        objects:DestroyObj(objects:SyncLoadObj_Pool("UI/Chests.objtpl"))
        return "opened " .. opened .. " times"
    end,
}
