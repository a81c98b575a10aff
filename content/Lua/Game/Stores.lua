-- What the town trades in, and how much of it the captain has. Prices rise and fall while ships come home.
local Company = require("Game.Company")
local Progress = require("Framework.Progress")
local Tables = require("Framework.Tables")

local Stores = {
    MOST = 99, -- of a good that there is room for: otherwise coins would grow without end
    goods = Tables.Good,
    stocks = {}, -- by the names of goods, once they have changed
}

function Stores.stock(good)
    return Stores.stocks[good.name] or good.stock
end

function Stores.price(good)
    return math.ceil(good.price * (1 + 0.2 * math.sin(Company.voyages / 8 + good.price)))
end

-- Sells if the amount is less than 0.
function Stores.canBuy(good, amount)
    local stock = Stores.stock(good) + amount
    return Company.coins >= amount * Stores.price(good) and stock >= 0 and stock <= Stores.MOST
end

function Stores.buy(good, amount)
    if not Stores.canBuy(good, amount) then return end
    Stores.stocks[good.name] = Stores.stock(good) + amount
    Company.earn(-amount * Stores.price(good))
end

Progress.keep("stores", Stores, { stocks = { 0 } })

return Stores
