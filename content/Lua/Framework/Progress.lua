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

local function isLike(example, value)
    if type(value) ~= type(example) then return false end
    if math.type(example) == "integer" then return math.type(value) == "integer" end
    if type(value) ~= "table" then return true end
    for key in pairs(example[1] and value or example) do
        if not isLike(example[1] or example[key], value[key]) then return false end
    end
    return true
end

local function read(part)
    local fields = type(kept[part.name]) == "table" and kept[part.name] or {}
    for field, example in pairs(part.examples) do
        if isLike(example, fields[field]) then part.owner[field] = fields[field] end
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
function Progress.save()
    if not place then return end
    for _, part in ipairs(parts) do
        kept[part.name] = {}
        for field in pairs(part.examples) do kept[part.name][field] = part.owner[field] end
    end
    Engine.Preferences.SetText(place, toText(kept))
end

return Progress
