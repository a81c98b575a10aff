-- On the chart, fog gives way to the fleet.
local Account = require("Game.Account")
local AssetMgr = Quillmark.Framework.AssetManager.AssetMgr
local Chart = require("Game.Chart")
local ChartView = require("Game.ChartView")
local Day = require("Game.Day")
local Sea = require("Game.Sea")

local Vector3 = Engine.Vector3

local Voyage = { before = 1.8 }

local PACE = 1.6 -- times as fast as in the game

local pictures = {
    GetAssetSprite = function(_, name) return AssetMgr.GetAssetSprite(name) end,
    GetAssetSpriteAltas = function(_, name) return AssetMgr.GetAssetSpriteAltas(name) end,
}

function Voyage.open()
    Day.go(16.5)
    Account.server = { name = { en = "Port Hesper" } } -- the captain's port has its name
    Chart.begin()
    ChartView.open(pictures, function() end)
    Chart.sail(120, 84)
end

function Voyage.update(seconds)
    Chart.update(seconds * PACE)
    ChartView.update(seconds)
end

-- Without names.
function Voyage.look(part)
    local land = Engine.SceneObject.Find("Chart/Land").Transform
    for _, port in ipairs(Sea.ports) do land:Find(port.name.en .. "/Name").Owner.Active = false end
    land:Find("Fleet/Arrow").Owner.Active = false
    local x, y = Sea.placeOf(Chart.x, Chart.y)
    local camera = Engine.SceneObject.Find("Chart/Camera")
    camera.Transform.Position = Vector3(x + 3, y - 1.5, camera.Transform.Position.z)
    camera:Get(Engine.Camera).Height = 15 - 2.5 * part
end

return Voyage
