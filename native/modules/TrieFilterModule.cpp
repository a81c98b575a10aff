/*
 * Lets Lua scripts build word filters and search or mask texts with them. `new` gathers words from
 * a table or from the lines of a text, as views into Lua's own strings, so these must stay alive
 * until the filter is made. The methods fetch that filter again and take the text as argument 2.
 */
#include "native/Native.h"
#include "native/modules/LuaClass.h"
#include "native/modules/WordFilter.h"

namespace Native
{
namespace
{
constexpr LuaClass<WordFilter> WORD_FILTER{"trie_filter"};

/// The words of a list, which live as long as that does.
std::vector<std::string_view> WordsOfTable(lua_State *aState, int aIndex)
{
    std::vector<std::string_view> words;
    // Raw access runs no metamethods, so no script can change the table while views into its
    // strings are held.
    for (lua_Integer place = 1, count = lua_Integer(lua_rawlen(aState, aIndex)); place <= count; ++place)
    {
        // A number would become a text of its own here, which nothing holds.
        if (lua_rawgeti(aState, aIndex, place) != LUA_TSTRING)
            luaL_argerror(aState, aIndex, lua_pushfstring(aState, "word %I must be a text", place));
        words.push_back(TextAt(aState, -1));
        lua_pop(aState, 1);
    }
    return words;
}

/// A word a line, without the blanks around it. Empty lines are none.
std::vector<std::string_view> WordsOfText(std::string_view aText)
{
    constexpr std::string_view BLANKS = " \t\r", BYTE_ORDER_MARK = "\xEF\xBB\xBF";
    // The mark is not among the blanks, so it would stay as part of the first word.
    if (aText.starts_with(BYTE_ORDER_MARK)) aText.remove_prefix(BYTE_ORDER_MARK.size());
    std::vector<std::string_view> words;
    while (!aText.empty())
    {
        const std::string_view line = aText.substr(0, aText.find('\n'));
        // The last line may lack its line feed: for "ab" the sum is 3, but only 2 bytes are left
        // to remove.
        aText.remove_prefix(std::min(line.size() + 1, aText.size()));
        const size_t first = line.find_first_not_of(BLANKS);
        if (first != line.npos) words.push_back(line.substr(first, line.find_last_not_of(BLANKS) + 1 - first));
    }
    return words;
}

int New(lua_State *aState)
{
    const bool isTable = lua_istable(aState, 1);
    if (!isTable && lua_type(aState, 1) != LUA_TSTRING) luaL_typeerror(aState, 1, "table or string");
    const auto words = isTable ? WordsOfTable(aState, 1) : WordsOfText(TextAt(aState, 1));
    const auto skipped = Characters(lua_isnoneornil(aState, 2) ? std::string_view() : TextAt(aState, 2));
    luaL_argcheck(aState, skipped.has_value(), 2, "is no proper UTF-8");
    try
    {
        WORD_FILTER.Push(aState, words, *skipped);
    }
    catch (const std::invalid_argument &error)
    {
        luaL_argerror(aState, 1, error.what());
    }
    return 1;
}

int Contains(lua_State *aState)
{
    lua_pushboolean(aState, WORD_FILTER.At(aState).Has(TextAt(aState, 2)));
    return 1;
}

int Find(lua_State *aState)
{
    const auto passages = WORD_FILTER.At(aState).Find(TextAt(aState, 2));
    lua_createtable(aState, int(passages.size() * 2), 0);
    lua_Integer place = 0;
    for (const auto &[begin, end] : passages)
    {
        // Lua counts from 1 and includes the end, so bytes 2 to 5, with 5 excluded, become 3 and
        // 5, ready for `string.sub`.
        lua_pushinteger(aState, lua_Integer(begin + 1));
        lua_rawseti(aState, -2, ++place);
        lua_pushinteger(aState, lua_Integer(end));
        lua_rawseti(aState, -2, ++place);
    }
    return 1;
}

int Mask(lua_State *aState)
{
    const WordFilter &filter = WORD_FILTER.At(aState);
    const std::string_view text = TextAt(aState, 2);
    const std::string_view mark = lua_isnoneornil(aState, 3) ? "*" : TextAt(aState, 3);
    const auto marks = Characters(mark);
    luaL_argcheck(aState, marks && marks->size() == 1, 3, "must be one character");

    std::string masked;
    size_t done = 0;
    for (const auto &[begin, end] : filter.Find(text))
    {
        // Passages may overlap, and then the difference would wrap round to a huge count and copy
        // the rest of the text.
        if (begin > done) masked.append(text, done, begin - done);
        // Only what is not masked yet gets marks, one for each character rather than byte: after 0
        // to 4, a passage 2 to 6 begins at 4.
        const char *at = text.data() + std::max(begin, done);
        for (done = end; at < text.data() + end; NextCharacter(at, text.data() + end)) masked += mark;
    }
    masked.append(text, done);
    return PushText(aState, masked);
}
}
}

int luaopen_trie_filter(lua_State *aState)
{
    using namespace Native;
    const luaL_Reg methods[] = {
        {"contains", LuaEntry<Contains>}, {"find", LuaEntry<Find>}, {"mask", LuaEntry<Mask>}, {nullptr, nullptr}};
    const luaL_Reg functions[] = {{"new", LuaEntry<New>}, {nullptr, nullptr}};
    WORD_FILTER.Open(aState, methods);
    luaL_newlib(aState, functions);
    return 1;
}
