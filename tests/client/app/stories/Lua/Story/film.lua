local movies = Quillmark.GD.Video.VideoPlayManager.GetInstance()
local film, size, hasEnded

return {
    function()
        film = movies:InitAndPlay("film.mp4", function() hasEnded = true end)
        return true
    end,
    function()
        local player = film:GetMediaPlayer()
        size = player and player.Size
        return size and size.x > 0 and player.Seconds > 0.5
    end,
    function()
        if not hasEnded then return end
        movies:Destroy(film)
        return ("%d x %d, to its end"):format(size.x, size.y)
    end,
}
