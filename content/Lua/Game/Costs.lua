-- Finds the screen that costs too much: records for a while what the game does, and then tells in the console how many
-- milliseconds and draw calls each screen took that was open. Game/GM.lua has a command and a button for it.
local Frame, DRAWN = Engine.Frame, Engine.EPhase.DRAWN
local pages, lays = Quillmark.UI.UIItemManager.Ins, Quillmark.UI.EUILay

local Costs = {}

local DRAW_CALLS = 25 -- a column: docs/debugging.md tells what else there is

-- The page that lies on top, or what it shows in itself.
local function topmost()
    for lay = lays.PLATFORM, lays.MAIN, -1 do
        local open = pages:GetUILay(lay).Pages
        local page = #open > 0 and pages:GetPage(open[#open])
        if page then
            local shown = page.ShowSections
            local section = #shown > 0 and pages:GetUISection(shown[#shown], page.Id)
            return (section or page).Owner.Name
        end
    end
    return "none"
end

local function tell(record)
    local screens, names = {}, {}
    for row in record:gmatch("[^\n]+") do
        local columns = {}
        for column in row:gmatch("%S+") do table.insert(columns, column) end
        local name = columns[1]
        if not screens[name] then
            screens[name] = { frames = 0, calls = 0, work = 0 }
            table.insert(names, name)
        end
        local screen = screens[name]
        screen.frames = screen.frames + 1
        screen.calls = screen.calls + tonumber(columns[DRAW_CALLS])
        screen.work = screen.work + tonumber(columns[#columns]:match("%d+")) + 0.5 -- "4ms" is anything from 4 to 5
    end
    local function time(name) return screens[name].work / screens[name].frames end
    table.sort(names, function(one, other) return time(one) > time(other) end)
    for _, name in ipairs(names) do
        print(("%s: %.1f ms and %d draw calls a frame"):format(name, time(name), screens[name].calls // screens[name].frames))
    end
end

function Costs.record(seconds)
    local panel = Quillmark.Tools.UtilsConsole.Instance
    if not panel or panel.recordMemory then return end
    if panel.showMemory then panel:ToggleMemory() end -- one at a time
    panel.recordMemory = true
    panel:ToogleMemoryWithOutDisplay()
    PLMarkTag = topmost() -- the first column
    local last = Engine.Time.UnscaledNow() + seconds -- a halted game has costs too
    local function watch()
        PLMarkTag = topmost()
        if Engine.Time.UnscaledNow() < last then return end
        Frame.Off(DRAWN, watch)
        panel.recordMemory = false
        panel:ToogleMemoryWithOutDisplay()
        tell(panel.recordMemoryStr)
        Quillmark.RuntimeConsoleLite.RuntimeConsole.Visible = true
    end
    Frame.On(DRAWN, watch)
end

return Costs
