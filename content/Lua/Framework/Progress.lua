-- What a player has achieved lasts: the device keeps it for each account, whatever ends the game.
--
--   local Bag = { coins = 60, fruits = {} }                   -- how it begins
--   Progress.keep("bag", Bag, { coins = 0, fruits = { 0 } })  -- which fields last, each with an example
--   Bag.coins, Bag.fruits.pear = Bag.coins - 5, 1
--   Progress.save()                                           -- keeps all that lasts, as one value
--
-- A field that isn't like its example, perhaps since an older game has kept it, begins anew. 0 stands for whole
-- numbers, 0.0 for any, and the first entry of a table for all of them.
local Progress = {}

local parts = {}
local place     -- among the preferences, once it is known who plays
local kept = {} -- all of it by the names of parts, also of scripts that nobody has required yet

-- The value as it lasts. Where it isn't like its example, there is none, but the name of the part that is wrong.
local function fit(example, value)
    if math.type(example) == "integer" and math.type(value) == "float" then value = math.tointeger(value) end -- 8 / 2
    if type(value) ~= type(example) then return nil, "" end
    if type(value) ~= "table" then return value end
    local copy = {}
    for key, entry in pairs(value) do copy[key] = entry end
    for key in pairs(example[1] and value or example) do
        local part, wrong = fit(example[1] or example[key], value[key])
        if part == nil then return nil, "." .. tostring(key) .. wrong end
        copy[key] = part
    end
    return copy
end

local function read(part)
    local fields = type(kept[part.name]) == "table" and kept[part.name] or {}
    for field, example in pairs(part.examples) do
        local value = fit(example, fields[field])
        if value ~= nil then part.owner[field] = value end
    end
end

-- `onRead` is called whenever the fields have been read, first for scripts that others require.
function Progress.keep(name, owner, examples, onRead)
    local part = { name = name, owner = owner, examples = examples, onRead = onRead or function() end }
    table.insert(parts, part)
    if not place then return end
    read(part)
    part.onRead()
end

-- At the login.
function Progress.begin(account)
    place = "progress " .. account
    local isRead, all = pcall(load("return " .. Engine.Preferences.GetText(place, "{}"), place, "t", {}))
    if isRead and type(all) == "table" then kept = all
    else Engine.Console.Warn("the " .. place .. " can't be read, and begins anew") end
    for _, part in ipairs(parts) do read(part) end
    for _, part in ipairs(parts) do part.onRead() end
end

-- As Lua writes it, since things have numbers as often as names: JSON knows only names.
local function toText(value)
    if type(value) ~= "table" then return ("%q"):format(value) end
    local list, others = {}, {}
    for i, entry in ipairs(value) do list[i] = toText(entry) end
    for key, entry in pairs(value) do
        if not list[key] then table.insert(others, ("[%q]=%s"):format(key, toText(entry))) end
    end
    return "{" .. table.concat(table.move(others, 1, #others, #list + 1, list), ",") .. "}"
end

-- At once: after this frame the app may be paused, restarted or over. Of several calls in a frame, the last one counts.
-- What can't last is told, and stays as it was kept before.
function Progress.save()
    if not place then return end
    for _, part in ipairs(parts) do
        local fields = type(kept[part.name]) == "table" and kept[part.name] or {}
        kept[part.name] = fields
        for field, example in pairs(part.examples) do
            local value, wrong = fit(example, part.owner[field])
            if value ~= nil or part.owner[field] == nil then fields[field] = value
            else Engine.Console.Warn(("%s.%s%s isn't kept, as it isn't like its example"):format(part.name, field, wrong)) end
        end
    end
    Engine.Preferences.SetText(place, toText(kept))
end

return Progress
