-- A captain's card: who it is, and a star for each gift, the further out the greater.
local Gifts = require("Game.Gifts")
local Language = require("Game.Language")
local Tables = require("Framework.Tables")
local pages = Quillmark.UI.UIItemManager.Ins

local CaptainPage = {}

local RADIUS = 120 -- of the web
local LEAST = 0.25 -- where on the way to its edge a gift of 0 is

function CaptainPage.open(captain)
    pages:OpenPage(6, OCDictionary("luaParam", captain), Quillmark.UI.EUILay.PLOT)
end

function CaptainPage:Init(page, widgets)
    local captain = page:GetParam()
    local gifts = Gifts.of(captain)
    widgets.portrait.Sprite = page:GetAssetSprite(captain.portrait)
    widgets.name.Text = captain.name
    widgets.title.Text = Gifts.title(gifts)
    local medal = Tables.Medal[captain.medal]
    widgets.medal.Owner.Active = medal ~= nil
    if medal then
        widgets.medal.Sprite = page:GetAssetSprite(medal.picture)
        widgets.rank.Text = Language.pick(medal)
    end
    widgets.shape:SetData(gifts, true)
    widgets.close.onClick:Add(function() pages:ClosePage(page.Id) end)
    Quillmark.UI.UIHelper.CreatePart(widgets.gift, widgets.gifts, #gifts, function(index, gift)
        local angle = 2 * math.pi * (index - 1) / #gifts -- from the top, to the right
        local corner = Engine.Vector2(math.sin(angle), math.cos(angle)) * RADIUS
        gift.star.AnchoredPosition = corner * (LEAST + (1 - LEAST) * gifts[index])
        gift.name.Transform.AnchoredPosition = Engine.Vector2(corner.x * 1.42, corner.y * 1.17)
        gift.name.Text = Language.text(Tables.Gift[index].name)
    end)
end

return CaptainPage
