-- A pirate's chest: it springs open, and its coins fly to the desk's counter.
local Language = require("Game.Language")
local Pirates = require("Game.Pirates")
local Tables = require("Framework.Tables")
local tellRank = require("UI.RankPage").tell
local pages = Quillmark.UI.UIItemManager.Ins

local ChestPage = {}

local OPENS = 0.94 -- seconds, as UI/Chest/open.anim has it
-- As in the page's template, where groups of coins fly one after the other:
local COINS = 8   -- that fly
local LANDING = 4 -- the number of the group that is over as the first one lands

function ChestPage:Init(page, widgets)
    Language.write(widgets)
    local share = Pirates.chest // COINS
    widgets.found.Text = Language.text("found", Pirates.chest, Language.turn(Tables.Find, Pirates.sunk))
    widgets.mask:SetTarget(widgets.counter)
    widgets.take.onClick:Add(function()
        pages:ClosePage(page.Id)
        Pirates.take(Pirates.chest) -- all that still flies
        tellRank()
    end)
    page:CallLater(function()
        SoundManager.Instance:PlayAudio("Chest")
        widgets.light:Play()
        widgets.sparks:Play()
        widgets.coins:PlayAnim(nil, 0, function(group)
            local coin = group - LANDING + 1
            if coin < 1 or coin > COINS then return end
            SoundManager.Instance:PlayAudio("Coin")
            Pirates.take(coin < COINS and share or Pirates.chest)
        end)
    end, OPENS)
end

return ChestPage
