local V2 = Engine.Vector2
local pager, tab

local function list(x)
    local object = Engine.SceneObject("List", Engine.SceneObject.Find("UIBaseRoot/Canvas/Main").Transform)
    local content, one = Engine.SceneObject("Content", object.Transform), object:Add(Engine.ScrollRect)
    object.Transform.AnchoredPosition, object.Transform.SizeDelta = V2(x, 0), V2(300, 300)
    content:Add(Engine.Image)
    content.Transform.SizeDelta = V2(300, 3000)
    one.Content, one.IsHorizontal = content, false
    one.VerticalPosition = 1
    return one
end

return {
    function()
        pager, tab = list(-200), list(200)
        tab.Owner.Active = false
        tab.VerticalPosition = 0.3 -- where the player has left it
        pager.OnChanged:Add(function(place)
            if place.y > 0.9 or tab.Owner.Active then return end
            tab.Owner.Active = true
            tab.VerticalPosition = 1
        end)
        return true
    end,
    function()
        pager.Velocity = V2(0, 1500) -- a swipe
        return true
    end,
    function() return tab.Owner.Active and pager.Velocity.y == 0 end,
    function()
        local place = tab.VerticalPosition
        pager.Owner:Destroy()
        tab.Owner:Destroy()
        return ("the next tab begins at %.1f"):format(place)
    end,
}
