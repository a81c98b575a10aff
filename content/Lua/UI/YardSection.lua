-- The yard: a click buys what it offers.
local Company = require("Game.Company")
local Guide = require("Game.Guide")
local News = require("Game.News")
local rise = require("Game.Rise")
local text = require("Game.Language").text
local widgetsOf = require("Framework.Widgets")
local place = require("UI.MainPage").place

local YardSection = {}

local HEADING, WORK = 0, 1 -- the kinds of groups in the template

function YardSection:Init(section, pageId)
    place(section)
    self.section = section
    self.widgets = section:GetComponentsNeed()
    for _, event in ipairs({ "language", "coins", "yard" }) do
        eventManager:AddListener(event, self, function() self:show() end)
    end

    local list, groups = self.widgets.works, {}
    for _, offer in ipairs(Company.yard) do
        table.insert(groups, list:CreateGroupInfo(HEADING, 1, false, function(item)
            widgetsOf(item.Trans.Owner).name.Text = text(offer.name)
        end))
        table.insert(groups, list:CreateGroupInfo(WORK, #offer.works, false, function(item)
            self:fill(offer.works[item.Id + 1], widgetsOf(item.Trans.Owner))
        end))
    end
    list:Refit(groups)
    list:Refresh(true, true, nil, nil, 0, 0, true)
    self:show()
end

function YardSection:show()
    self.widgets.title.Text = text("theYard")
    for group = 0, 2 * #Company.yard - 1 do self.widgets.works:UpdateGroupItemList(group) end
end

function YardSection:fill(work, row)
    row.medal.Sprite = self.section:GetAssetSprite(work.picture)
    row.name.Text = text(work.name)
    row.about.Text = work.done and text("built") or text("offer", text(work.about), work.price)
    row.press.IsInteractable = not work.done
    row.grey.Gray = not work.done and Company.coins < work.price
    row.press.onClick:Add(function()
        local missing = work.price - Company.coins
        if missing > 0 then return rise(text("moreCoins", missing), row.press.Transform) end
        if Company.build(work) then SoundManager.Instance:PlayAudio("Bell") end
    end)
    row.new.Owner.Active = News.count("yard/" .. work.name) > 0
    Guide.note(work.name, row.press)
end

function YardSection:DoDestroy()
    News.see("yard")
end

return YardSection
