-- All captains by what they have earned. There are ten thousand, and each is made up when somebody looks.
local Account = require("Game.Account")
local Company = require("Game.Company")
local Pirates = require("Game.Pirates")

local Ranks = { count = 10000 }

local STEEPNESS = 1.4
local NAMES = { "Ada", "Bram", "Chidi", "Dilan", "Edda", "Farid", "Greta", "Hana", "Iker", "Jun", "Kaya", "Leif", "Mei",
                "Nuno", "Oona", "Pilar", "Quinn", "Rosa", "Sami", "Tove", "Uma", "Vito", "Wanda" }
local HOMES = { "of the Reef", "Saltbeard", "Longshore", "Windward", "the Late", "Ebb", "Nine Knots", "of Stonewatch",
                "Lowtide", "the Dry", "Marlin", "Halfmast", "Brightwater" }

-- The captain's own place: below all who have earned more.
function Ranks.own()
    return math.max(1, math.ceil(Ranks.count - Company.earned ^ (1 / STEEPNESS)))
end

-- Each captain has a number for good. The player's is 0.
function Ranks.captain(number)
    if number == 0 then
        local portrait = Account.portraits[Account.portrait]
        return {
            number = 0, name = Account.captain, portrait = portrait, coins = Company.earned, isOwn = true,
            medal = Pirates.medal(),
        }
    end
    return {
        number = number,
        name = NAMES[number * 7 % #NAMES + 1] .. " " .. HOMES[number * 5 % #HOMES + 1],
        portrait = Account.portraits[number * 3 % #Account.portraits + 1],
        coins = math.floor((Ranks.count - number) ^ STEEPNESS),
    }
end

function Ranks.get(rank)
    local own = Ranks.own()
    return Ranks.captain(rank == own and 0 or rank < own and rank or rank - 1)
end

return Ranks
