local SQLite = require("SQLite")
local AssetMgr = Quillmark.Framework.AssetManager.AssetMgr
local EnvPathString = Quillmark.Framework.Enviornment.EnvPathString

return {
    function()
        local ships = SQLite.open(AssetMgr.Instance:GetDBPath("ships.db"))
        local log = SQLite.open(tostring(EnvPathString("log.db").FromPersist), "write")
        log:run("CREATE TABLE IF NOT EXISTS voyage (ship TEXT)")
        log:run("DELETE FROM voyage")
        for ship in ships:rows("SELECT name FROM ship") do log:run("INSERT INTO voyage VALUES (?)", ship.name) end
        local voyages = log:row("SELECT count(*) AS count, max(ship) AS last FROM voyage")
        return voyages.count .. " sailed, last the " .. voyages.last
    end,
}
