-- Tells what has happened to whoever wants to know, the first one first: the client's numbers and the game's own names.
--
--   eventManager:AddListener("coins", self, function(coins) ... end)
--   eventManager:SendEvent("coins", 20)
--   eventManager:AddListener("coins", self, nil) -- wants to know of it no more
--   eventManager:RemoveListeners(self) -- pages and sections needn't: theirs end with them
eventManager = {
    listeners = {}, -- of each event, in the order in which they came
    owned = {},     -- the same ones, by their owners
}

-- Where it is written. A page that adds a listener each time that it comes up still has only one, and those that a loop or
-- another function makes need an owner each.
local function placeOf(listener)
    if type(listener) ~= "function" then return listener end
    local info = debug.getinfo(listener, "S")
    return info.source .. info.linedefined
end

function eventManager:AddListener(event, owner, listener)
    if not listener then
        if self:RemoveListeners(owner, event) then return end
        local slip = "AddListener was given no function, nor was there one to end: is its name right?"
        return Engine.Console.Warn(debug.traceback(slip, 2))
    end
    self.owned[owner], self.listeners[event] = self.owned[owner] or {}, self.listeners[event] or {}
    local place = placeOf(listener)
    for _, known in ipairs(self.owned[owner]) do
        if known.event == event and known.place == place then
            known.call = listener
            return
        end
    end
    local new = { event = event, place = place, call = listener }
    table.insert(self.owned[owner], new)
    table.insert(self.listeners[event], new)
end

-- Those of one event, or all. Tells whether there were any.
function eventManager:RemoveListeners(owner, event)
    local owned = self.owned[owner] or {}
    local count = #owned
    for i = #owned, 1, -1 do
        local known = owned[i]
        if not event or known.event == event then
            known.call = nil -- the event may just be under way
            table.remove(owned, i)
            local listeners = self.listeners[known.event]
            for place, other in ipairs(listeners) do
                if other == known then
                    table.remove(listeners, place)
                    break
                end
            end
        end
    end
    if #owned == 0 then self.owned[owner] = nil end
    return #owned < count
end

-- A listener that fails is logged, and the others still hear of it.
function eventManager:SendEvent(event, about)
    local listeners = self.listeners[event] or {}
    for _, known in ipairs(table.move(listeners, 1, #listeners, 1, {})) do -- they may come and go meanwhile
        if known.call then xpcall(known.call, Engine.Console.Error, about) end
    end
end
