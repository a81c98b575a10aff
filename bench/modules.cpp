/*
 * Times the path finder, the crowd and the word filter that scripts load as native modules, and
 * exits with 1 if a comparison misses its aim. The script builds its data once and leaves global
 * functions without arguments. main fetches these as delegates and hands them to Compare, each
 * beside a bound made here or in the script. AGENTS and TEXT must be set before the script runs,
 * since it reads them while it builds the crowd and the texts.
 */
#include "engine/core/Library.h"
#include "engine/lua/LuaEnvironment.h"
#include "support/Compare.h"

#include <cmath>
#include <cstring>
#include <random>

using namespace Engine;

namespace
{
constexpr size_t AGENTS = 5000, NEIGHBOURS = 10, TEXT = 1'000'000;

// A letter's offset is floor(count ^ r) - 1 with r from 0 up to 1, so it stays within 0 to count -
// 1 and small offsets are the frequent ones: for 26 letters and r = 0.5 it is floor(5.09) - 1 = 4,
// an "e". Agents start on a grid of 71 columns, 3 apart: number 72 stands at (3, 3). The texts are
// cut to TEXT bytes, not letters, so the Chinese one may end inside a character.
constexpr const char *SCRIPT = R"lua(
    local size = 1024
    local open, walled = require("PathFinder").new(size, size), require("PathFinder").new(size, size)
    walled:block(size // 2, 1, size // 2, size - 1)
    function findOpen() open:find(1, 1, size, size // 2) end
    function findWalled() walled:find(1, 1, size, 1) end
    function listCells()
        local cells = {}
        for i = 1, 2 * size do cells[i] = i end
    end

    math.randomseed(1)
    local crowd, side = require("RVO").new(), 212
    for i = 0, AGENTS - 1 do
        crowd:go(crowd:add(i % 71 * 3, i // 71 * 3, 0.5, 1.5), math.random(side), math.random(side))
    end
    function step() crowd:step(1 / 30) end

    -- Some letters are much more frequent than others, as in any language.
    local function word(first, count, length)
        local letters = {}
        for i = 1, length do letters[i] = utf8.char(first + math.floor(count ^ math.random()) - 1) end
        return table.concat(letters)
    end
    for script, letters in pairs({ Latin = { 0x61, 26, 9 }, Chinese = { 0x4E00, 3000, 4 } }) do
        local first, count, length = table.unpack(letters)
        local words, text, size = {}, {}, 0
        for i = 1, 50000 do words[i] = word(first, count, length) end
        while size < TEXT do
            text[#text + 1] = word(first, count, math.random(8)) .. " "
            size = size + #text[#text]
        end
        text = table.concat(text):sub(1, TEXT)
        local filter = require("trie_filter").new(words)
        _G["filter" .. script] = function() filter:mask(text) end
    end
)lua";
}

int main()
{
    LuaEnvironment lua;
    for (const auto &[module, opener] : {std::pair("PathFinder", "luaopen_pathfinder"), std::pair("RVO", "luaopen_rvo"),
                                         std::pair("trie_filter", "luaopen_trie_filter")})
        lua.AddModule(module, Entry<int(lua_State *)>{"native", opener}.Get());
    lua.Globals().Set("AGENTS", AGENTS);
    lua.Globals().Set("TEXT", TEXT);
    lua.Run(SCRIPT, "modules");
    const auto script = [&](const char *aName) { return lua.Globals().Get<Delegate<void()>>(aName); };

    std::vector<uint8_t> map(1024 * 1024);
    const auto fill = [&]
    {
        std::memset(map.data(), 1, map.size());
        Keep(map[7]);
    };

    std::vector<double> places(AGENTS * 2);
    // With its default seed the generator gives the same places in every run.
    std::mt19937 random;
    for (double &place : places) place = random() % 1000;
    const auto measure = [&]
    {
        for (size_t i = 0; i < AGENTS * NEIGHBOURS; ++i)
        {
            // Places lie as x, y pairs, hence the doubling. For i = 12 the pair is agent 1 (index
            // 2) and agent 12 * 7919 % 5000 = 28 (index 56).
            const size_t one = i / NEIGHBOURS * 2, other = i * 7919 % AGENTS * 2;
            Keep(std::hypot(places[one] - places[other], places[one + 1] - places[other + 1]));
        }
    };

    // It holds no 'b', so memchr has to go through the whole million bytes.
    const std::string text(TEXT, 'a');
    const auto search = [&] { Keep(std::memchr(text.data(), 'b', text.size())); };

    bool reached = true;
    // The last number is the aim, the greatest ratio allowed. `&=` doesn't stop at a miss, so the
    // later comparisons still run and print.
    for (const Comparison &comparison :
         {Comparison{"a way over an open map of 1024 x 1024", script("findOpen"), "its list", script("listCells"), 10},
          Comparison{"a way round a wall across the map", script("findWalled"), "filling the map", fill, 4000},
          Comparison{"a step of 5,000 agents", script("step"), "10 distances each", measure, 5},
          Comparison{"1 MB of Latin text masked, 50,000 words", script("filterLatin"), "memchr", search, 1000},
          Comparison{"1 MB of Chinese text masked, 50,000 words", script("filterChinese"), "memchr", search, 1000}})
        reached &= Compare(comparison);
    return reached ? 0 : 1;
}
