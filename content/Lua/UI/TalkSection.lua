-- What captains say. New lines come in below while one reads.
local Language = require("Game.Language")
local News = require("Game.News")
local Ranks = require("Game.Ranks")
local Talk = require("Game.Talk")
local meet = require("UI.CaptainPage").open
local widgetsOf = require("Framework.Widgets")

local TalkSection = {}

function TalkSection:Init(section)
    self.section, self.widgets = section, section:GetComponentsNeed()
    eventManager:AddListener("language", self, function() self:show() end)
    eventManager:AddListener("talk", self, function() self:grow() end)
    self.widgets.answer.OnEndEdit:Add(function(words)
        if words == "" then return end
        self.widgets.answer.Text = ""
        Talk.say(words)
        self.widgets.lines:FastScrollToEnd()
    end)
    self:show()
end

function TalkSection:show()
    Language.write(self.widgets)
    local list = self.widgets.lines
    list:Refit({ list:CreateGroupInfo(0, #Talk.lines, false, function(item)
        self:fill(Talk.lines[item.Id + 1], widgetsOf(item.Trans.Owner))
    end) })
    list:Refresh(false, false, nil, nil, 0, #Talk.lines - 1, true)
end

-- Who reads further up stays there.
function TalkSection:grow()
    local list = self.widgets.lines
    local follows = list:IsScrollEnd()
    list:RefreshGroupCount(0, #Talk.lines)
    if follows then list:ScrollToEnd() end
end

function TalkSection:fill(line, row)
    row.portrait.Sprite = self.section:GetAssetSprite("UI/captains.png[" .. line.captain.portrait .. "]")
    row.name.Text = line.captain.name
    row.text.Text = Talk.read(line)
    row.own.Owner.Active = line.captain.isOwn == true
    row.meet.onClick:Add(function() meet(line.captain) end)
    Quillmark.Lua.UIEventListener.Get(row.text.Owner).onClickPosition = function(_, event)
        local number = tonumber(row.text:LinkAt(event.Position, event.Camera))
        if number then meet(Ranks.captain(number)) end
    end
end

function TalkSection:DoDestroy()
    eventManager:RemoveListeners(self)
    News.see("town/talk")
end

return TalkSection
