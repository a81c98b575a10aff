-- The yard: a click buys what it offers.
local Company = require("Game.Company")

local YardSection = {}

function YardSection:Init(section, pageId)
    self.section = section
    self.widgets = section:GetComponentsNeed()
    self.widgets.title.Text = "The yard  <size=19><color=#c9b8f0>船坞</color></size>"
    eventManager:AddListener("coins", self, function() self:show() end)
    eventManager:AddListener("yard", self, function() self:show() end)
end

function YardSection:DoShow()
    self:show()
end

function YardSection:show()
    Quillmark.UI.UIHelper.CreatePart(self.widgets.row, self.widgets.rows, #Company.works, function(index, row)
        local work = Company.works[index]
        row.medal.Sprite = self.section:GetAssetSprite("UI/ui.png[" .. work.medal .. "]")
        row.name.Text = work.name
        row.about.Text = work.done and "Built  已建成" or work.about .. ", for " .. work.price .. " coins"
        row.press.IsInteractable = not work.done and Company.coins >= work.price
        row.press.onClick:Add(function()
            if Company.build(work) then SoundManager.Instance:PlayAudio("Bell") end
        end)
    end)
end

function YardSection:DoDestroy()
    eventManager:RemoveListeners(self)
end

return YardSection
