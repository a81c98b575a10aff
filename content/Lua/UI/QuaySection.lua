-- The captain's walk on the quay: Game/Quay.lua.
local Language = require("Game.Language")
local Quay = require("Game.Quay")

local QuaySection = {}

function QuaySection:Init(section)
    self.widgets = section:GetComponentsNeed()
    eventManager:AddListener("language", self, function() self:show() end)
    self:show()
    Quay.open()
end

function QuaySection:show()
    Language.write(self.widgets)
end

function QuaySection:DoDestroy()
    eventManager:RemoveListeners(self)
    Quay.close()
end

return QuaySection
