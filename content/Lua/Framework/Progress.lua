-- What a player has achieved lasts: the device keeps it for each account, whatever ends the game.
--
--   local Bag = { coins = 60, fruits = {} }                   -- how it begins
--   Progress.keep("bag", Bag, { coins = 0, fruits = { 0 } })  -- which fields last, each with an example
--   Bag.coins, Bag.fruits.pear = Bag.coins - 5, 1
--   Progress.save()                                           -- keeps all that lasts, as one value
--
-- 0 stands for whole numbers, 0.0 for any, and the first entry of a table for all of them. What isn't like its example is
-- left out, and all else lasts. What an older game hasn't kept is as it begins; in the entries of a table, as in their
-- example.
local Progress = {}

local PLAIN = { boolean = true, number = true, string = true }
local DEEPEST = 100 -- tables within each other; Lua reads no more than 190

local parts = {}
local place     -- among the preferences, once it is known who plays
local kept = {} -- all of it by the names of parts, also of scripts that nobody has required yet
local told = {} -- fields of which the log knows

local function copyOf(value, copies)
    if type(value) ~= "table" then return value end
    if copies[value] then return copies[value] end
    local copy = {}
    copies[value] = copy
    for key, entry in pairs(value) do copy[key] = copyOf(entry, copies) end
    return setmetatable(copy, getmetatable(value)) -- last, as it may refuse or tell what is set
end

-- A copy to keep, as scripts go on with their tables: nothing unless all of it can be written. `seen` has the tables
-- around it, and those that can't.
local function writable(value, seen, depth)
    if type(value) ~= "table" then return PLAIN[type(value)] and value end
    if seen[value] or depth > DEEPEST then return nil end
    seen[value] = true
    local copy = {}
    for key, entry in pairs(value) do
        copy[key] = PLAIN[type(key)] and writable(entry, seen, depth + 1)
        if copy[key] == nil then return nil end
    end
    seen[value] = nil
    return copy
end

-- What lasts of a value: what is like its example, or can be written where there is none. Then the name of the first thing
-- in it that doesn't, if any.
local function fit(example, value)
    if math.type(example) == "integer" and math.type(value) == "float" then value = math.tointeger(value) end -- 8 / 2
    if example == nil then
        local copy = writable(value, {}, 1)
        return copy, copy == nil and "" or nil
    end
    if type(value) ~= type(example) then return nil, "" end
    if type(value) ~= "table" then return value end
    local copy, wrong = {}, nil
    for key, entry in pairs(value) do
        local like, fault = example[1], ""
        if like == nil then like = example[key] end
        if PLAIN[type(key)] then copy[key], fault = fit(like, entry) end
        wrong = wrong or fault and "." .. tostring(key) .. fault
    end
    return copy, wrong
end

-- Nothing if nothing in a table lasts: its example is of another kind then.
local function fitField(part, field, value)
    local lasting, wrong = fit(part.examples[field], value)
    if wrong and lasting and next(lasting) == nil then return nil, wrong end
    return lasting, wrong
end

-- Adds the fields that an older game didn't know: as they are at the start, or in their example.
local function complete(example, value, start)
    if type(example) ~= "table" or type(value) ~= "table" then return end
    if example[1] ~= nil then
        for _, entry in pairs(value) do complete(example[1], entry) end
        return
    end
    start = type(start) == "table" and start or {}
    for key, like in pairs(example) do
        if value[key] == nil then value[key] = start[key] end
        if value[key] == nil then value[key] = type(like) == "table" and {} or like end
        complete(like, value[key], start[key])
    end
end

local function fieldsOf(part)
    if type(kept[part.name]) ~= "table" then kept[part.name] = {} end
    return kept[part.name]
end

local function copyFields(part, from, to)
    local copies = {}
    for field in pairs(part.examples) do to[field] = copyOf(from[field], copies) end
end

local function read(part)
    if part.start then
        copyFields(part, part.start, part.owner)
    else -- the first account has the very tables that other scripts may hold
        part.start = {}
        copyFields(part, part.owner, part.start)
    end
    local fields = fieldsOf(part)
    for field, example in pairs(part.examples) do
        local value = fields[field]
        if value ~= nil then value = fitField(part, field, value) end
        if value ~= nil then
            complete(example, value, part.owner[field])
            part.owner[field] = value
        end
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

-- At the login. A new account has what the fields held at the first one.
function Progress.begin(account)
    place = "progress " .. account
    local isRead, all = pcall(load("return " .. Engine.Preferences.GetText(place, "{}"), place, "t", {}))
    kept = isRead and type(all) == "table" and all or {}
    if kept ~= all then Engine.Console.Warn("the " .. place .. " can't be read, and begins anew") end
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
-- What can't last is told. Such a field stays as it was kept before.
function Progress.save()
    if not place then return end
    for _, part in ipairs(parts) do
        local fields = fieldsOf(part)
        for field in pairs(part.examples) do
            local value, wrong = part.owner[field], nil
            if value ~= nil then value, wrong = fitField(part, field, value) end
            if value ~= nil or not wrong then fields[field] = value end
            local name = part.name .. "." .. field
            if wrong and not told[name] then -- once: games may save in each frame
                told[name] = true
                Engine.Console.Warn(name .. wrong .. " isn't kept, as it isn't like its example or can't be written")
            end
        end
    end
    Engine.Preferences.SetText(place, toText(kept))
end

return Progress
