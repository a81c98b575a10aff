-- How it all began.
local Account = require("Game.Account")
local Language = require("Game.Language")
local Tables = require("Framework.Tables")
local openPage = require("Framework.Pages").open
local pages = Quillmark.UI.UIItemManager.Ins

local StoryPage = {}

function StoryPage:Init(page, widgets)
    Language.write(widgets)
    local function leave()
        pages:ClosePage(page.Id)
        if Account.knows("story") then return end
        Account.learn("story")
        openPage("MainPage") -- the desk waits for new captains to have heard it
    end
    widgets.leave.onClick:Add(leave)
    for _, part in pairs(Tables.Story) do widgets.tale:AddString(Language.pick(part)) end
    widgets.tale:Play(leave)
end

return StoryPage
