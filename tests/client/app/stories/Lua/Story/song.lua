local hasEnded

return {
    function() return SoundManager.Instance:PreLoad("Song_bank") end,
    function()
        SoundManager.Instance:PlayAudioWithCallBack("Song", nil, { SoundCallbackType.EndOfEvent },
            function() hasEnded = true end)
        return true
    end,
    function() return Play.Hears() end,
    function() return hasEnded and "heard to its end" end,
}
