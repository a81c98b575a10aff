/*
 * Checks the random numbers of the RNG module: that they match the published xoshiro256** sequence
 * and Lua's own generator, that draws are evenly spread, and that a saved state continues where it
 * was. Seeds are fixed, so each run draws the same numbers.
 */
#include "Module.h"

namespace
{
class RNG : public ModuleTest
{
protected:
    RNG() : ModuleTest("RNG", "luaopen_rng") {}
};
}

TEST_F(RNG, GivesThePublishedNumbers)
{
    // A draw over the whole signed range is the raw output moved down by 2^63; flipping the top
    // bit undoes that, so a raw 0 arrives as the lowest integer and becomes 0 again. Lua seeds its
    // four words with 42, 0xff, 7 and 0, which from repeats here.
    Run(R"lua(
        local function next(random) return random:integer(math.mininteger, math.maxinteger) ~ math.mininteger end
        local function from(...) return RNG.restore(("%016x%016x%016x%016x"):format(...)) end

        assert(RNG.new(1234567):state() == "599ed017fb08fc852c73f08458540fa5" ..
                                           "883ebce5a3f27c773fbef740e9177b3f")
        local random = from(1, 2, 3, 4)
        for _, published in ipairs({ 11520, 0, 1509978240, 1215971899390074240, 1216172134540287360 }) do
            assert(next(random) == published)
        end

        -- Lua's own numbers are of the same kind; a seed's first 16 are dropped there.
        random = from(42, 0xff, 7, 0)
        math.randomseed(42, 7)
        for _ = 1, 16 do next(random) end
        for _ = 1, 1000 do assert(next(random) == math.random(0)) end
    )lua");
}

TEST_F(RNG, IsFairAndInRange)
{
    // A count may differ from its expected value by five times the square root: of 60000 draws a
    // sixth is 10000, give or take 500. For a weight of 0 both are 0, so a single draw of it
    // fails.
    Run(R"lua(
        local random = RNG.new(7)
        local function expect(counts, shares, draws)
            for i, share in ipairs(shares) do
                local expected = draws * share
                assert(math.abs((counts[i] or 0) - expected) <= 5 * math.sqrt(expected), i .. ": " .. tostring(counts[i]))
            end
        end
        local function count(draws, draw)
            local counts = {}
            for _ = 1, draws do
                local drawn = draw()
                counts[drawn] = (counts[drawn] or 0) + 1
            end
            return counts
        end

        local sixth = 1 / 6
        expect(count(60000, function() return random:integer(-2, 3) + 3 end),
               { sixth, sixth, sixth, sixth, sixth, sixth }, 60000)
        expect(count(60000, function() return random:choose({ 1, 0, 3, 2 }) end), { 1 / 6, 0, 3 / 6, 2 / 6 }, 60000)
        expect(count(60000, function() return math.floor(random:number() * 4) + 1 end), { 0.25, 0.25, 0.25, 0.25 }, 60000)
        local orders = count(60000, function() return table.concat(random:shuffle({ 1, 2, 3 })) end)
        expect({ orders["123"], orders["132"], orders["213"], orders["231"], orders["312"], orders["321"] },
               { sixth, sixth, sixth, sixth, sixth, sixth }, 60000)
        assert(random:integer(5, 5) == 5 and #random:shuffle({}) == 0)
    )lua");
}

TEST_F(RNG, GoesOnFromItsStateAndKeepsStreamsApart)
{
    Run(R"lua(
        local random, stream = RNG.new(99), RNG.new(99, 1)
        for _ = 1, 10 do assert(random:integer(1, 1000000000) ~= stream:integer(1, 1000000000)) end
        local restored = RNG.restore(random:state())
        for _ = 1, 10 do assert(random:number() == restored:number()) end
    )lua");
    // The three great weights add up to exactly 2^64, which an unsigned 64-bit sum would wrap to
    // 0. The 64 zeros have the right length, but from an all-zero state the generator would give
    // zeros forever.
    ExpectErrors({{"RNG.new('x')", "#1"},
                  {"RNG.new(1):integer(3, 2)", "bad argument #2 to 'integer' (the highest number is below the lowest)"},
                  {"RNG.new(1):choose({ 1, 0.5 })", "weight 2"},
                  {"RNG.new(1):choose({ 0 })", "above 0"},
                  {"RNG.new(1):choose({ math.maxinteger, math.maxinteger, 2 })", "too great"},
                  {"RNG.restore('0')", "state()"},
                  {"RNG.restore(('0'):rep(64))", "state()"},
                  {"RNG.new(1).state(io.stdout)", "RNG expected"}});
}
