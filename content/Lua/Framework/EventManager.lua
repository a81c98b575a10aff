-- Tells what has happened to whoever wants to know: the client's numbers and the game's own names.
--
--   eventManager:AddListener("coins", self, function(coins) ... end)
--   eventManager:SendEvent("coins", 20)
--   eventManager:RemoveListeners(self) -- pages and sections needn't: theirs end with them
eventManager = { listeners = {} }

function eventManager:AddListener(event, owner, listener)
    self.listeners[event] = self.listeners[event] or {}
    self.listeners[event][owner] = listener
end

function eventManager:RemoveListeners(owner)
    for _, listeners in pairs(self.listeners) do listeners[owner] = nil end
end

function eventManager:SendEvent(event, about)
    local listeners = {} -- they may come and go meanwhile
    for owner, listener in pairs(self.listeners[event] or {}) do listeners[owner] = listener end
    for owner, listener in pairs(listeners) do
        if self.listeners[event][owner] then listener(about) end
    end
end
