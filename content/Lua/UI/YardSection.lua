-- The yard: a click buys what it offers.
local Company = require("Game.Company")
local text = require("Game.Language").text

local YardSection = {}

function YardSection:Init(section, pageId)
    self.section = section
    self.widgets = section:GetComponentsNeed()
    eventManager:AddListener("language", self, function() self:show() end)
    eventManager:AddListener("coins", self, function() self:show() end)
    eventManager:AddListener("yard", self, function() self:show() end)
end

function YardSection:DoShow()
    self:show()
end

function YardSection:show()
    self.widgets.title.Text = text("theYard")
    Quillmark.UI.UIHelper.CreatePart(self.widgets.group, self.widgets.groups, #Company.yard, function(index, group)
        group.heading.Text = text(Company.yard[index].name)
        self:showWorks(group, Company.yard[index].works)
    end)
end

function YardSection:showWorks(group, works)
    Quillmark.UI.UIHelper.CreatePart(group.work.Owner, group.works, #works, function(index, row)
        local work = works[index]
        row.medal.Sprite = self.section:GetAssetSprite(
            work.medal and "UI/ui.png[" .. work.medal .. "]" or "UI/ships.png[" .. work.name .. "]")
        row.name.Text = text(work.name)
        row.about.Text = work.done and text("built") or text("offer", text(work.about), work.price)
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
