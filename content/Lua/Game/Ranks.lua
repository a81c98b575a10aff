-- All captains by what they have earned. There are ten thousand, and each is made up when somebody looks.
local Account = require("Game.Account")
local Company = require("Game.Company")
local Pirates = require("Game.Pirates")
local Tables = require("Framework.Tables")

local Ranks = { count = 10000 }

local STEEPNESS = 1.4

local names, bynames = Tables.Name:list(), Tables.Byname:list()

-- The captain's own place: below all who have earned more.
function Ranks.own()
    return math.max(1, math.ceil(Ranks.count - Company.earned ^ (1 / STEEPNESS)))
end

-- Each captain has a number for good. The player's is 0.
function Ranks.captain(number)
    if number == 0 then
        return {
            number = 0, name = Account.captain, portrait = Account.portrait.picture,
            coins = Company.earned, isOwn = true, medal = Pirates.medal(),
        }
    end
    return {
        number = number,
        name = names[number * 7 % #names + 1].name .. " " .. bynames[number * 5 % #bynames + 1].name,
        portrait = Account.portraits[number * 3 % #Account.portraits + 1].picture,
        coins = math.floor((Ranks.count - number) ^ STEEPNESS),
    }
end

function Ranks.get(rank)
    local own = Ranks.own()
    return Ranks.captain(rank == own and 0 or rank < own and rank or rank - 1)
end

return Ranks
