-- What the town trades in, and how much of it the captain has. Prices change with each voyage that ends.
local Company = require("Game.Company")
local Progress = require("Framework.Progress")
local Tables = require("Framework.Tables")

local Stores = {
    goods = Tables.Good,
    stocks = {}, -- by the names of goods, once they have changed
}

function Stores.stock(good)
    return Stores.stocks[good.name] or good.stock
end

function Stores.price(good)
    return math.ceil(good.price * (1 + 0.4 * math.sin(Company.voyages + good.price)))
end

-- Sells if the amount is less than 0.
function Stores.canBuy(good, amount)
    return Company.coins >= amount * Stores.price(good) and Stores.stock(good) + amount >= 0
end

function Stores.buy(good, amount)
    if not Stores.canBuy(good, amount) then return end
    Stores.stocks[good.name] = Stores.stock(good) + amount
    Company.earn(-amount * Stores.price(good))
end

Progress.keep("stores", Stores, { stocks = { 0 } })

return Stores
