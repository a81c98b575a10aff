-- What captains say. New lines come in below while one reads.
local Emoji = require("Game.Emoji")
local Language = require("Game.Language")
local News = require("Game.News")
local Ranks = require("Game.Ranks")
local Talk = require("Game.Talk")
local meet = require("UI.CaptainPage").open
local widgetsOf = require("Framework.Widgets")
local place = require("UI.MainPage").place

local TalkSection = {}

function TalkSection:Init(section)
    place(section)
    self.section, self.widgets = section, section:GetComponentsNeed()
    eventManager:AddListener("language", self, function() self:show() end)
    eventManager:AddListener("talk", self, function() self:grow() end)
    self.widgets.answer.OnEndEdit:Add(function()
        -- Without either key, a finger has gone elsewhere.
        if Engine.Input.WentKeyDown(Engine.EKey.ENTER) then self:say() end
        if Engine.Input.WentKeyDown(Engine.EKey.ESCAPE) then self.widgets.emojis.Owner.Active = false end
    end)
    self.widgets.sendButton.onClick:Add(function() self:say() end)
    self:offerEmoji()
    self:show()
end

function TalkSection:show()
    Language.write(self.widgets)
    local list, lines = self.widgets.lines, Talk.lines
    self.lines = lines
    list:Refit({ list:CreateGroupInfo(0, #lines, false, function(item)
        self:fill(lines[item.Id + 1], widgetsOf(item.Trans.Owner))
    end) })
    list:Refresh(false, false, nil, nil, 0, #lines - 1, true)
end

function TalkSection:say()
    local words = self.widgets.answer.Text
    if not words:find("%S") then return end
    self.widgets.answer.Text = ""
    self.widgets.emojis.Owner.Active = false
    Talk.say(words)
    self.widgets.lines:FastScrollToEnd()
end

-- Who goes there writes on afterwards.
function TalkSection:choose(button, onClick)
    button.onClick:Add(function()
        onClick()
        self.widgets.answer:Activate()
    end)
end

function TalkSection:offerEmoji()
    local answer, emojis = self.widgets.answer, self.widgets.emojis.Owner
    self.widgets.smileSign.Sprite = Emoji.picture(Emoji.all[1])
    self:choose(self.widgets.smile, function() emojis.Active = not emojis.Active end)
    Quillmark.UI.UIHelper.CreatePart(self.widgets.emoji, self.widgets.emojis, #Emoji.all, function(index, part)
        local info = Emoji.all[index]
        part.picture.Sprite = Emoji.picture(info)
        self:choose(part.sceneNode:Get(UIButtonExtension), function()
            local words = answer.Text .. "[" .. info.show .. "]"
            if utf8.len(words) <= answer.CharacterLimit then answer.Text = words end
        end)
    end)
end

-- Who reads further up stays there, until the oldest lines go.
function TalkSection:grow()
    local list = self.widgets.lines
    if self.lines ~= Talk.lines then return self:show() end
    local follows = list:IsScrollEnd()
    list:RefreshGroupCount(0, #Talk.lines)
    if follows then list:ScrollToEnd() end
end

function TalkSection:fill(line, row)
    row.portrait.Sprite = self.section:GetAssetSprite(line.captain.portrait)
    row.name.Text = line.captain.name
    row.text.Text = Emoji.write(Talk.read(line))
    row.own.Owner.Active = line.captain.isOwn == true
    row.meet.onClick:Add(function() meet(line.captain) end)
    Quillmark.Lua.UIEventListener.Get(row.text.Owner).onClickPosition = function(_, event)
        local number = tonumber(row.text:LinkAt(event.Position, event.Camera))
        if number then meet(Ranks.captain(number)) end
    end
end

function TalkSection:DoDestroy()
    News.see("town/talk")
end

return TalkSection
