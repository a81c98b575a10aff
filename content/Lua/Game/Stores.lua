-- What the town trades in, and how much of it the captain has. Prices rise and fall while ships come home.
local Company = require("Game.Company")
local Progress = require("Framework.Progress")
local Tables = require("Framework.Tables")
local text = require("Game.Language").text

local Stores = {
    MOST = 99, -- of a good that there is room for: otherwise coins would grow without end
    goods = Tables.Good:list(),
    stocks = {}, -- by the names of goods, once they have changed
}

function Stores.stock(good)
    return Stores.stocks[good.name] or good.stock
end

function Stores.price(good)
    return math.ceil(good.price * (1 + 0.2 * math.sin(Company.voyages / 8 + good.price)))
end

-- What is in the way of buying so much, in a few words; nil if nothing is. Sells if the amount is less than 0.
function Stores.obstacle(good, amount)
    local missing, stock = amount * Stores.price(good) - Company.coins, Stores.stock(good)
    if missing > 0 then return text("moreCoins", missing) end
    if stock + amount < 0 then return text("stock", stock) end
    if stock + amount > Stores.MOST then return text("noMoreRoom", Stores.MOST) end
end

function Stores.canBuy(good, amount)
    return Stores.obstacle(good, amount) == nil
end

function Stores.buy(good, amount)
    if not Stores.canBuy(good, amount) then return end
    Stores.stocks[good.name] = Stores.stock(good) + amount
    Company.earn(-amount * Stores.price(good))
end

Progress.keep("stores", Stores, { stocks = { 0 } })

return Stores
