-- What a captain is called from now on, and the medal that comes with it.
local Language = require("Game.Language")
local Pirates = require("Game.Pirates")
local Tables = require("Framework.Tables")
local pages = Quillmark.UI.UIItemManager.Ins

local RankPage = {}

local DROPS = 0.45 -- seconds until the medal falls into its place

function RankPage:Init(page, widgets)
    local medal = Tables.Medal[Pirates.medal()]
    Language.write(widgets)
    widgets.medal.Sprite = page:GetAssetSprite(medal.picture)
    widgets.leave.onClick:Add(function() pages:ClosePage(page.Id) end)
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
