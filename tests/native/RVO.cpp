/*
 * Simulates crowds with the RVO module and checks that agents reach their goals without pressing
 * into each other or into walls. A scene starts with begin, which replaces the global crowd and
 * goals; walk then adds agents with their goals, and run steps the crowd and checks it until all
 * have arrived or time is up. Other tests call the crowd directly to check numbering and errors.
 */
#include "Module.h"

namespace
{
class RVO : public ModuleTest
{
protected:
    RVO() : ModuleTest("RVO", "luaopen_rvo")
    {
        // goals has the layout of crowd:positions, x of agent n at 2n - 1 and y at 2n, so one
        // index serves both. All must be within 0.1 of their goals in the same step. Centres must
        // stay more than 2 * 0.5 * 0.979 = 0.979 apart. The inner loop ends at i - 2 to take each
        // pair once; from 250 agents on it runs only every 20th step, as its cost grows with the
        // square. Step 80 is 8 s.
        Run(R"lua(
            RADIUS = 0.5
            function begin() crowd, goals = RVO.new(), {} end
            function walk(x, y, toX, toY)
                local agent = crowd:add(x, y, RADIUS, 1.5)
                crowd:go(agent, toX, toY)
                goals[agent * 2 - 1], goals[agent * 2] = toX, toY
            end

            -- Steps until all have arrived. Nobody may be pressed into another by more than a fiftieth of their size.
            -- Gives where everybody was after 8 s.
            function run(seconds, check)
                local places, early = {}
                for step = 1, seconds * 10 do
                    crowd:step(0.1)
                    crowd:positions(places)
                    local isThere = true
                    for i = 1, #places, 2 do
                        local x, y = places[i], places[i + 1]
                        isThere = isThere and (x - goals[i]) ^ 2 + (y - goals[i + 1]) ^ 2 < 0.01
                        if check then check(x, y) end
                        for j = 1, (#places < 500 or step % 20 == 0) and i - 2 or 0, 2 do
                            local distance = ((x - places[j]) ^ 2 + (y - places[j + 1]) ^ 2) ^ 0.5
                            assert(distance > 2 * RADIUS * 0.979, distance)
                        end
                    end
                    if step == 80 then early = table.concat(places, " ") end
                    if isThere then return early end
                end
                error("some never arrived")
            end
        )lua");
    }
};
}

// Who block each other have to find a way that none of them sees at first.
TEST_F(RVO, AllArriveWithoutTouching)
{
    // In columns the foremost walker gets the farthest goal, so nobody has to pass those ahead:
    // with length 10 and gap 1.3 each walks 10 + 2 * 10 * 1.3 = 36. A gate 1.3 wide lets through
    // one agent of width 1 at a time. Cases with up to 50 agents run twice and must give the same
    // positions after 8 s, so the result can't depend on anything but the input; larger ones run
    // once to save time.
    Run(R"lua(
        local function circle(count, radius)
            for i = 1, count do
                local x, y = radius * math.cos(i * 2 * math.pi / count), radius * math.sin(i * 2 * math.pi / count)
                walk(x, y, -x, -y)
            end
        end
        local function columns(length, width, gap, isHeadOn)
            for row = 0, width - 1 do
                for column = 0, length - 1 do
                    local across, from, to = row * gap, -5 - column * gap, 5 + (2 * length - column) * gap
                    walk(from, across, to, across)
                    if isHeadOn then walk(-from, across, -to, across) else walk(across, from, across, to) end
                end
            end
        end
        local function gate(width, rows, isTwoWay)
            crowd:addWall(0, -30, 0, -width / 2)
            crowd:addWall(0, width / 2, 0, 30)
            for row = 1, rows do
                for column = 1, rows do
                    local x, y = 4 + column * 1.5, (row - (rows + 1) / 2) * 1.5
                    walk(-x, y, 12 - x + rows, y)
                    if isTwoWay then walk(x, y, x - 12 - rows, y) end
                end
            end
        end
        for _, case in ipairs({ -- after so many seconds at most
            { 20, circle, 8, 10 }, { 15, circle, 12, 5 }, { 25, circle, 12, 10 }, { 50, circle, 40, 20 },
            { 40, columns, 10, 1, 1.3 }, { 40, columns, 10, 1, 1.6 }, { 90, columns, 7, 7, 1.6 },
            { 90, columns, 7, 7, 1.6, true }, { 100, columns, 10, 50, 2.5, true },
            { 40, gate, 1.3, 3 }, { 40, gate, 1.6, 3 }, { 15, gate, 1.3, 1, true }, { 40, gate, 1.6, 2, true },
        }) do
            local function go()
                begin()
                case[2](table.unpack(case, 3))
                return run(case[1])
            end
            local early = go()
            assert(#goals > 100 or early == go()) -- the same each time, to the last digit
        end
    )lua");
}

TEST_F(RVO, AgentsGoRoundWallsAndNeverThroughThem)
{
    // The last four walls close the pillar's outline. part is where the nearest point lies along a
    // wall, held between 0 and 1 so that beyond an end the end itself counts: for the wall from
    // (0, 2) to (0, 20) and an agent at (0.5, 0) it is -2 / 18, taken as 0.
    Run(R"lua(
        begin()
        local walls = { { 0, -20, 0, -2 }, { 0, 2, 0, 20 }, -- with a door, and a pillar behind it
                        { 5, -1, 6, -1 }, { 6, -1, 6, 1 }, { 6, 1, 5, 1 }, { 5, 1, 5, -1 } }
        for _, wall in ipairs(walls) do crowd:addWall(table.unpack(wall)) end
        for row = -2, 2 do
            for column = 0, 3 do walk(-6 - column * 1.5, row * 1.5, 18 - column * 1.5, row * 1.5) end
        end
        run(150, function(x, y)
            for _, wall in ipairs(walls) do
                local wayX, wayY = wall[3] - wall[1], wall[4] - wall[2]
                local part = ((x - wall[1]) * wayX + (y - wall[2]) * wayY) / (wayX ^ 2 + wayY ^ 2)
                part = math.max(0, math.min(1, part))
                local distance = ((x - wall[1] - part * wayX) ^ 2 + (y - wall[2] - part * wayY) ^ 2) ^ 0.5
                assert(distance > RADIUS * 0.999, distance)
            end
        end)
    )lua");
}

TEST_F(RVO, KeepsNumbersWhenOthersGo)
{
    // Agent 3 keeps its number and its places 5 and 6 when agent 2 goes. The gap holds false
    // rather than nil, so that the list keeps its length of 6, and the next agent added takes the
    // free number. Two agents on one spot have no direction between them to part along, yet must
    // be almost their full width of 1 apart after 5 s. A wall without length is accepted.
    Run(R"lua(
        begin()
        for x = 1, 3 do assert(crowd:add(x * 10, 0, RADIUS, 1) == x) end
        crowd:remove(2)
        crowd:step(0)
        crowd:go(3, 30, 5)
        for _ = 1, 100 do crowd:step(0.1) end
        local places, speeds = crowd:positions(), crowd:velocities()
        assert(#places == 6 and places[1] == 10 and places[3] == false and math.abs(places[6] - 5) < 1e-6)
        assert(speeds[4] == false and math.abs(speeds[6]) < 1e-6)
        assert(crowd:add(0, 0, RADIUS, 1) == 2)

        -- On the very same spot, they part.
        begin()
        walk(0, 0, 0, 0)
        walk(0, 0, 0, 0)
        for _ = 1, 50 do crowd:step(0.1) end
        places = crowd:positions()
        assert((places[1] - places[3]) ^ 2 + (places[2] - places[4]) ^ 2 > 0.9)

        crowd:removeWall(crowd:addWall(1, 1, 1, 1))
    )lua");
    // crowd is still the one of the last scene, with agents 1 and 2 and its only wall just
    // removed. 0 / 0 is not a number and compares false with both bounds.
    ExpectErrors({{"RVO.new(0)", "must be above 0"},
                  {"crowd:add(0 / 0, 0, 1, 1)", "must be from -1e9 to 1e9"},
                  {"crowd:go(7, 0, 0)", "there is no agent 7"},
                  {"crowd:removeWall(1)", "there is no wall 1"},
                  {"crowd:step(-1)", "must not be below 0"}});
}
