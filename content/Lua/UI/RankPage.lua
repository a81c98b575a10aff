-- What a captain is called from now on, and the medal that comes with it.
local Language = require("Game.Language")
local Pirates = require("Game.Pirates")
local Progress = require("Framework.Progress")
local Tables = require("Framework.Tables")
local openPage = require("Framework.Pages").open
local pages = Quillmark.UI.UIItemManager.Ins

local RankPage = {}

local DROPS = 0.45 -- seconds until the medal falls into its place

-- Opens if there is a medal that the captain hasn't seen.
function RankPage.tell()
    if Pirates.isMedalNew and Pirates.medal() > 0 then openPage("RankPage", nil, Quillmark.UI.EUILay.PLOT) end
end

function RankPage:Init(page, widgets)
    local medal = Tables.Medal[Pirates.medal()]
    Language.write(widgets)
    widgets.medal.Sprite = page:GetAssetSprite(medal.picture)
    widgets.leave.onClick:Add(function()
        pages:ClosePage(page.Id)
        Pirates.isMedalNew = false
        Progress.save()
    end)
    widgets.drop:SetOnFinished(function()
        widgets.name.Text = Language.pick(medal)
        widgets.light:Play()
        widgets.stars:Play()
    end)
    page:CallLater(function()
        SoundManager.Instance:PlayAudio("Rank")
        widgets.medal.Owner.Active = true
        widgets.drop:Play(true, "", true)
    end, DROPS)
end

return RankPage
