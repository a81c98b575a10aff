-- A word that rises below a thing on the screen and fades, over all pages: coins that come in, or what is missing.
--
--   local rise = require("Game.Rise")
--   rise("40 more coins", button.Transform)
local UI, Vector3 = Quillmark.UI, Engine.Vector3

local BELOW, WAY = 36, 40 -- on the screen for which pages are made
local READING, FADING = 0.9, 0.5 -- seconds

return function(text, thing)
    local layer = UI.UIItemManager.Ins:GetUILay(UI.EUILay.EFFECT)
    local word = Engine.SceneObject("Word", layer.LayRoot)
    word.Layer = layer.Owner.Layer
    local place, middle = word:MakeRect(), thing.Rect.Center
    place.Position = thing:PointToWorld(Vector3(middle.x, middle.y, 0))
    UI.UIProxy.SetCanvasLayer(word:Add(Engine.Canvas), layer, 0)
    word:Add(Engine.CanvasGroup)

    local label, edge = word:Add(Engine.Label), word:Add(Engine.Outline)
    label.Text, label.Size, label.Color = text, 28, Engine.Color(1, 0.81, 0.54)
    label.Anchor, label.Wraps, label.IsTarget = Engine.ETextAnchor.MIDDLE_CENTER, false, false
    edge.Color, edge.Offset = Engine.Color(0.16, 0.09, 0.25), Engine.Vector2(2, 2)

    local goal = place.AnchoredPosition3D - Vector3(0, BELOW, 0)
    place.AnchoredPosition3D = goal - Vector3(0, WAY, 0)
    UI.TweenPosition.Begin(word, READING, goal)
    local fade = UI.TweenAlpha.Begin(word, FADING, 0)
    fade.delay = READING
    fade:SetOnFinished(function() word:Destroy() end)
end
