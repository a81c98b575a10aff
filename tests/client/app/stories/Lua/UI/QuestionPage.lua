local QuestionPage = {}

function QuestionPage:Init(page, widgets)
    local question = page:GetParam()
    widgets.text.Text = question.content
    for i, answer in ipairs({ widgets.yes, widgets.no }) do
        answer.onClick:Add(function()
            Quillmark.UI.UIItemManager.Ins:ClosePage(page.Id)
            question.action(i - 1)
        end)
    end
end

return QuestionPage
