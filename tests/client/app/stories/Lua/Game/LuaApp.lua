-- Plays the stories of the folder Story, which Stories.cpp names one after the other, and tells it how each ended.
--
-- A story is a list of steps. Each is called in every frame until it gives something true, and what the last one gives
-- is how the story ends.
local Loading = require("Framework.Loading")

local LuaApp = {}

local host
local hasBegun = false
local story, steps, number

-- What is different from the usual game, for each step that a story takes.
local ways = {
    Halted = function(step)
        Engine.Time.Scale = 0
        return step()
    end,
    Coroutines = function(step) return coroutine.wrap(step)() end,
    Restarts = function(step)
        if number > #steps // 2 and Play.LeavesOnce() then return host:RestartGame() end
        return step()
    end,
}

function LuaApp.onInit(app)
    host = app
end

function LuaApp.start()
    if Quillmark.Public.App.Instance then SDK.QuillMarkSDKManager.InitSDK() end -- that host leaves it to the game
    Loading.leave()
    hasBegun = true
end

function LuaApp.update()
    if not hasBegun or Play.Story() == "" then return end
    if story ~= Play.Story() then
        story, number = Play.Story(), 1
        steps = require("Story." .. story)
    end
    local way = ways[Play.Way()] or function(step) return step() end
    local isWell, result = pcall(way, steps[number])
    if not isWell then return Play.End(result) end
    if not result then return end
    number = number + 1
    Play.Reach(number)
    if number > #steps then Play.End(result) end
end

function LuaApp.onDestroy() end

return LuaApp
