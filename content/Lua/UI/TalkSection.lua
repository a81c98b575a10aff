-- What captains say. New lines come in below while one reads.
local Language = require("Game.Language")
local Talk = require("Game.Talk")

local TalkSection = {}

function TalkSection:Init(section)
    self.section, self.widgets = section, section:GetComponentsNeed()
    for _, event in ipairs({ "language", "talk" }) do
        eventManager:AddListener(event, self, function() self:show() end)
    end
    self.widgets.answer.OnEndEdit:Add(function(words)
        if words == "" then return end
        self.widgets.answer.Text = ""
        Talk.say(words)
    end)
    self:show()
end

function TalkSection:show()
    Language.write(self.widgets)
    Quillmark.UI.UIHelper.CreatePart(self.widgets.line, self.widgets.lines, #Talk.lines, function(index, row)
        local line = Talk.lines[index]
        row.portrait.Sprite = self.section:GetAssetSprite("UI/captains.png[" .. line.captain.portrait .. "]")
        row.name.Text = line.captain.name
        row.text.Text = Talk.read(line)
        row.own.Owner.Active = line.captain.isOwn == true
    end)
    self.widgets.list.VerticalPosition = 0
end

function TalkSection:DoDestroy()
    eventManager:RemoveListeners(self)
end

return TalkSection
