-- What captains are good at. All have about as much of it, but shared out differently, and each keeps it for good.
local Tables = require("Framework.Tables")
local text = require("Game.Language").text

local Gifts = {}

local SHARES = { 0.9, 0.75, 0.6, 0.4, 0.2, 0.05 }

-- A number from 0 to 1 for each gift in the tables.
function Gifts.of(captain)
    local seed = captain.number
    for _, letter in ipairs({ captain.name:byte(1, -1) }) do seed = (seed * 31 + letter) % 65536 end
    local gifts = {}
    for count, share in ipairs(SHARES) do
        seed = (seed * 25173 + 13849) % 65536
        table.insert(gifts, seed // 64 % count + 1, share + seed % 64 / 640)
    end
    return gifts
end

-- What they make of the captain, such as "Lucky cook".
function Gifts.title(gifts)
    local order = {}
    for gift in ipairs(gifts) do order[gift] = gift end
    table.sort(order, function(one, other) return gifts[one] > gifts[other] end)
    return text("character", text(Tables.Gift[order[2]].nature), text(Tables.Gift[order[1]].calling))
end

return Gifts
