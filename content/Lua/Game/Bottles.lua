-- Messages of captains at the quay: each hangs on a line, in a bottle. A tap lets it speak, another one ends that.
-- Whoever shows what is heard listens to the event "bottle", which brings a problem if there is one.
local Account = require("Game.Account")
local Progress = require("Framework.Progress")
local Tables = require("Framework.Tables")
local Voice = require("Game.Voice")

local Bottles = {
    heard = nil, -- the message that speaks: { captain, url, seconds }, the captain by number
    own = nil,   -- the player's, if there is one
}

local COLORS = {
    Engine.Color(1, 0.76, 0.36, 0.62), Engine.Color(0.36, 0.86, 0.74, 0.62), Engine.Color(0.5, 0.66, 1, 0.62),
    Engine.Color(0.96, 0.5, 0.62, 0.62),
}
local SHINE = 0.7 -- of glass in which somebody speaks

local messages = Tables.Message:list()
local bottles = {} -- while the quay is open

-- The player's own hangs first.
local function fill()
    for place, bottle in ipairs(bottles) do
        if place == 1 then bottle.message = Bottles.own else bottle.message = messages[place - 1] end
        bottle.object.Active = bottle.message ~= nil
    end
end

local function shine()
    for _, bottle in ipairs(bottles) do
        local speaks = Bottles.heard ~= nil and bottle.message == Bottles.heard
        if speaks ~= bottle.speaks then
            bottle.speaks = speaks
            if speaks then bottle.notes:Play() else bottle.notes:Stop() end
            bottle.glass.Colors._Emission = bottle.color * (speaks and SHINE or 0)
        end
    end
end

local function hear(message, problem)
    Bottles.heard = message
    shine()
    eventManager:SendEvent("bottle", problem)
end

local function tap(bottle)
    if Bottles.heard == bottle.message then return Voice.rest() end
    Voice.listen(bottle.message.url, function(problem) hear(nil, problem) end)
    hear(bottle.message)
    Account.learn("bottles")
end

-- `taps` has what a tap does, by the object that it meets.
function Bottles.open(quay, taps)
    for place, hook in ipairs(quay:Find("Line").Children) do
        local object = ResourceManager.AssetManager.instance:SyncLoadObj("Scene/Bottle.objtpl", hook)
        local bottle = {
            object = object, body = object.Transform:Find("Body"), color = COLORS[place], swing = 4, phase = place * 2.1,
            glass = object.Transform:Find("Body/Glass").Owner:Get(Engine.MeshRenderer).OwnMaterial,
            notes = object.Transform:Find("Notes").Owner:Get(Engine.ParticleSystem),
        }
        bottle.glass.Colors._Color = bottle.color
        bottles[place] = bottle
        taps[object] = function() tap(bottle) end
    end
    fill()
end

function Bottles.close()
    Voice.rest()
    bottles = {}
end

-- There is one of the player's: a new one takes its place.
function Bottles.leave(message)
    Bottles.own = { captain = 0, url = message.url, seconds = message.seconds }
    Progress.save()
    fill()
    if bottles[1] then bottles[1].swing = 30 end
end

function Bottles.takeBack()
    Voice.rest()
    Bottles.own = nil
    Progress.save()
    fill()
end

-- The wind moves them, and more so what speaks, or has just been hung up.
function Bottles.update(seconds)
    for place, bottle in ipairs(bottles) do
        bottle.swing = bottle.swing + ((bottle.speaks and 9 or 4) - bottle.swing) * math.min(1, 1.5 * seconds)
        bottle.phase = bottle.phase + (bottle.speaks and 4 or 1.3) * seconds
        local way = bottle.swing * math.sin(bottle.phase)
        bottle.body.LocalAngles = Engine.Vector3(way * 0.4, place * 37, way)
    end
end

Progress.keep("bottles", Bottles, { own = { captain = 0, url = "", seconds = 0.0 } })

return Bottles
