-- The harbour's music: its own, or a song that is fetched when somebody first chooses it, and then stays on the device.
--
--   Songs.choose(song) -- a row of tables/Song.csv; until it is there, the music goes on
--   eventManager:AddListener("song", self, function(problem) ... end) -- another one is chosen or heard
--
-- A problem is the name of a text that says why a song can't be had. Each has a bank, such as shanty.bank, whose event
-- "shanty" begins it. It is heard while the state "Song" has that name: see audio/Music_bank.bank.
local Json = require("Framework.Json")
local Tables = require("Framework.Tables")
local EnvPathString = Quillmark.Framework.Enviornment.EnvPathString
local FileUtils = Quillmark.Framework.FileUtils
local audio = Quillmark.Game.Shared.AudioMgr.Instance

local Songs = {
    own = Tables.Song[1], -- the harbour's
    chosen = nil,         -- what the player wants,
    heard = nil,          -- and what there is until that has come
}

local HOSTS, DISK_FULL = 5, 6 -- the platform's answer that names them, and why a download may fail

local function place(path)
    return tostring(EnvPathString(path).FromPersist)
end

-- The bank comes last: where it is, there is all of the song.
local function files(song)
    return { "songs/" .. song.name .. ".ogg", "songs/" .. song.name .. ".bank" }
end

local function endDownload(song)
    if song.downloader then song.downloader:Dispose() end
    song.downloader = nil
end

local function refuse(song, problem)
    endDownload(song)
    if song ~= Songs.chosen then return end
    Songs.choose(Songs.heard)
    eventManager:SendEvent("song", problem)
end

local function load(song)
    audio:LoadBankAsync(song.name, function(isLoaded)
        if not isLoaded then -- it is damaged: the next choice fetches it anew
            for _, file in ipairs(files(song)) do FileUtils.DeleteFile(place(file)) end
            return refuse(song, "noSong")
        end
        endDownload(song)
        song.isLoaded = true
        SoundManager.Instance:PlayAudio(song.name)
        if song == Songs.chosen then Songs.choose(song) end
    end)
end

local function fetch(song, number)
    local file = files(song)[number]
    if not file then return load(song) end
    if FileUtils.IsFileExist(place(file), false) then return fetch(song, number + 1) end
    song.downloader:exec_request(file, place("Cache/" .. file), place(file), function(_, code)
        if code == 0 then return fetch(song, number + 1) end
        refuse(song, code == DISK_FULL and "noRoomForSongs" or "noSong")
    end, "", 0)
end

local function order(song)
    PlatformWrapper:Ask(HOSTS, function() Platform.getVersionInfo("{}") end, function(hosts)
        if song ~= Songs.chosen or song.downloader then return end
        song.downloader = Downloader()
        song.downloader:setVersionInfo(Json.encode(hosts or {}))
        song.downloader:set_timeout(20)
        song.downloader:start()
        fetch(song, 1)
    end)
end

function Songs.choose(song)
    Songs.chosen = song
    Engine.Preferences.SetInt("song", song.id)
    if song.isLoaded then
        Songs.heard = song
        audio:SetState("Song", song.name)
    elseif FileUtils.IsFileExist(place(files(song)[2]), false) then
        load(song)
    elseif not song.downloader then
        order(song)
    end
    eventManager:SendEvent("song")
end

-- The harbour's own is there, and the one of the last time follows.
function Songs.open()
    audio:InitBankInfo(place("songs")) -- which bank has which event; those that were fetched are there
    Songs.own.isLoaded = true
    local last = Tables.Song[Engine.Preferences.GetInt("song", Songs.own.id)]
    Songs.choose(Songs.own)
    if last then Songs.choose(last) end
end

-- How much of a song has come, from 0 to 1.
function Songs.progress(song)
    return song.downloader and song.downloader:get_progress(files(song)[1]) or 0
end

return Songs
