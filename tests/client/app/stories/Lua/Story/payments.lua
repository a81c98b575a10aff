local heard = {}

-- The platform answers as soon as it is asked, unless the player has closed its window.
local function ask(type, what, isClosed)
    local function request()
        if not isClosed then Platform.sdkCallBack(type, '{"errornu":"0"}') end
    end
    PlatformWrapper:Ask(type, request, function() table.insert(heard, what) end)
end

return {
    function()
        ask(PlatformWrapper.HASH, "nobody", true)
        ask(PlatformWrapper.HASH, "Ada")
        ask(PlatformWrapper.PAY, "tea")
        ask(PlatformWrapper.PAY, "pears")
        return true
    end,
    function() return #heard == 3 and table.concat(heard, ", ") end,
}
