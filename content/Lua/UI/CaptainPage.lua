-- A captain's card: who it is, and a star for each gift, the further out the greater.
local Gifts = require("Game.Gifts")
local Language = require("Game.Language")
local Screen = require("Framework.Screen")
local Tables = require("Framework.Tables")
local openPage = require("Framework.Pages").open
local pages = Quillmark.UI.UIItemManager.Ins

local CaptainPage = {}

local RADIUS = 95 -- of the web
local LEAST = 0.25 -- where on the way to its edge a gift of 0 is
local APART = 16 -- from there to the names

function CaptainPage.open(captain)
    openPage("CaptainPage", captain, Quillmark.UI.EUILay.PLOT)
end

function CaptainPage:Init(page, widgets)
    local captain = page:GetParam()
    local gifts, medal = Gifts.of(captain), Tables.Medal[captain.medal]
    self.page = page
    self.data = {
        portrait = captain.portrait, title = Gifts.title(gifts),
        medal = medal and medal.picture, rank = medal and Language.pick(medal),
    }
    Screen.write(widgets.name, captain.name, 25)
    widgets.shape:SetData(gifts, true)
    Quillmark.UI.UIHelper.CreatePart(widgets.gift, widgets.gifts, #gifts, function(index, gift)
        local angle = 2 * math.pi * (index - 1) / #gifts -- from the top, to the right
        local corner = Engine.Vector2(math.sin(angle), math.cos(angle)) * RADIUS
        gift.star.AnchoredPosition = corner * (LEAST + (1 - LEAST) * gifts[index])
        gift.name.Text = Language.text(Tables.Gift[index].name)
        local aside = math.sin(angle) * (APART + gift.name.PreferredWidth / 2)
        gift.name.Transform.AnchoredPosition = Engine.Vector2(corner.x + aside, corner.y * 1.24)
    end)
end

function CaptainPage:close()
    pages:ClosePage(self.page.Id)
end

return CaptainPage
