#include "engine/render/ShaderText.h"

#include "engine/core/ByteOrderMark.h"
#include "engine/core/Console.h"
#include "engine/core/Describe.h"
#include "engine/core/Json.h"
#include "engine/core/MainThread.h"
#include "engine/scene/GameEnd.h"

#include <algorithm>
#include <nlohmann/json.hpp>
#include <sstream>

namespace Engine
{
static const auto description =
    Describe<ShaderValues>("Engine.ShaderValues")
        .Members<&ShaderValues::Colors, &ShaderValues::Floats, &ShaderValues::Vectors, &ShaderValues::Textures,
                 &ShaderValues::Matrices, &ShaderValues::Keywords, &ShaderValues::SetKeyword, &ShaderValues::Global>();

ShaderValues ShaderValues::Global;
static Delegate<void()> tellers;
// What has just ended may still tell them something in this frame.
static const bool registered =
    (GameEnd::On(EGameEnd::SETTINGS, [] { MainThread::Post(&ShaderValues::BeginAnew); }), true);

void ShaderValues::SetKeyword(const std::string &aName, bool aOn)
{
    // Taken out first, so that switching a keyword on twice leaves it in the list once.
    std::erase(Keywords, aName);
    if (aOn) Keywords.push_back(aName);
}

void ShaderValues::Tell(const Delegate<void()> &aTeller)
{
    tellers -= aTeller;
    tellers += aTeller; // in the order in which they told it last
    aTeller();
}

void ShaderValues::BeginAnew()
{
    // Emptied before the calls, or it would wipe out what the tellers have just set.
    Global = {};
    tellers.Each([](auto &&aCall) { Guard("telling all shaders", aCall); });
}

bool ShaderValues::HasKeyword(const std::string &aName) const { return std::ranges::count(Keywords, aName) > 0; }

namespace
{
using EBlend = ShaderText::EBlend;
using EDepth = ShaderText::EDepth;

/// Goes through a shader's text line by line.
class Reader
{
public:
    // Good for one call on each `Reader`, since the result is moved out at the end.
    ShaderText Read(const std::string &aSource)
    {
        // These two have defaults from the start but aren't in `Properties`, so `HasProperty`
        // denies them unless the text declares them.
        mText.Defaults.Colors["_Color"] = {};
        mText.Defaults.Vectors["_MainTex_ST"] = {1, 1, 0, 0};
        std::istringstream lines{std::string(WithoutByteOrderMark(aSource))};
        int32_t number = 0;
        for (std::string line; std::getline(lines, line);)
        {
            ++number;
            std::istringstream words(line);
            std::string word;
            words >> word;
            if (word != "#pragma")
            {
                // The card's own messages shall name this file's lines.
                if (std::exchange(mIsInterrupted, false)) *mPart += "#line " + std::to_string(number) + "\n";
                *mPart += line + "\n";
                continue;
            }
            mIsInterrupted = true;
            words >> word;
            ReadAt("line " + std::to_string(number), [&] { Obey(word, words); });
        }
        // The "pass" directive stores only the passes before it, so the last is still open here.
        // Even an empty text thus gives one pass.
        mText.Passes.push_back(std::move(mPass));
        for (ShaderText::Pass &pass : mText.Passes)
        {
            // Shared text is part of what is searched, and so are GLSL comments. What concerns
            // meshes, fading and mipmaps holds for the whole shader as soon as one pass has it;
            // light and mirroring are noted for each pass.
            mText.KnowsMeshes |= Names(pass.Vertex, "position") || Names(pass.Vertex, "ToWorld");
            mText.FadesItself |= Names(pass.Vertex, "_Transparency") || Names(pass.Fragment, "_Transparency");
            mText.ChoosesMipmaps |= Names(pass.Fragment, "textureLod");
            pass.KnowsLight =
                Names(pass.Fragment, "Lit") || Names(pass.Fragment, "Fogged") || Names(pass.Fragment, "Sight");
            pass.Mirrors = Names(pass.Fragment, "Mirrored");
        }
        return std::move(mText);
    }

private:
    static constexpr size_t MOST_KEYWORDS = 32; // each is a bit in `Programs`

    static bool IsOfName(char aLetter) { return std::isalnum(uint8_t(aLetter)) || aLetter == '_'; }
    static bool Names(const std::string &aText, const std::string &aWord)
    {
        // Finds whole words only: "Lit" is not found in "isLit" or "Lit2". At the very end of the
        // text, `c_str()` yields the closing zero, which belongs to no name.
        for (size_t at = aText.find(aWord); at != std::string::npos; at = aText.find(aWord, at + 1))
            if ((at == 0 || !IsOfName(aText[at - 1])) && !IsOfName(aText.c_str()[at + aWord.size()])) return true;
        return false;
    }

    void Obey(const std::string &aWord, std::istringstream &aRest)
    {
        if (aWord == "vertex" || aWord == "fragment")
        {
            // The part starts with the shared text as it is now; what is added to that later has
            // to be put into open parts separately.
            mPart = aWord == "vertex" ? &mPass.Vertex : &mPass.Fragment;
            if (!mPart->empty()) throw JsonError("this pass has a " + aWord + " part already");
            *mPart = mShared;
            return;
        }
        if (aWord == "pass")
        {
            if (mPass.Vertex.empty() && mPass.Fragment.empty()) return; // the first pass is there from the beginning
            mText.Passes.push_back(std::exchange(mPass, {}));
            // `mPart` still points into `mPass`, which is now the new pass. Text before its first
            // stage goes to the shared text instead, and so reaches this pass and later ones, but
            // none before.
            mPart = &mShared;
            return;
        }

        std::string name;
        // The directives above stand alone; all others need at least one word. A tag's value is
        // the single word after its name, and is empty if there is none.
        if (!(aRest >> name)) throw JsonError("\"" + aWord + "\" wants more words");
        if (aWord == "property") ReadProperty(name, aRest);
        else if (aWord == "keyword")
        {
            CheckName(name);
            if (mText.Keywords.size() == MOST_KEYWORDS) throw JsonError("there are too many keywords");
            mText.Keywords.push_back(name);
        }
        else if (aWord == "tag") aRest >> mText.Tags[name];
        else if (aWord == "queue") mText.Queue = Value(name).ToInt32();
        else if (aWord == "blend") mPass.Blend = Find(BLENDS, name);
        else if (aWord == "depth") mPass.Depth = Find(DEPTHS, name);
        else throw JsonError("there is no directive \"" + aWord + "\"");
    }

    void ReadProperty(const std::string &aKind, std::istringstream &aRest)
    {
        const std::string type = Find(KINDS, aKind);
        std::string name, equals, value;
        if (!(aRest >> name)) throw JsonError("a property has a kind and a name");
        CheckName(name);
        if (name != "_MainTex" && name != "_MainTex_ST" && name != "_Time") // those are always there
        {
            const std::string declaration = "uniform " + type + " " + name + ";\n";
            // Shared even if declared within a part, so that stages and passes that begin later
            // have it too. One that began before and is no longer open doesn't get it.
            mShared += declaration;
            if (mPart != &mShared) *mPart += declaration; // a part that has begun has a copy of the shared text
        }
        mText.Properties.insert(name);
        if (!(aRest >> equals)) return;
        // Blanks are skipped before the value is read, and an empty rest throws. So `value` has a
        // visible character, at which the loop below stops; that loop also drops the "\r" of
        // Windows line ends.
        if (equals != "=" || !(aRest >> std::ws) || !std::getline(aRest, value) || aKind == "texture" ||
            aKind == "cube" || aKind == "matrix")
            throw JsonError("only \" = \" and a value can stand behind it, and nothing behind a texture or matrix");
        while (std::isspace(uint8_t(value.back()))) value.pop_back();
        // A bare #ffffff is no JSON, but "#ffffff" in quotes is a string.
        if (value.front() == '#') value = '"' + value + '"';

        ShaderValues &defaults = mText.Defaults;
        const auto read = [&](auto &aTarget)
        { JsonReader::Lenient().Read(ParseJson(value), TypeOf<decltype(aTarget)>(), &aTarget); };
        // Only "vector" is left for the last branch: unknown kinds have failed in `Find`, and
        // those without defaults have thrown above.
        if (aKind == "float") read(defaults.Floats[name]);
        else if (aKind == "color") read(defaults.Colors[name]);
        else read(defaults.Vectors[name]);
    }

    static void CheckName(const std::string &aName)
    {
        // Names go into the GLSL as they stand, so "2nd" and "my-color" are refused. `front` needs
        // a name that isn't empty, which reading it with `>>` ensures.
        if (std::isdigit(uint8_t(aName.front())) || !std::ranges::all_of(aName, &IsOfName))
            throw JsonError("\"" + aName + "\" is no name that a shader can use");
    }

    template <class T>
    static const T &Find(const std::map<std::string, T> &aChoice, const std::string &aName)
    {
        if (const auto found = aChoice.find(aName); found != aChoice.end()) return found->second;
        // The message lists the choices in the map's order, for a wrong depth "none, test, write".
        std::string all;
        for (const auto &[name, value] : aChoice) all += (all.empty() ? "" : ", ") + name;
        throw JsonError("\"" + aName + "\" is none of " + all);
    }

    static const std::map<std::string, EBlend> BLENDS;
    static const std::map<std::string, EDepth> DEPTHS;
    static const std::map<std::string, std::string> KINDS;

    ShaderText mText;
    std::string mShared;
    ShaderText::Pass mPass;
    // Points into this object or its pass, so a copied `Reader` would write into the one it came
    // from.
    std::string *mPart = &mShared;
    bool mIsInterrupted = true;
};

// USUAL has no word here: a pass has it by leaving the directive out.
const std::map<std::string, EBlend> Reader::BLENDS{
    {"alpha", EBlend::ALPHA}, {"add", EBlend::ADD}, {"multiply", EBlend::MULTIPLY}, {"none", EBlend::NONE}};
const std::map<std::string, EDepth> Reader::DEPTHS{
    {"write", EDepth::WRITE}, {"test", EDepth::TEST}, {"none", EDepth::NONE}};
// With their precisions, since a uniform's has to be the same in both stages.
const std::map<std::string, std::string> Reader::KINDS{{"float", "highp float"}, {"color", "mediump vec4"},
                                                       {"vector", "highp vec4"}, {"matrix", "highp mat4"},
                                                       {"texture", "sampler2D"}, {"cube", "samplerCube"}};
}

ShaderText ShaderText::Read(const std::string &aSource) { return Reader().Read(aSource); }
}
