-- The picture that stands in front of a game while it loads.
local Loading = {}

-- Fills its bar, and lets it fade away.
function Loading.leave()
    local picture = Quillmark.Vesper.VesperAppBgTrans.Instance
    if not picture then return end -- the game has begun anew
    picture:setPercent(1)
    local fade = Quillmark.UI.TweenAlpha.Begin(picture.Owner, 0.5, 0)
    fade:SetOnFinished(function() picture.Owner:Destroy() end)
end

return Loading
