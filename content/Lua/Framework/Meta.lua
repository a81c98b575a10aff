-- Gives the client the rows of Lua/Config: which template and which script a page has, for instance.
Meta = {}

function Meta.Get(name, key)
    return require("Config." .. name)[key]
end
