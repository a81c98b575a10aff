-- A word that rises below a thing on the screen and fades, over all pages: coins that come in, or what is missing.
--
--   local rise = require("Game.Rise")
--   rise("40 more coins", button.Transform)
local objects = ResourceManager.AssetManager.instance

return function(text, thing)
    local layer = Quillmark.UI.UIItemManager.Ins:GetUILay(Quillmark.UI.EUILay.EFFECT)
    local word = objects:SyncLoadObj("UI/Pieces/Word.objtpl", layer.LayRoot)
    local middle = thing.Rect.Center
    word.Transform.Position = thing:PointToWorld(Engine.Vector3(middle.x, middle.y, 0))
    word:GetBelow(Engine.Label).Text = text
    word:Get(Quillmark.UI.TweenAlpha):SetOnFinished(function() objects:DestroyObj(word) end)
end
