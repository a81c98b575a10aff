-- The log of all voyages, which opens at the latest.
local Company = require("Game.Company")
local text = require("Game.Language").text

local LogSection = {}

function LogSection:Init(section)
    self.section, self.widgets = section, section:GetComponentsNeed()
    for _, event in ipairs({ "language", "fleet" }) do
        eventManager:AddListener(event, self, function() self:show() end)
    end
    self:show()
end

function LogSection:show()
    local tales = text("tales")
    Quillmark.UI.UIHelper.CreatePart(self.widgets.voyage, self.widgets.voyages, #Company.log, function(index, row)
        local voyage = Company.log[index]
        row.picture.Sprite = self.section:GetAssetSprite("UI/ships.png[" .. voyage.ship .. "]")
        row.name.Text = text("voyageOf", index, text(voyage.ship))
        row.pay.Text = "+" .. voyage.pay
        row.tale.Text = tales[(index - 1) % #tales + 1]
    end)
    self.widgets.list.VerticalPosition = 0
end

function LogSection:DoDestroy()
    eventManager:RemoveListeners(self)
end

return LogSection
