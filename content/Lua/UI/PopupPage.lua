-- A question with up to three buttons: see Framework/HostcodeToLuaFunction.lua.
local text = require("Game.Language").text
local pages = Quillmark.UI.UIItemManager.Ins

local PopupPage = {}

function PopupPage:Init(page, widgets)
    local question = page:GetParam()
    widgets.text.Text = question.content
    Quillmark.UI.UIHelper.CreatePart(widgets.button, widgets.buttons, #question.buttons, function(index, button)
        button.text.Text = question.buttons[index] == "" and text("ok") or question.buttons[index]
        button.press.onClick:Add(function()
            pages:ClosePage(page.Id)
            if question.action then question.action(index - 1) end
        end)
    end)
end

return PopupPage
