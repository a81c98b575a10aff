-- Gives the client the rows of Lua/Config: which template and which script a page has, for instance.
Meta = {}

function Meta.Get(name, key)
    local row = require("Config." .. name)[key]
    if not row then Engine.Console.Warn("Lua/Config/" .. name .. ".lua has no [" .. tostring(key) .. "]") end
    return row
end
