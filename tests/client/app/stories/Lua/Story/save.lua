local Progress = require("Framework.Progress")

local Bag = { coins = 0, fruits = {} }
Progress.keep("bag", Bag, { coins = 0, fruits = { 0 } })

return {
    function()
        Progress.begin("Ada")
        Bag.coins, Bag.fruits = 50000 / 2, { pear = 2 ^ 3 } -- which Lua doesn't take for whole numbers
        Progress.save()
        return true
    end,
    function()
        Bag.coins, Bag.fruits = 0, {}
        Progress.begin("Ada")
        return ("%s coins, %s pears"):format(Bag.coins, Bag.fruits.pear)
    end,
}
