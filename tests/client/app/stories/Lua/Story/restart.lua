local Loading = require("Framework.Loading")

local isEnding = false

return {
    function()
        if Play.LeavesOnce() then
            isEnding = true
            Loading.restart()
            Loading.leave() -- as a page does that comes up only now
        end
        return not isEnding and "began anew"
    end,
}
