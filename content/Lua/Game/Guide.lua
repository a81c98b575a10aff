-- Leads a new captain through the first minute. Each step has a sentence, the desk's tab where it happens, and mostly one
-- thing to press. It tells of the next step, "guide", and of its button, "guideButton", by `eventManager`.
local Account = require("Game.Account")
local Company = require("Game.Company")

local BOAT = "teacup"
local FLEET, YARD = 0, 1

local function boat()
    for _, ship in ipairs(Company.ships) do
        if ship.name == BOAT then return ship end
    end
end

local STEPS = {
    { sentence = "buyBoat", tab = YARD, thing = BOAT, isDone = boat },
    { sentence = "sendBoat", tab = FLEET, thing = BOAT, isDone = function() return boat().left end },
    { sentence = "awaitBoat", tab = FLEET, isDone = function() return not boat().left end },
}

local Guide = {
    step = nil,   -- none while nobody is led
    button = nil, -- the one for the step's thing, once it is there
}

local number

local function go(to)
    while STEPS[to] and STEPS[to].isDone() do to = to + 1 end
    number, Guide.step, Guide.button = to, STEPS[to], nil
    if not Guide.step then
        eventManager:RemoveListeners(Guide)
        Account.learn("guide")
    end
    eventManager:SendEvent("guide")
end

-- False if the captain knows the way.
function Guide.begin()
    if Account.knows("guide") then return false end
    for _, event in ipairs({ "yard", "fleet" }) do
        eventManager:AddListener(event, Guide, function()
            if Guide.step.isDone() then go(number + 1) end
        end)
    end
    go(1)
    return true
end

function Guide.leave()
    go(#STEPS + 1)
end

-- Lists tell what each of their buttons is for, as they show one thing after another.
function Guide.note(thing, button)
    if not Guide.step or (thing ~= Guide.step.thing and button ~= Guide.button) then return end
    Guide.button = thing == Guide.step.thing and button or nil
    eventManager:SendEvent("guideButton")
end

return Guide
