-- What Game/Guide.lua has to say, and a hand that points at what is to be pressed.
local Guide = require("Game.Guide")
local Language = require("Game.Language")
local pages = Quillmark.UI.UIItemManager.Ins

local GuidePage = {}

function GuidePage:Init(page, widgets)
    self.page, self.widgets = page, widgets
    widgets.leave.onClick:Add(Guide.leave)
    for _, event in ipairs({ "guide", "guideButton", "language" }) do
        eventManager:AddListener(event, self, function() self:show() end)
    end
    self:show()
    page:CallLater(function() self:point() end, 0, 0.001) -- in every frame: buttons move with their lists
end

function GuidePage:show()
    local step, button = Guide.step, Guide.button
    if not step then return pages:ClosePage(self.page.Id) end
    Language.write(self.widgets)
    self.widgets.sentence.Text = Language.text(step.sentence)
    self.widgets.mask.Owner.Active = step.thing ~= nil
    self.widgets.mask:SetTarget(button and button.Transform)
    self.widgets.hand.Owner.Active, self.widgets.spot.Owner.Active = button ~= nil, button ~= nil
    self:point()
end

function GuidePage:point()
    if not Guide.button then return end
    local button, page, rect = Guide.button.Transform, self.page.Transform, Guide.button.Transform.Rect
    local function find(x, y) return page:PointFromWorld(button:PointToWorld(Engine.Vector3(x, y, 0))) end
    local low, high = find(rect.Position.x, rect.Position.y), find(rect.Max.x, rect.Max.y)
    self.widgets.hand.LocalPosition, self.widgets.spot.LocalPosition = (low + high) * 0.5, (low + high) * 0.5
    self.widgets.spot.SizeDelta = Engine.Vector2(high.x - low.x, high.y - low.y)
end

return GuidePage
