-- The game's tables: content/tables/Ship.csv is Tables.Ship, with a record for each of its rows.
--
--   local ships = require("Framework.Tables").Ship
--   print(#ships, ships[3].price)
--   for id, ship in pairs(ships) do ... end -- in the order of their ids
--   for _, sloop in ipairs(ships:find("kind", "sloop")) do ... end -- by a column that Ship.csv.settings names
--
-- A record is read when somebody first asks for it, and is the same for all.
local AssetMgr = Quillmark.Framework.AssetManager.AssetMgr

local function openStore(name)
    local store, info = Quillmark.Tools.StorageAdapterManager(), Quillmark.Tools.ConfFileInfo()
    info.ConfName, info.ConfFile = name, (AssetMgr.Instance:GetDBPath("tables.db"))
    store:Initialize({ [name] = info })
    return store:IsConfExist(name) and store or error("there is no table " .. name, 4)
end

local function open(name)
    local store, ids, found = openStore(name), nil, {}
    local records, all = {}, {}

    local function listIds()
        if ids then return ids end
        ids = store:QueryAllId(name)
        table.sort(ids)
        table.remove(ids, 1) -- 0 describes the table
        return ids
    end

    function records:find(column, value)
        local key = column .. " " .. value
        if found[key] then return found[key] end
        found[key] = store:QueryByIndexColumn(name, column, value)
        for i, record in ipairs(found[key]) do
            records[record.id] = rawget(records, record.id) or record
            found[key][i] = records[record.id]
        end
        return found[key]
    end

    function all.__index(_, id)
        local record = math.type(id) and store:QueryConfById(name, id)
        if record then records[id] = record end
        return record
    end

    function all.__len() return #listIds() end

    function all.__pairs()
        local place = 0
        return function()
            place = place + 1
            local id = listIds()[place]
            return id, records[id]
        end
    end

    return setmetatable(records, all)
end

return setmetatable({}, {
    __index = function(tables, name)
        tables[name] = open(name)
        return tables[name]
    end,
})
