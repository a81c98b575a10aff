-- Spoken messages: records the player, and plays what others have left. One of it at a time, and the music is quiet then.
--
--   Voice.record(function(message, problem) ... end)     -- a message has a `url`, for whoever shall hear it, and `seconds`
--   Voice.stop()                                         -- the player has said it all
--   Voice.listen(message.url, function(problem) ... end) -- it is over
--   Voice.rest()                                         -- ends either; what the player was saying is gone
--
-- A problem is the name of a text that says what is wrong: see Game/Language.lua.
local SDKManager = SDK.QuillMarkSDKManager
local onVoice = PlatformWrapper.onVoice

local Voice = {}

local READY, STARTED, SENT, FETCHED, PLAYED = 0, 1, 2, 4, 5 -- what the client tells
local PROBLEMS = {
    [2002] = "noMicrophone", [2003] = "tooShort", [2004] = "noRoom", [2006] = "emptyBottle", [2007] = "emptyBottle",
    [2019] = "mayNotHear",
}

local task      -- what is under way: { speaks, url, path, onDone, since }
local sent = {} -- who waits for messages that are on their way to the server
local halt      -- when the app was paused

local function hush(isQuiet)
    SoundManager.Instance:SetMusicRTPCValue("Hush", isQuiet and 1 or 0)
end
hush(false) -- the game may have begun anew while somebody spoke

local function begin(what)
    Voice.rest()
    what.onDone = what.onDone or function() end
    task = what
    hush(true)
end

local function leave()
    local left = task
    task = nil
    hush(false)
    return left
end

local function problemOf(answer)
    local code = tonumber(answer.code)
    if code ~= 0 then return PROBLEMS[code] or "noVoice" end
end

local function fail(problem)
    local left = leave()
    if left.speaks then left.onDone(nil, problem) else left.onDone(problem) end
end

onVoice[READY] = function(answer)
    local problem = problemOf(answer)
    if task and problem then fail(problem) end
end

function Voice.record(onDone)
    begin({ speaks = true, onDone = onDone })
    SDKManager.StartRecord()
end

onVoice[STARTED] = function(answer)
    local problem = problemOf(answer)
    if not task or not task.speaks then
        if not problem then SDKManager.CancelRecord() end -- the player has let go meanwhile
    elseif problem then
        fail(problem)
    else
        task.since = Engine.Time.UnscaledNow()
    end
end

function Voice.stop()
    if not Voice.isRecording() then return end
    if not task.since then
        SDKManager.CancelRecord()
        return fail("tooShort")
    end
    table.insert(sent, leave().onDone)
    SDKManager.StopRecord()
end

-- It also ends by itself, when it is too long.
onVoice[SENT] = function(answer)
    local onDone = table.remove(sent, 1) or Voice.isRecording() and leave().onDone
    local problem = problemOf(answer)
    if onDone then onDone(not problem and { url = answer.url, seconds = answer.seconds } or nil, problem) end
end

function Voice.listen(url, onDone)
    begin({ url = url, onDone = onDone })
    if url and url ~= "" then return SDKManager.DownloadVoice(url) end
    local asked = task
    local function answer() -- for nobody else does
        if task == asked then fail("emptyBottle") end
    end
    Quillmark.Vesper.AppHost.Instance:CallLater(answer, 0)
end

onVoice[FETCHED] = function(answer)
    if not task or answer.url ~= task.url or task.path then return end -- it was wanted before
    local problem = problemOf(answer)
    if problem then return fail(problem) end
    task.path, task.since = answer.path, Engine.Time.UnscaledNow()
    SDKManager.PlayVoice(task.path)
end

onVoice[PLAYED] = function(answer)
    if task and task.path and answer.path == task.path then leave().onDone(problemOf(answer)) end
end

function Voice.rest()
    if not task then return end
    local left = leave()
    if left.speaks then return SDKManager.CancelRecord() end
    SDKManager.StopPlay()
    left.onDone()
end

function Voice.isRecording()
    return task ~= nil and task.speaks == true
end

-- Seconds since the microphone hears, or since the message began. Before that there is none.
function Voice.time()
    return task and task.since and (halt or Engine.Time.UnscaledNow()) - task.since
end

-- What plays goes on later, and all else ends.
function Voice.pause(isPaused)
    if isPaused and task and not task.path then Voice.rest() end
    SDKManager.OnApplicationPause(isPaused)
    local now = Engine.Time.UnscaledNow()
    if not isPaused and halt and Voice.time() then task.since = task.since + now - halt end
    halt = isPaused and now or nil
end

return Voice
