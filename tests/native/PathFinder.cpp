/*
 * Checks the native path finder on random maps against a slow search in Lua, then its straightened
 * ways and its errors. The scripts draw a map with randomMap, let costsFrom work out the cost of
 * each cell that can be reached, and hold the finder's answers against that. Ways are flat lists
 * of coordinates, x and y in turn, that begin with the start. Both sides share the costs stored in
 * the finder, as the slow search asks it for them.
 */
#include "Module.h"

namespace
{
class PathFinder : public ModuleTest
{
protected:
    PathFinder() : ModuleTest("PathFinder", "luaopen_pathfinder")
    {
        // A step costs what the cell entered costs, and 99 / 70, about 1.414, times that when it
        // is diagonal. A diagonal needs 8 neighbours and both cells beside it open, so no corner
        // is cut. The key x + y * 100 is unique because a side has at most 14 cells: 3, 2 becomes
        // 203. A cell is queued again when a cheaper way to it turns up; the margin of 1e-6 keeps
        // rounding errors from doing that.
        Run(R"lua(
            -- Draws a map, and the costs of reaching each of its cells from the start by a plain and slow search.
            function randomMap(neighbours)
                local map = { width = math.random(14), height = math.random(14) }
                map.finder = PathFinder.new(map.width, map.height, neighbours)
                for _ = 1, math.random(0, map.width * map.height // 2) do
                    local x, y = math.random(map.width), math.random(map.height)
                    if math.random(3) > 1 then map.finder:block(x, y)
                    else map.finder:setCost(x, y, math.random(255)) end
                end
                function map:step(x, y, toX, toY)
                    local finder = self.finder
                    if toX < 1 or toY < 1 or toX > self.width or toY > self.height then return end
                    local cost = finder:cost(toX, toY)
                    if x == toX or y == toY then return cost end
                    return neighbours == 8 and finder:cost(x, toY) and finder:cost(toX, y) and cost and cost * 99 / 70
                end
                return map
            end

            function costsFrom(map, x, y)
                local costs, cells = { [x + y * 100] = 0 }, { { x, y } }
                while #cells > 0 do
                    x, y = table.unpack(table.remove(cells, 1))
                    for toX = x - 1, x + 1 do
                        for toY = y - 1, y + 1 do
                            local step = map:step(x, y, toX, toY)
                            local cost, key = costs[x + y * 100] + (step or 0), toX + toY * 100
                            if step and cost < (costs[key] or math.huge) - 1e-6 then
                                costs[key] = cost
                                cells[#cells + 1] = { toX, toY }
                            end
                        end
                    end
                end
                return costs
            end
        )lua");
    }
};
}

TEST_F(PathFinder, FindsTheCheapestWays)
{
    // The finder must return nil exactly when the slow search didn't reach the goal. Where it did,
    // findNearest must give the same way; otherwise its last cell may not be farther from the
    // goal, in a straight line, than any cell reached. Adding up the steps again proves that the
    // way is unbroken and costs what was said. In the last part the diagonal has 9 cells, thus 18
    // numbers, and one long search with 65,535 short ones makes 65,536, after which a 16-bit
    // counter would be back at its old value.
    Run(R"lua(
        math.randomseed(3)
        for round = 1, 400 do
            local map = randomMap(round % 2 == 0 and 4 or 8)
            local finder = map.finder
            for _ = 1, 3 do -- in the same finder, whose map changes
                finder:setCost(math.random(map.width), math.random(map.height), 1)
                local x, y, toX, toY = math.random(map.width), math.random(map.height), math.random(map.width),
                                       math.random(map.height)
                local costs = costsFrom(map, x, y)
                local way, cost = finder:find(x, y, toX, toY)
                local expected = costs[toX + toY * 100]
                assert((way == nil) == (expected == nil))

                local nearest, nearestCost = finder:findNearest(x, y, toX, toY)
                if way then assert(table.concat(way, " ") == table.concat(nearest, " ")) end
                local reachedX, reachedY = nearest[#nearest - 1], nearest[#nearest]
                local distance = (reachedX - toX) ^ 2 + (reachedY - toY) ^ 2
                for key in pairs(costs) do assert((key % 100 - toX) ^ 2 + (key // 100 - toY) ^ 2 >= distance) end
                assert(math.abs(nearestCost - costs[reachedX + reachedY * 100]) < 1e-6)

                local sum = 0
                assert(nearest[1] == x and nearest[2] == y)
                for i = 3, #nearest, 2 do
                    sum = sum + map:step(nearest[i - 2], nearest[i - 1], nearest[i], nearest[i + 1])
                end
                assert(math.abs(sum - nearestCost) < 1e-6)
            end
        end

        -- What a search leaves behind never counts in a later one, however many there are.
        local finder = PathFinder.new(9, 9)
        for _ = 1, 3 do
            assert(#finder:find(1, 1, 9, 9) == 18)
            for _ = 1, 65535 do finder:find(1, 1, 1, 1) end
        end
    )lua");
}

TEST_F(PathFinder, StraightensWaysWithoutTouchingWhatIsBlocked)
{
    // The start gets a cost first, so it isn't blocked. Cells have their centres at whole numbers,
    // so adding 0.5 and rounding down gives the cell a point lies in; 200 points on each line must
    // meet no blocked one. Over all maps at least a fifth of the numbers must go. The wall fills
    // column 10 down to row 15, and as corners can't be cut, the way passes it in row 16 from 9 to
    // 11. In the swamp, setCost takes the cost third: 5 everywhere, then 1 along column 1 and row
    // 20.
    Run(R"lua(
        math.randomseed(4)
        local left, kept = 0, 0
        for _ = 1, 400 do
            local map = randomMap(8)
            map.finder:setCost(1, 1, 1)
            local way = map.finder:findNearest(1, 1, map.width, map.height)
            local points, next = map.finder:straighten(way), 1
            for i = 1, #way, 2 do -- some of the way's own points, the ends included
                if way[i] == points[next] and way[i + 1] == points[next + 1] then next = next + 2 end
            end
            assert(next == #points + 1 and points[1] == 1 and points[2] == 1)
            assert(points[#points - 1] == way[#way - 1] and points[#points] == way[#way])
            left, kept = left + #way, kept + #points

            for i = 3, #points, 2 do
                local x, y = points[i - 2], points[i - 1]
                for part = 1, 200 do
                    local atX, atY = x + (points[i] - x) * part / 200, y + (points[i + 1] - y) * part / 200
                    assert(map.finder:cost(math.floor(atX + 0.5), math.floor(atY + 0.5)))
                end
            end
        end
        assert(kept < left * 0.8)

        -- Around the end of a wall, and along a road rather than across the swamp.
        local finder = PathFinder.new(20, 20)
        finder:block(10, 1, 10, 15)
        assert(table.concat(finder:straighten((finder:find(1, 1, 20, 1))), " ") == "1 1 9 16 11 16 20 1")
        finder:setCost(1, 1, 5, 20, 20)
        finder:setCost(1, 1, 1, 1, 20)
        finder:setCost(1, 20, 1, 5, 20)
        assert(table.concat(finder:straighten((finder:find(1, 1, 5, 20))), " ") == "1 1 1 19 2 20 5 20")
    )lua");
}

TEST_F(PathFinder, NamesWhatIsWrong)
{
    // Ten wide and five high, so that mixing up x and y would show: 10 is a valid x, while 6 is
    // already too large for y.
    Run("finder = PathFinder.new(10, 5)");
    // The two sides of 16,000 are equal, yet the error names the second. A rectangle needs its
    // first corner before the other in both directions: 3 to 2 is refused although 3 to 4 is fine.
    ExpectErrors({{"PathFinder.new(0, 5)", "#1"},
                  {"PathFinder.new(16000, 16000)", "#2"},
                  {"PathFinder.new(5, 5, 6)", "must be 4 or 8"},
                  {"finder:find(1, 1, 10, 6)", "6 is not from 1 to 5"},
                  {"finder:find(1, 1.5, 1, 1)", "#2 to 'find' (number has no integer representation)"},
                  {"finder:setCost(1, 1, 0)", "must be from 1 to 255"},
                  {"finder:block(3, 3, 2, 4)", "before the first corner"},
                  {"finder:straighten({ 1, 1, 2 })", "places 3 and 4"}});
}
