/*
 * Runs Lua scripts against the trie_filter module, which finds and masks listed words in a text.
 * The first test compares find and contains with a plain search on random input; the second fixes
 * exact results of mask for chosen texts, then the errors that wrong arguments must raise. The
 * scripts check with Lua's assert, so the first mismatch ends a script.
 */
#include "Module.h"

namespace
{
class TrieFilter : public ModuleTest
{
protected:
    // The scripts reach the module as trie_filter; by Lua's custom, luaopen_ begins the name of
    // the function that opens a C module.
    TrieFilter() : ModuleTest("trie_filter", "luaopen_trie_filter") {}
};
}

// The plain search takes the longest word at each start and drops a find that ends no later than
// one before it. With the words ab, b and bc, the text abc gives 1 2 2 3: at place 2, bc wins over
// b and reaches beyond ab.
TEST_F(TrieFilter, FindsWhatALookAtEveryPlaceFinds)
{
    // Words begin with one or two of the letters a to c, so none consists of skipped characters
    // alone, which new refuses. The list may be empty, and then nothing may be found.
    Run(R"lua(
        local function draw(letters, longest)
            local text = {}
            for i = 1, math.random(longest) do
                local letter = math.random(#letters)
                text[i] = letters:sub(letter, letter)
            end
            return table.concat(text)
        end

        -- The end of the word if it begins here, with skipped characters between its letters.
        local function match(text, first, word)
            local at = first
            for letter in word:gmatch("[^-]") do
                while at > first and text:sub(at, at) == "-" do at = at + 1 end
                if text:sub(at, at) ~= letter then return end
                at = at + 1
            end
            return at - 1
        end

        local function search(text, words)
            local found, reached = {}, 0
            for first = 1, #text do
                local last = 0
                for _, word in ipairs(words) do last = math.max(last, match(text, first, word) or 0) end
                if last > reached then
                    reached = last
                    found[#found + 1] = first
                    found[#found + 1] = last
                end
            end
            return found
        end

        math.randomseed(2)
        for _ = 1, 1500 do
            local words = {}
            for i = 1, math.random(0, 12) do words[i] = draw("abc", 2) .. draw("abcd-", 4) end
            local text = draw("abcd-", 40)
            local filter = trie_filter.new(words, "-")
            local found, expected = table.concat(filter:find(text), " "), table.concat(search(text, words), " ")
            assert(found == expected, ("%s in %s: %s, not %s"):format(table.concat(words, " "), text, found, expected))
            assert(filter:contains(text) == (expected ~= ""))
        end
    )lua");
}

TEST_F(TrieFilter, MasksWordsOfAnyScript)
{
    // The mask counts characters, not bytes, and covers skipped ones inside a find but not around
    // it: "d.a - r*n" becomes nine stars. The places from find are bytes: in the last text the
    // word begins behind three bytes and takes six, so they are 4 and 9.
    Run(R"lua(
        local list = "\u{FEFF}Darn\r\n\n  傻瓜 \nбяка\nκακός\nab\nbcd\n屁\nblöd fisch"
        local filter = trie_filter.new(list, " .-*")
        for text, masked in pairs({
            ["You DARN fool"] = "You **** fool",
            ["ｄａＲＮ!"] = "****!",                       -- full-width
            ["d.a - r*n it"] = "********* it",
            [". darn ."] = ". **** .",
            ["你这个傻瓜，傻 瓜!"] = "你这个**，***!",
            ["БЯКА, бяКа"] = "****, ****",
            ["ΚΑΚΌΣ"] = "*****",                           -- both forms of the last letter
            ["abcd"] = "****",                             -- overlapping
            ["BlödFisch"] = "*********",
            ["\xE5\xB1 屁 \xE5\xB1"] = "\xE5\xB1 * \xE5\xB1", -- halves of characters stay as they are
            ["da\xFFrn da🙂rn dar"] = "da\xFFrn da🙂rn dar",
            [""] = "",
        }) do
            assert(filter:mask(text) == masked, text .. ": " .. filter:mask(text))
        end
        assert(filter:mask("darn 屁", "♥") == "♥♥♥♥ ♥")

        local text = "Oh 傻瓜!"
        local found = filter:find(text)
        assert(#found == 2 and text:sub(found[1], found[2]) == "傻瓜")
        assert(not trie_filter.new({}):contains(text) and trie_filter.new({}):mask(text) == text)
    )lua");
    // Words are counted from 1, so the 5 is word 2; "#2" is how Lua names a second argument.
    ExpectErrors({{"trie_filter.new(5)", "table or string expected"},
                  {"trie_filter.new({ 'a', 5 })", "word 2 must be a text"},
                  {"trie_filter.new({ 'a', '--' }, '-')", "the word \"--\" has no letter"},
                  {"trie_filter.new({ '\\xFF' })", "no proper UTF-8"},
                  {"trie_filter.new({}, '\\xFF')", "#2"},
                  {"trie_filter.new({}):mask('a', '**')", "one character"}});
}
