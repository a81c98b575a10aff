-- A picture from the quay, as a card with greetings. A touch puts it away.
local Account = require("Game.Account")
local Language = require("Game.Language")
local pages = Quillmark.UI.UIItemManager.Ins

local PostcardPage = {}

local SHAPE = 1.6 -- of the picture, in heights: the middle of what was taken

function PostcardPage:Init(page, widgets)
    local picture = page:GetParam()
    self.picture = picture
    local shape = picture.Width / picture.Height
    local part = Engine.Vector2(math.min(1, SHAPE / shape), math.min(1, shape / SHAPE))
    widgets.picture.Texture = picture
    widgets.picture.UvRect = Engine.Rect((Engine.Vector2(1, 1) - part) * 0.5, part)
    widgets.greetings.Text = Language.text("greetings", Language.pick(Account.server.name))
    widgets.leave.onClick:Add(function() pages:ClosePage(page.Id) end)
end

function PostcardPage:DoDestroy()
    self.picture:Destroy()
end

return PostcardPage
