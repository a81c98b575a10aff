-- A pirate's chest: it springs open, and its coins fly to the desk's counter.
local Language = require("Game.Language")
local Pirates = require("Game.Pirates")
local Tables = require("Framework.Tables")
local pages = Quillmark.UI.UIItemManager.Ins

local ChestPage = {}

local OPENS = 0.94 -- seconds, as UI/Chest/open.anim has it
local COINS = 8    -- that fly, as in the page's template

function ChestPage:Init(page, widgets)
    Language.write(widgets)
    local share = Pirates.chest // COINS
    widgets.found.Text = Language.text("found", Pirates.chest, Language.turn(Tables.Find, Pirates.sunk))
    widgets.mask:SetTarget(widgets.counter)
    widgets.arrival:SetEffPlayListener(function()
        SoundManager.Instance:PlayAudio("Coin")
        Pirates.take(share)
    end)
    widgets.take.onClick:Add(function()
        pages:ClosePage(page.Id)
        Pirates.take(Pirates.chest) -- all that still flies
        if Pirates.isMedalNew() then pages:OpenPage(11, nil, Quillmark.UI.EUILay.PLOT) end
    end)
    page:CallLater(function()
        SoundManager.Instance:PlayAudio("Chest")
        widgets.light:Play()
        widgets.sparks:Play()
        widgets.coins:PlayAnim()
    end, OPENS)
end

return ChestPage
