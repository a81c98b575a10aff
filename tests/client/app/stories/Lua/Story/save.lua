local Progress = require("Framework.Progress")

local Bag = { coins = 3, fruits = { pear = 1 } }
Progress.keep("bag", Bag, { coins = 0, fruits = { 0 } })

local function has(account)
    Progress.begin(account)
    return ("%s has %s coins, %s pears"):format(account, Bag.coins, Bag.fruits.pear)
end

return {
    function()
        Progress.begin("Ada")
        Bag.coins, Bag.fruits.pear = 50000 / 2, 2 ^ 3 -- which Lua doesn't take for whole numbers
        Progress.save()
        Progress.begin("Bo")
        Progress.save()
        return true
    end,
    function() return has("Ada") .. "; " .. has("Bo") .. "; " .. has("Cy") end,
}
