local answer

return {
    function()
        HostcodeToLuaFunction.UI_ShowPopup("Set sail?", 2, function(button) answer = button end, { "Yes", "No" })
        return true
    end,
    function() return Play.Tap("Attention/QuestionPage/Panel/No") end,
    function() return answer and not Play.Finds("Attention/QuestionPage") and "answered " .. answer end,
}
