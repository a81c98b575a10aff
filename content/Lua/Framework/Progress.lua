-- What a player has achieved lasts: the device keeps it for each account, whatever ends the game.
--
--   local Bag = { coins = 60, fruits = {} }                   -- how it begins
--   Progress.keep("bag", Bag, { coins = 0, fruits = { 0 } })  -- which fields last, each with an example
--   Bag.coins, Bag.fruits.pear = Bag.coins - 5, 1
--   Progress.save()                                           -- keeps all that lasts, as one value
--
-- The login brings other tables: so ask `Bag.fruits` each time, and don't hold on to it.
--
-- 0 stands for whole numbers, 0.0 for any, and the first entry of a table for all of them. What is kept stays until there is
-- something like its example to take its place. So an update may change an example: what players have in the old form is
-- kept beside the new one, for a version that can read it.
local Progress = {}

local PLAIN = { boolean = true, number = true, string = true }
local DEEPEST = 100 -- tables within each other; Lua reads no more than 190

local parts = {}
local place        -- among the preferences, once it is known who plays
local kept = {}    -- all of it by the names of parts, also of scripts that nobody has required yet
local keepers = {} -- which script keeps a field, by both their names
local told = {}    -- what the log knows

local function tell(name, detail, what)
    if told[name .. what] then return end -- games may save in each frame
    told[name .. what] = true
    Engine.Console.Warn(name .. detail .. what)
end

local function copyOf(value, copies)
    if type(value) ~= "table" then return value end
    if copies[value] then return copies[value] end
    local copy = {}
    copies[value] = copy
    for key, entry in pairs(value) do copy[key] = copyOf(entry, copies) end
    pcall(setmetatable, copy, getmetatable(value)) -- last, as it may refuse what is set; and some give none
    return copy
end

-- A copy to keep, as scripts go on with their tables. It fails unless all of it can be written.
local function writable(value, depth)
    if type(value) ~= "table" then return assert(PLAIN[type(value)]) and value end
    assert(depth < DEEPEST) -- else it leads back to itself
    local copy = {}
    for key, entry in pairs(value) do copy[writable(key, DEEPEST)] = writable(entry, depth + 1) end
    return copy
end

-- What lasts of a value: what is like its example, or can be written where there is none; and in place of anything else,
-- what was there before. Then the name of the first thing that doesn't last, if any.
local function fit(example, value, before)
    if example == nil then
        local isWritable, copy = pcall(writable, value, 1)
        if isWritable then return copy end
        return before, ""
    end
    if math.type(value) == "float" and math.type(example) == "integer" then value = math.tointeger((math.modf(value))) end
    if type(value) ~= type(example) then return value ~= false and before or nil, "" end -- false empties it
    if type(value) ~= "table" then return value end
    local copy, wrong, old = {}, nil, type(before) == "table" and before or {}
    for key, entry in pairs(value) do
        local like, fault = example[1], ""
        if like == nil then like = example[key] end
        if PLAIN[type(key)] then copy[key], fault = fit(like, entry, old[key]) end
        wrong = wrong or fault and "." .. tostring(key) .. fault
    end
    return copy, wrong
end

-- Adds what an older game didn't know: as it is at the start, or in its example.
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

-- The name by which a field is kept, and what is there: the form in use if that is like the example, or else the latest that
-- is. If there is none, a new one begins with what is like it of the one in use: of `crops`, the second form is `crops'`, and
-- its example `like crops'`. The others stay for versions that can read them.
local function find(part, field, example)
    local fields, last, names = kept[part.name], field, { field }
    while fields["like " .. last .. "'"] ~= nil do
        last = last .. "'"
        table.insert(names, 1, last)
    end
    local inUse = "now " .. field -- names it unless it is the last
    table.insert(names, 1, fields[inUse] or last)
    for _, name in ipairs(names) do
        local form = { fields[name], fields["like " .. name] } -- with its own example, as an empty table is like any other
        local lasting, wrong = fit({ example }, form)
        if not wrong then
            fields[inUse] = name ~= last and name or nil
            if name == field and name ~= last then fields["like " .. name] = example end -- the first form has had none
            return name, lasting[1]
        end
    end
    local value, wrong = fit(example, fields[fields[inUse] or last])
    if type(value) == "table" and next(value) == nil then value = nil end -- it begins as the game has it
    tell(part.name .. "." .. field, wrong or "",
        " isn't like its example, and waits on the device for a version that can read it")
    fields["like " .. last .. "'"] = example
    fields[inUse] = nil
    return last .. "'", value
end

local function read(part)
    -- The first account has the very tables that other scripts may hold, and later ones have copies.
    local from, to, copies = part.start or part.owner, part.start and part.owner or {}, {}
    for field in pairs(part.examples) do to[field] = copyOf(from[field], copies) end
    part.start = part.start or to
    if type(kept[part.name]) ~= "table" then kept[part.name] = {} end
    for field, example in pairs(part.examples) do
        local name, value = find(part, field, example)
        part.names[field] = name
        if value ~= nil then
            complete(example, value, part.owner[field])
            part.owner[field] = value
        end
    end
end

-- What each table holds that a value leads to.
local function note(value, held)
    if held[value] then return end
    local entries = {}
    held[value] = entries
    for key, entry in next, value do
        entries[key] = entry
        if type(entry) == "table" then note(entry, held) end
    end
end

local befores = {} -- what was there before each function that runs now: the fields of parts, and what their tables held

local function remember(part, before)
    local fields = {}
    for field in pairs(part.examples) do fields[field] = part.owner[field] end
    before.fields[part] = fields
    note(fields, before.held)
end

-- A function that fails may have taken half of something from any part, and even saved it. So all is again as it was, for a
-- version whose function does better; and in the same tables, as scripts may hold them by now. That costs each function a
-- walk through all that is kept.
local function hand(part)
    if not part.onRead then return end
    local before, known = { fields = {}, held = {} }, #parts
    for _, one in ipairs(parts) do remember(one, before) end
    table.insert(befores, before)
    local isDone = xpcall(part.onRead, Engine.Console.Error)
    table.remove(befores)
    if isDone then return end
    for one, entries in pairs(before.held) do
        for key in next, one do rawset(one, key, nil) end
        for key, entry in next, entries do rawset(one, key, entry) end
    end
    for one, fields in pairs(before.fields) do
        for field in pairs(one.examples) do
            if one.owner[field] ~= fields[field] then one.owner[field] = fields[field] end -- it may refuse new ones
        end
    end
    for i = known + 1, #parts do hand(parts[i]) end -- of scripts that it has required
    Progress.save()
end

-- `onRead` is called whenever the fields have been read, first for scripts that others require.
function Progress.keep(name, owner, examples, onRead)
    local caller = debug.getinfo(2, "S") or debug.getinfo(1, "S") -- there is none if the client calls what ends by this call
    local script = caller.short_src
    for field in pairs(examples) do
        local whole = name .. "." .. field
        local other = keepers[whole] or script
        keepers[whole] = script
        if other ~= script then -- one that is required anew keeps its own again
            tell(whole, "", (" is kept by %s and by %s, and each overwrites what the other has"):format(other, script))
        end
    end
    local part = { name = name, owner = owner, examples = examples, names = {}, onRead = onRead }
    table.insert(parts, part)
    if not place then return end
    read(part)
    for _, before in ipairs(befores) do remember(part, before) end -- a function has required its script
    hand(part)
end

-- At the login. The same account goes on as it is, as after a lost connection. A new one begins with what the fields held at
-- the first login; or with all that a guest has achieved, if one is named, who then begins anew.
function Progress.begin(account, guest)
    local own, guests = "progress " .. account, guest and "progress " .. guest
    if own == place then return end
    if guests and not Engine.Preferences.Has(own) then
        if guests == place then Progress.save() end
        Engine.Preferences.SetText(own, Engine.Preferences.GetText(guests, "{}"))
        Engine.Preferences.Delete(guests)
        if guests == place then
            place = own
            return
        end
    end
    place = nil -- until all is read, nothing can be saved
    local isRead, all = pcall(load("return " .. Engine.Preferences.GetText(own, "{}"), own, "t", {}))
    kept = isRead and type(all) == "table" and all or {}
    if kept ~= all then Engine.Console.Warn("the " .. own .. " can't be read, and begins anew") end
    for _, part in ipairs(parts) do read(part) end
    place = own
    for i = 1, #parts do hand(parts[i]) end -- parts that come meanwhile have heard of it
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
    if not place then return tell("progress", "", " can't be saved before the login: Progress.begin tells whose it is") end
    for _, part in ipairs(parts) do
        local fields = kept[part.name]
        for field, example in pairs(part.examples) do
            local name, value, wrong = part.names[field], part.owner[field], nil
            if value ~= nil then value, wrong = fit(example, value, fields[name]) end
            fields[name] = value
            if wrong then
                tell(part.name .. "." .. field, wrong, " isn't kept, as it isn't like its example or can't be written")
            end
        end
    end
    Engine.Preferences.SetText(place, toText(kept))
end

return Progress
