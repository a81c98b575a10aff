-- The way back from pages that lie over others: Escape, which is a phone's back key too, and a tap beside the panel of the
-- topmost one. Both press the button that leaves it: the last one below what Config/uiPageConfig.lua names as `leave`.
-- Where another page or the loading picture covers that button, fingers can't reach it, nor can Escape. While somebody
-- writes, that ends it only.
local pages = Quillmark.UI.UIItemManager.Ins

local function leaveButton(page)
    local config = Meta.Get("uiPageConfig", page.KeyId)
    local place = page.Transform:Find(config.leave)
    local buttons = place and place.Owner:GetAllBelow(QuillButton) or {}
    return buttons[#buttons] or error(('uiPageConfig.lua: %s has no button in "%s", to leave it'):format(config.name, config.leave), 0)
end

local function isOver(page, other) -- within a layer, the latest is on top
    return page.LayId > other.LayId or page.LayId == other.LayId and page.Order > other.Order
end

local function isCovered(page)
    local corners = leaveButton(page).Transform:Corners()
    local camera = Quillmark.UI.UIProxy.Instance:GetUICamera()
    for _, hit in ipairs(Engine.EventSystem.Hits(Engine.ScreenPoint.FromWorld((corners[1] + corners[3]) / 2, camera))) do
        if hit.Owner:GetAbove(Quillmark.Vesper.VesperAppBgTrans) then return true end
        local other = hit.Owner:GetAbove(Quillmark.UI.UILuaPage)
        if not hit.Owner:GetAbove(Engine.TouchPenetrate) then return other and isOver(other, page) end
    end
end

local function topmost()
    local top
    for _, page in pairs(pages.m_pageMap) do
        local canLeave = page.Owner.Active and Meta.Get("uiPageConfig", page.KeyId).leave
        if canLeave and (not top or isOver(page, top)) then top = page end
    end
    return top
end

local last -- the id of the page that was on top

local function listen(page)
    local panel = page.Transform:Find("Panel")
    if not panel then return end -- a tap means something else there
    Quillmark.Lua.UIEventListener.Get(page.Owner).onClickPosition = function(_, event)
        local isBeside = not Engine.ScreenPoint.IsIn(panel, event.Position, event.Camera)
        if page.Id == last and isBeside and not event.IsDragging then leaveButton(page):Press() end
    end
end

Engine.Frame.On(Engine.EPhase.INPUT, function()
    if not Engine.EventSystem.Current() then return end -- one comes or goes
    local page = topmost()
    if page and page.Id ~= last then listen(page) end
    last = page and page.Id
    local isAsked = Engine.Input.WentKeyDown(Engine.EKey.ESCAPE) and not Engine.Input.IsTyping()
    if page and isAsked and not isCovered(page) then leaveButton(page):Press() end
end)
