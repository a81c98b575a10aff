-- The ships: a click sends one out.
local Company = require("Game.Company")

local FleetSection = {}

function FleetSection:Init(section, pageId)
    self.section = section
    self.widgets = section:GetComponentsNeed()
    self.widgets.title.Text = "Your fleet  <size=19><color=#c9b8f0>舰队</color></size>"
    eventManager:AddListener("fleet", self, function() self:show() end)
end

function FleetSection:DoShow()
    self:show()
end

function FleetSection:show()
    Quillmark.UI.UIHelper.CreatePart(self.widgets.row, self.widgets.rows, #Company.ships, function(index, row)
        local ship = Company.ships[index]
        row.medal.Sprite = self.section:GetAssetSprite("UI/ui.png[" .. ship.medal .. "]")
        row.name.Text = ship.name
        row.about.Text = ship.left and "At sea  航行中" or ("Brings %d coins in %d s"):format(ship.pay * Company.pay, ship.trip / Company.speed)
        row.press.IsInteractable = not ship.left
        row.press.onClick:Add(function() self:ask(ship) end)
    end)
end

function FleetSection:ask(ship)
    local function onAnswer(button)
        if button == 0 then Company.send(ship) end
    end
    HostcodeToLuaFunction.UI_ShowPopup("Shall she set sail?\n" .. ship.name, 2, onAnswer, { "Set sail  启航", "Not yet  再等等" })
end

function FleetSection:DoDestroy()
    eventManager:RemoveListeners(self)
end

return FleetSection
