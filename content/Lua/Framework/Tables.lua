-- The game's tables: content/tables/Ship.csv is Tables.Ship, with a record for each of its rows.
--
--   local ships = require("Framework.Tables").Ship
--   print(#ships, ships[3].price)
--   for id, ship in pairs(ships) do ... end -- in the order of their ids
--   for _, sloop in ipairs(ships:find("kind", "sloop")) do ... end -- by a column that Ship.csv.settings names
--   print(ships:list()[3].id) -- all of them, numbered from 1 to the last one: ids have gaps where records were taken out
--
-- A record is read when somebody first asks for it, and is the same for all. Lists are the caller's own.
local database = Quillmark.Framework.AssetManager.AssetMgr.Instance:GetDBPath("tables.db")

local function hasColumn(name, column)
    local sql = "SELECT 1 FROM pragma_table_info(?) WHERE name = ?"
    local _, rows = Quillmark.Tools.SQLiteHelper.Select(database, sql, { name, tostring(column) })
    return #rows > 0
end

local function open(name)
    name = tostring(name)
    local store, info = Quillmark.Tools.StorageAdapterManager(), Quillmark.Tools.ConfFileInfo()
    info.ConfName, info.ConfFile = name, database
    store:Initialize({ [name] = info })
    local ids, exists, found = store:QueryAllId(name) or {}, {}, {}
    if #ids == 0 then error("there is no table " .. name, 3) end
    if ids[1] == 0 then table.remove(ids, 1) end -- 0 describes the table
    for _, id in ipairs(ids) do exists[id] = true end

    local records = {}

    function records:find(column, value)
        if not found[column] then
            if not hasColumn(name, column) then
                error(("%s.csv.settings doesn't name the column %s, so nothing can be found by it"):format(name, column), 2)
            end
            found[column] = {}
        end
        local lists = found[column]
        value = value or "" -- as in an empty cell
        local list = lists[value]
        if not list then
            list = store:QueryByIndexColumn(name, column, value)
            for i, record in ipairs(list) do
                records[record.id] = rawget(records, record.id) or record
                list[i] = records[record.id]
            end
            lists[value] = list
        end
        return table.move(list, 1, #list, 1, {})
    end

    function records:list()
        local list = {}
        for _, record in pairs(records) do table.insert(list, record) end
        return list
    end

    local function read(_, id)
        if not exists[id] then return nil end
        local record = store:QueryConfById(name, id)
        if not record then exists[id] = nil end -- it is damaged, as the log says once
        records[id] = record
        return record
    end

    local function go()
        local place = 0
        return function()
            repeat place = place + 1 until records[ids[place]] or not ids[place] -- damaged ones are left out
            return ids[place], records[ids[place]]
        end
    end

    return setmetatable(records, { __index = read, __pairs = go, __len = function() return #ids end })
end

return setmetatable({}, {
    __index = function(tables, name)
        tables[name] = open(name)
        return tables[name]
    end,
})
