/*
 * Finds out about Lua scripts without running them: whether they compile, and which modules,
 * templates and sounds they name. For the second a lexer cuts the source into tokens, and a
 * scanner goes over these once, comparing the ones around its current place with a few fixed
 * patterns. What it can't read off the tokens, such as a name that is put together, is passed
 * over. The tokens are views into the source, which therefore has to outlive them; what goes into
 * the results is copied.
 */
#include "tools/pack/LuaSource.h"

#include "client/lua/NativeModules.h"
#include "engine/core/LowerCase.h"
#include "engine/lua/LuaEnvironment.h"

#include <algorithm>
#include <lua.hpp>
#include <memory>
#include <optional>
#include <set>

using Engine::ToLower;
using Quillmark::Framework::LuaIntegration::HasNativeModule;

namespace
{
struct Token
{
    enum
    {
        NAME, // and numbers
        TEXT, // without its quotes
        SIGN,
    } Kind = SIGN;
    std::string_view Text{};
    int32_t Line = 0;

    // A text doesn't match, so the string "end" isn't taken for the keyword.
    bool Is(std::string_view aSign) const { return Kind != TEXT && Text == aSign; }
};

/// Cuts a source into what is no comment.
class Lexer
{
public:
    explicit Lexer(std::string_view aSource) : mSource(aSource) {}

    std::vector<Token> Read()
    {
        std::vector<Token> tokens;
        while (mAt < mSource.size())
        {
            const char letter = mSource[mAt];
            if (std::isspace(uint8_t(letter))) Skip(1);
            else if (mSource.substr(mAt, 2) == "--")
            {
                Skip(2);
                // A comment may be a long one, "--[[ ... ]]", which can span lines. Otherwise it
                // ends before the line break, or with the source.
                if (!ReadLong()) Skip(std::min(mSource.find('\n', mAt), mSource.size()) - mAt);
            }
            else tokens.push_back(ReadToken(letter));
        }
        return tokens;
    }

private:
    static bool IsOfName(char aLetter)
    {
        // Bytes above 127 belong to names, so a UTF-8 letter isn't torn apart. The casts are
        // needed because `isalnum` isn't defined for negative values.
        return std::isalnum(uint8_t(aLetter)) || aLetter == '_' || uint8_t(aLetter) > 127;
    }

    // All movement goes through here, which keeps the line number right. A count that leads past
    // the end is cut off there.
    std::string_view Skip(size_t aCount)
    {
        const std::string_view skipped = mSource.substr(mAt, aCount);
        mLine += int32_t(std::ranges::count(skipped, '\n'));
        mAt += skipped.size();
        return skipped;
    }

    Token ReadToken(char aFirst)
    {
        // Noted before reading: a long text may contain line breaks, and its token gets the line
        // where it begins.
        const int32_t line = mLine;
        if (const auto text = ReadLong()) return {Token::TEXT, *text, line};
        size_t end = mAt + 1;
        // A backslash takes the next letter along, so \" doesn't end the text. Escapes aren't
        // decoded: the token has the text as it is written.
        if (aFirst == '"' || aFirst == '\'')
        {
            while (end < mSource.size() && mSource[end] != aFirst) end += mSource[end] == '\\' ? 2 : 1;
            const std::string_view text = Skip(end + 1 - mAt);
            return {Token::TEXT, text.substr(1, text.size() - 2), line};
        }
        // Other signs are single letters, but dots in a row stay together. So "==" gives two
        // tokens "=", while ".." is one, which the scanner takes as the mark of a joined text.
        const bool isName = IsOfName(aFirst);
        while (end < mSource.size() && (isName ? IsOfName(mSource[end]) : aFirst == '.' && mSource[end] == '.')) ++end;
        return {isName ? Token::NAME : Token::SIGN, Skip(end - mAt), line};
    }

    /// "[==[ ... ]==]", if that is there.
    std::optional<std::string_view> ReadLong()
    {
        if (mAt >= mSource.size() || mSource[mAt] != '[') return {};
        // For "[==[" at 0 this is 3, the closing mark becomes "]==]", and the text begins at 4. If
        // there is no second bracket, as in "[14]", nothing is skipped and the bracket is read as
        // a sign.
        const size_t second = std::min(mSource.find_first_not_of('=', mAt + 1), mSource.size() - 1);
        if (mSource[second] != '[') return {};
        std::string end(mSource.substr(mAt, second - mAt + 1));
        std::ranges::replace(end, '[', ']');
        // Without a closing mark the text goes on to the end of the source.
        const size_t close = std::min(mSource.find(end, second + 1), mSource.size());
        const std::string_view text = mSource.substr(second + 1, close - second - 1);
        Skip(close + end.size() - mAt);
        return text;
    }

    const std::string_view mSource;
    size_t mAt = 0;
    int32_t mLine = 1;
};

// "Game.City" is the file "Lua/Game/City.lua".
std::string ScriptNamed(std::string_view aName)
{
    std::string path(aName);
    std::ranges::replace(path, '.', '/');
    return "Lua/" + path + ".lua";
}

std::string TemplateNamed(std::string_view aName)
{
    return "Assets/GameResources/UI/Objtpls/" + std::string(aName) + ".objtpl";
}

/// Lists of sections may have complete paths too, if they are spelled as the client has them.
std::string SectionNamed(std::string_view aName)
{
    // Seven is the length of ".objtpl", so a name means the same with and without the ending.
    const std::string_view name = aName.substr(0, aName.size() - 7 * aName.ends_with(".objtpl"));
    // Upper and lower case count. A complete path in another spelling is treated as a plain name
    // and put behind the folder, so the need names a file that way.
    const bool isComplete = name.starts_with("Assets/GameResources/ui/objtpls/");
    return isComplete ? std::string(name) + ".objtpl" : TemplateNamed(name);
}

bool IsStandard(std::string_view aModule)
{
    constexpr std::string_view MODULES[] = {LUA_GNAME,       LUA_COLIBNAME,   LUA_DBLIBNAME, LUA_IOLIBNAME,
                                            LUA_LOADLIBNAME, LUA_MATHLIBNAME, LUA_OSLIBNAME, LUA_STRLIBNAME,
                                            LUA_TABLIBNAME,  LUA_UTF8LIBNAME};
    return std::ranges::find(MODULES, aModule) != std::end(MODULES);
}

class Scanner
{
public:
    Scanner(std::vector<Token> aTokens, MadeAsset &aScript) : mTokens(std::move(aTokens)), mScript(aScript) {}

    std::vector<std::string> Run()
    {
        const std::string file = ToLower(mScript.Path.substr(mScript.Path.rfind('/') + 1));
        const bool listsPages = file == "uipageconfig.lua.txt", listsSections = file == "uisectionconfig.lua.txt";
        for (mAt = 0; mAt < mTokens.size(); ++mAt)
        {
            // Comes before the readers, because ReadRequire asks for the state of the block that
            // the current token is in.
            FollowBlocks();
            if (At(0).Is("require")) ReadRequire();
            if (At(0).Is("package")) ReadPackage();
            if (At(0).Is("SoundManager") || At(0).Is("AudioMgr")) ReadSound();
            if (!listsPages && !listsSections) continue;
            FollowKeys();
            // Each brace begins or ends a row, so a template is only paired with a script that has
            // no brace in between.
            if (At(0).Is("{") || At(0).Is("}")) mTemplate = mScreen = {};
            // Compares the text alone and not by `Is`, so that a key in quotes,
            // ["lua_class_path"], counts too.
            if (At(0).Text == "lua_class_path") ReadEntry(ENeed::PATH, &ScriptNamed, mScreen);
            if (At(0).Text == "res_path" && listsPages) ReadEntry(ENeed::PAGE, &TemplateNamed, mTemplate);
            if (At(0).Text == "res_path" && listsSections) ReadEntry(ENeed::SECTION, &SectionNamed, mTemplate);
        }
        return mDoubts;
    }

private:
    const Token &At(int aOffset) const
    {
        static const Token none;
        // A place before the first token wraps around to a huge number and gives the empty token,
        // like one behind the last. Patterns can thus look in both directions without checks of
        // their own.
        const size_t place = mAt + size_t(aOffset);
        return place < mTokens.size() ? mTokens[place] : none;
    }

    /// Keeps in mind whether what is required here may be missing.
    void FollowBlocks()
    {
        // Each block and bracket gets an entry that takes over what holds around it. "for" and
        // "while" get theirs through their "do". An "elseif" changes the entry of its "if", but
        // once that is true it stays so for the later branches and the "else".
        const bool outside = mMayMiss.back();
        const auto is = [this](auto... aSigns) { return (At(0).Is(aSigns) || ...); };
        if (is("(")) mMayMiss.push_back(outside || At(-1).Is("pcall") || At(-1).Is("xpcall"));
        else if (is("function", "do", "repeat")) mMayMiss.push_back(outside);
        else if (is("if")) mMayMiss.push_back(outside || AsksFirst());
        else if (is("elseif")) mMayMiss.back() = outside || AsksFirst();
        else if (is(")", "end", "until") && mMayMiss.size() > 1) mMayMiss.pop_back();
    }

    /// Whether the condition that begins here has to do with the host, or with what there is.
    bool AsksFirst() const
    {
        // Looks at the condition up to its "then": something like `if IsFileExist(name) then`
        // makes what is required in that block optional.
        for (size_t i = mAt; i < mTokens.size() && !mTokens[i].Is("then"); ++i)
            if (mTokens[i].Text.starts_with("HOSTENV_") || mTokens[i].Text.ends_with("Exist")) return true;
        return false;
    }

    /// Doubts a key that a table has already: [14] = { ... }
    void FollowKeys()
    {
        if (At(0).Is("{")) mKeys.emplace_back();
        if (At(0).Is("}")) mKeys.pop_back();
        // The sign before the bracket tells a key in a table from an index such as `list[14]`.
        // Only keys of a single token are compared.
        const bool isKey = At(0).Is("[") && At(2).Is("]") && (At(-1).Is("{") || At(-1).Is(",") || At(-1).Is(";"));
        if (isKey && !mKeys.back().insert(At(1).Text).second)
            mDoubts.push_back(":" + std::to_string(At(1).Line) + ": [" + std::string(At(1).Text) +
                              "] is there twice: the first one is lost");
    }

    void ReadRequire()
    {
        const Token &before = At(-1);
        // After a dot or colon this is a function of something else that has the same name, and
        // after "and" it depends on what comes before.
        if (before.Is(".") || before.Is(":") || before.Is("and") || mMayMiss.back()) return;
        // Lua allows both `require "Game.City"` and `require("Game.City")`. In the second form a
        // ")" must follow the text: in `require("Game." .. name)` a ".." comes there, so it is
        // passed over.
        const int name = At(1).Is("(") ? 2 : 1;
        if (At(name).Kind != Token::TEXT || (name == 2 && !At(3).Is(")"))) return; // computed
        if (!IsStandard(At(name).Text) && !HasNativeModule(At(name).Text)) Need(ENeed::PATH, At(name), &ScriptNamed);
    }

    /// package.preload["Game.City"] = ...
    void ReadPackage()
    {
        // Counted from "package": 1 is the dot, 2 the field, 3 to 5 the key in its brackets, 6 the
        // "=" and 7 the value. Setting nil provides no module and doesn't count.
        const std::string_view part = At(2).Text;
        // Counts for each mention: with searchers of its own, a script could provide modules whose
        // names can't be read here.
        if (part == "searchers") mScript.Names.emplace_back(ANYTHING);
        if ((part == "preload" || part == "loaded") && At(3).Is("[") && At(4).Kind == Token::TEXT && At(6).Is("=") &&
            !At(7).Is("nil"))
            mScript.Names.push_back(ScriptNamed(At(4).Text));
    }

    /// SoundManager.Instance:PlayAudio("Coins"), AudioMgr.Instance:EmitAudio("Coins")
    void ReadSound()
    {
        // Counted from the manager: 4 is the method, 5 the bracket, 6 the sound. A text that is
        // followed by ".." is only the beginning of a name and isn't noted.
        const Token &event = At(6), &after = At(7);
        const char *play = At(0).Is("AudioMgr") ? "EmitAudio" : "PlayAudio";
        const bool isPlayed = At(4).Is(play) && At(5).Is("(") && (after.Is(")") || after.Is(","));
        if (isPlayed && event.Kind == Token::TEXT && !event.Text.empty())
            mScript.Needs.push_back({std::string(event.Text), ENeed::SOUND, event.Line});
    }

    /// res_path = "BagPage",
    void ReadEntry(ENeed aKind, std::string (*aPathOf)(std::string_view), std::string &aOfRow)
    {
        // In `["res_path"] = "BagPage"` a bracket stands between the key and the "=", so all is
        // one further on. A comparison doesn't match, since its second "=" is where the text
        // should be.
        const int sign = At(1).Is("]") ? 2 : 1;
        const Token &value = At(sign + 1), &after = At(sign + 2);
        if (!At(sign).Is("=") || value.Kind != Token::TEXT || value.Text.empty() || after.Is("..")) return;
        Need(aKind, value, aPathOf);
        aOfRow = aPathOf(value.Text);
        // Whichever of the two entries comes second completes the row, so their order doesn't
        // matter.
        if (mTemplate.empty() || mScreen.empty()) return;
        // For the script "Lua/UI/Bag.lua" this is "Lua/UI/Bag_Binder.lua".
        const std::string module = mScreen.substr(0, mScreen.rfind('.')) + "_Binder.lua";
        mScript.Needs.push_back({mTemplate, ENeed::BOUND, value.Line, {}, module});
    }

    void Need(ENeed aKind, const Token &aName, std::string (*aPathOf)(std::string_view))
    {
        mScript.Needs.push_back({aPathOf(aName.Text), aKind, aName.Line, {}, std::string(aName.Text)});
    }

    const std::vector<Token> mTokens;
    MadeAsset &mScript;
    size_t mAt = 0;
    // The first entry stands for the script outside of all blocks. It isn't taken away, so `back`
    // has a value even after a surplus "end".
    std::vector<bool> mMayMiss{false};             // by the blocks and brackets around
    std::string mTemplate, mScreen;                // of the row that is being read, in lists of pages
    std::vector<std::set<std::string_view>> mKeys; // of the tables around, there
    std::vector<std::string> mDoubts;
};
}

// Empty if the source compiles. Otherwise the result begins with a colon, so that a file's name
// can be put right before it.
std::string FaultInLua(std::string_view aSource)
{
    if (aSource.starts_with("\xFF\xFE") || aSource.starts_with("\xFE\xFF"))
        return ": it is written in UTF-16, but must be in UTF-8";
    // A new state for each call, closed on each way out. The message belongs to the state, so it
    // is copied before that.
    const std::unique_ptr<lua_State, void (*)(lua_State *)> state(luaL_newstate(), lua_close);
    // With "=" as its name the source is nameless, and Lua's message begins with the line, as in
    // ":3: ...". Errors without a line get their colon below.
    if (Engine::LoadSource(state.get(), aSource, "=")) return "";
    const std::string fault = lua_tostring(state.get(), -1);
    return (fault.starts_with(':') ? "" : ": ") + fault;
}

// The end of a token is enough: "PlayAudio" is also found in "TryPlayAudio". Texts count as well
// as names, but comments don't, as the lexer drops them.
bool Mentions(std::string_view aSource, std::initializer_list<std::string_view> aNames)
{
    const auto isOne = [&](const Token &aToken)
    { return std::ranges::any_of(aNames, [&](std::string_view aName) { return aToken.Text.ends_with(aName); }); };
    return std::ranges::any_of(Lexer(aSource).Read(), isOne);
}

// Adds needs and names to the script and returns the doubts, each beginning with ":" and its line.
// The script's path must be set before, because it decides whether this is a list of pages or
// sections.
std::vector<std::string> NoteNeeds(std::string_view aSource, MadeAsset &aScript)
{
    return Scanner(Lexer(aSource).Read(), aScript).Run();
}
