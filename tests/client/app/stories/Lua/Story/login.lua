local name

return {
    function()
        PlatformWrapper:Ask(PlatformWrapper.LOGIN, SDK.QuillMarkSDKManager.Login, function(answer)
            name = answer.userName
        end)
        return true
    end,
    function() return name end,
}
