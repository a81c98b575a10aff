/*
 * Compares the native solver with a plain search through all assignments, on small random tables
 * of costs, and checks the errors for malformed tables. A solution gives a column for each row, or
 * false for a row left out, and the total. More pairs count before a better sum, for the minimum
 * as for the maximum.
 */
#include "Module.h"

namespace
{
class KuhnMunkres : public ModuleTest
{
protected:
    // The first name also becomes the global variable through which the scripts reach the module.
    KuhnMunkres() : ModuleTest("KuhnMunkres", "luaopen_kuhnmunkres") {}
};
}

TEST_F(KuhnMunkres, IsAsGoodAsTheBestOfAllAssignments)
{
    // The search first leaves a row out, then tries it with each free column that isn't forbidden,
    // and gives the column back afterwards. With sign -1 the largest sum compares as the smallest,
    // so one search serves both solvers. About a third of the costs are false, and tables without
    // rows or columns occur too. Costs are quarters, which binary numbers hold exactly, so sums
    // can be compared with == whatever the order of adding.
    Run(R"lua(
        -- Most pairs first, then the best sum.
        local function best(costs, sign, row, used)
            if row > #costs then return 0, 0 end
            local pairs, sum = best(costs, sign, row + 1, used)
            for column, cost in ipairs(costs[row]) do
                if cost and not used[column] then
                    used[column] = true
                    local morePairs, moreSum = best(costs, sign, row + 1, used)
                    used[column] = nil
                    morePairs, moreSum = morePairs + 1, moreSum + cost
                    if morePairs > pairs or morePairs == pairs and moreSum * sign < sum * sign then
                        pairs, sum = morePairs, moreSum
                    end
                end
            end
            return pairs, sum
        end

        math.randomseed(1)
        for round = 1, 600 do
            local costs, columns = {}, math.random(0, 6)
            for row = 1, math.random(0, 6) do
                costs[row] = {}
                for column = 1, columns do
                    costs[row][column] = math.random(3) > 1 and math.random(-20, 20) / 4
                end
            end
            for solve, sign in pairs({ [KuhnMunkres.minimum] = 1, [KuhnMunkres.maximum] = -1 }) do
                local columnOf, total = solve(costs)
                local used, count, sum = {}, 0, 0
                assert(#columnOf == #costs)
                for row, column in ipairs(columnOf) do
                    if column then
                        assert(not used[column] and costs[row][column])
                        used[column], count, sum = true, count + 1, sum + costs[row][column]
                    end
                end
                local bestCount, bestSum = best(costs, sign, 1, {})
                assert(count == bestCount and sum == bestSum and total == sum,
                       ("round %d: %d pairs for %g, but %d for %g"):format(round, count, sum, bestCount, bestSum))
            end
        end
    )lua");
}

TEST_F(KuhnMunkres, NamesWhatIsWrongInTheTable)
{
    // Neither a numeral in a string nor 0 / 0, which Lua does count as a number, is taken as a
    // cost. Infinity isn't a way to forbid a pair either: the message points to false.
    ExpectErrors({{"KuhnMunkres.minimum(3)", "table expected"},
                  {"KuhnMunkres.minimum({ { 1, 2 }, { 1 } })", "row 2 has 1 columns, but row 1 has 2"},
                  {"KuhnMunkres.minimum({ { 1, 2 }, 'x' })", "row 2 must be a table"},
                  {"KuhnMunkres.maximum({ { 1, '2' } })", "column 2 of row 1 must be a number"},
                  {"KuhnMunkres.maximum({ { 1, 0 / 0 } })", "column 2 of row 1 must be a number"},
                  {"KuhnMunkres.minimum({ { math.huge } })", "false where the pair is forbidden"}});
}
