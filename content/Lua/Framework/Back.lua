-- The way back from pages that lie over others: Escape, which is a phone's back key too, and a tap beside the panel of the
-- topmost one. Both press the button that leaves it: the last one below what Config/uiPageConfig.lua names as `leave`.
-- While somebody writes, Escape only ends that.
local pages = Quillmark.UI.UIItemManager.Ins

local function press(page)
    local place = page.Transform:Find(Meta.Get("uiPageConfig", page.KeyId).leave)
    local buttons = place.Owner:GetAllBelow(QuillButton)
    buttons[#buttons]:Press()
end

local function topmost()
    local top
    for _, page in pairs(pages.m_pageMap) do -- within a layer, the latest is on top
        if Meta.Get("uiPageConfig", page.KeyId).leave and (not top or page.LayId >= top.LayId) then top = page end
    end
    return top
end

local function listen(page)
    local panel = page.Transform:Find("Panel")
    if not panel then return end -- a tap means something else there
    Quillmark.Lua.UIEventListener.Get(page.Owner).onClickPosition = function(_, event)
        local isBeside = not Engine.ScreenPoint.IsIn(panel, event.Position, event.Camera)
        if isBeside and not event.IsDragging then press(page) end
    end
end

local last              -- the id of the page that was on top
local isWriting = false -- whether a player was, before this frame's keys

Engine.Frame.On(Engine.EPhase.INPUT, function()
    local events = Engine.EventSystem.Current()
    if not events then return end -- one comes or goes
    local page = topmost()
    if page and page.Id ~= last then listen(page) end
    last = page and page.Id
    if page and not isWriting and Engine.Input.WentKeyDown(Engine.EKey.ESCAPE) then press(page) end
    local field = events.Selected and events.Selected:Get(Engine.InputField)
    isWriting = field ~= nil and field.IsWriting
end)
