local EnvPathString = Quillmark.Framework.Enviornment.EnvPathString
local code

return {
    function()
        PlatformWrapper:Ask(5, function() Platform.getVersionInfo("{}") end, function(hosts)
            local downloader = Downloader()
            downloader:setVersionInfo(require("Framework.Json").encode(hosts))
            downloader:start()
            local file = tostring(EnvPathString("songs/waltz.ogg").FromPersist)
            downloader:exec_request("songs/waltz.ogg", file .. ".part", file, function(_, result) code = result end, "", 0)
        end)
        return true
    end,
    function() return code and "ended with " .. code end,
}
