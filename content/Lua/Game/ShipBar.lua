-- A life bar over a ship of a battle, on the rect `layer` of a page. What a hit has taken is seen for a moment longer.
local ScreenPoint = Engine.ScreenPoint

local ShipBar = {}
ShipBar.__index = ShipBar

local FALLS = 0.6 -- bars a second
local RED = Engine.Color(0.94, 0.33, 0.34) -- of pirates. Battle/Bar.objtpl has the captain's colour

function ShipBar.new(ship, layer)
    local bar = ResourceManager.AssetManager.instance:SyncLoadObj("Battle/Bar.objtpl", layer).Transform
    local life = bar:Find("Life").Owner:Get(Quillmark.Framework.UI.LifebarMesh)
    if ship.isPirate then life.BloodColor = RED end
    return setmetatable({ ship = ship, layer = layer, bar = bar, life = life, seen = 1 }, ShipBar)
end

-- In every frame.
function ShipBar:update(camera, seconds)
    local left = self.ship.life
    self.seen = math.max(left, self.seen - FALLS * seconds)
    self.life:SetValueInfo(left, 0, self.seen - left)
    self.bar.Owner.Active = self.seen > 0
    local canvas = self.layer.Owner:GetAbove(Engine.Canvas)
    local _, place = ScreenPoint.ToRect(self.layer, ScreenPoint.FromWorld(self.ship.mast.Position, camera), canvas.SeenBy)
    self.bar.LocalPosition = Engine.Vector3(place.x, place.y, 0)
end

return ShipBar
