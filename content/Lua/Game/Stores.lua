-- What the town trades in, and how much of it the captain has. Prices change with each voyage that ends.
local Company = require("Game.Company")

local Stores = {
    goods = { -- their pictures are in UI/town.png
        { name = "fish", price = 4, stock = 0 },
        { name = "salt", price = 6, stock = 0 },
        { name = "rope", price = 9, stock = 0 },
        { name = "timber", price = 12, stock = 0 },
        { name = "tea", price = 18, stock = 0 },
        { name = "honey", price = 25, stock = 0 },
        { name = "rum", price = 32, stock = 0 },
        { name = "oil", price = 40, stock = 0 },
        { name = "spice", price = 65, stock = 0 },
        { name = "charts", price = 90, stock = 0 },
        { name = "silk", price = 140, stock = 0 },
        { name = "pearls", price = 300, stock = 0 },
    },
}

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
