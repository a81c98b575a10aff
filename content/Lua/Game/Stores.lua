-- What the town trades in, and how much of it the captain has. Prices change with each voyage that ends.
local Company = require("Game.Company")
local Tables = require("Framework.Tables")

local Stores = { goods = Tables.Good }

function Stores.price(good)
    return math.ceil(good.price * (1 + 0.4 * math.sin(#Company.log + good.price)))
end

-- Sells if the amount is less than 0.
function Stores.canBuy(good, amount)
    return Company.coins >= amount * Stores.price(good) and good.stock + amount >= 0
end

function Stores.buy(good, amount)
    if not Stores.canBuy(good, amount) then return end
    good.stock = good.stock + amount
    Company.earn(-amount * Stores.price(good))
end

return Stores
