/*
 * Builds the GLSL texts for a pass of a shader in a given form, and keeps the programs made from
 * them. A form is a set of bits: the lower ones say how something is drawn, and from FIRST_KEYWORD
 * on there is one for each keyword of the source. Of finds or makes the Programs of a source; Get
 * adds the bits of the keywords that are set, and compiles a combination when it is first asked
 * for. CheckShader compiles on trial and keeps nothing.
 */
#include "engine/render/Programs.h"

#include "engine/core/Console.h"
#include "engine/core/Json.h"
#include "engine/render/CheckShader.h"
#include "engine/render/Lighting.h"
#include "engine/render/Screen.h"

#include <algorithm>
#include <nlohmann/json.hpp>

namespace Engine
{
namespace
{
// A shader's own main calls Place for the usual work. The cross products keep normals upright
// under uneven scaling: doubling x turns the normal (1, 1, 0) into (1, 2, 0), which still stands
// at right angles to the slope (1, -1, 0), now (2, -1, 0). The sign keeps them from turning round
// in a mirrored object. The normal isn't of length 1 here.
constexpr const char *VERTEX_BEGIN = R"(#version 300 es
precision highp float;
layout(location = 0) in vec3 position;
layout(location = 1) in vec4 color;
layout(location = 2) in vec2 corner;
layout(location = 3) in vec2 cornerExtra;
layout(location = 4) in vec3 cornerNormal;
layout(location = 5) in vec4 cornerTangent;
uniform mat4 ToView;
uniform mat4 ToWorld;
uniform vec4 _Time;
#ifdef SOLID
uniform vec4 _MainTex_ST;
#endif
out vec2 uv;
out vec2 extra;
out vec3 place;
out vec3 normal;
SHADE out vec4 tint;
void Place()
{
    gl_Position = ToView * vec4(position, 1);
    uv = corner;
#ifdef SOLID
    uv = uv * _MainTex_ST.xy + _MainTex_ST.zw;
#endif
    extra = cornerExtra;
    place = vec3(ToWorld * vec4(position, 1));
    vec3 x = vec3(ToWorld[0]), y = vec3(ToWorld[1]), z = vec3(ToWorld[2]);
    vec3 upright = cross(y, z);
    normal = mat3(upright, cross(z, x), cross(x, y)) * cornerNormal * sign(dot(upright, x));
    tint = vec4(color.rgb * color.a, color.a);
}
)";
constexpr const char *USUAL_VERTEX = "void main() { Place(); }\n";

// The inputs have to match the outputs of VERTEX_BEGIN in name, type and SHADE. _Time is highp
// because a uniform in both texts must have the same precision in both.
constexpr const char *FRAGMENT_BEGIN = R"(#version 300 es
precision mediump float;
uniform sampler2D _MainTex;
uniform highp vec4 _Time;
in highp vec2 uv;
in highp vec2 extra;
in highp vec3 place;
in highp vec3 normal;
SHADE in vec4 tint;
layout(location = 0) out vec4 result;
)";
// Half a mipmap sharper than usual: pictures drawn a little smaller stay crisp.
constexpr const char *USUAL_FRAGMENT = "void main() { result = texture(_MainTex, uv, -0.5) * tint; }\n";
constexpr const char *SOLID_FRAGMENT = R"(
uniform vec4 _Color, _Emission;
uniform float _Cutoff;
void main()
{
    vec4 own = texture(_MainTex, uv) * tint * _Color;
#if defined(CUTOUT) && defined(FADES) // which makes no further holes
    if (own.a < _Cutoff * _Color.a) discard;
#elif defined(CUTOUT)
    if (own.a < _Cutoff) discard;
#endif
    result = Lit(own);
    result.rgb += _Emission.rgb;
    result = Fogged(result);
}
)";
// What lies before the map casts its shadow too.
constexpr const char *CASTING_VERTEX = R"(
#undef main
void main()
{
    WholeMain();
    gl_Position.z = max(gl_Position.z, -gl_Position.w);
}
)";
constexpr const char *BROKEN = "void main() { result = vec4(1, 0, 1, 1); }\n";

std::string Complete(const char *aBegin, const std::string &aRest, const std::string &aDefinitions)
{
    std::string text = aBegin;
    // GLSL wants the version in the first line, so the definitions go right behind it, here at
    // position 16.
    const size_t version = text.find('\n') + 1;
    return text.insert(version, aDefinitions) + aRest;
}

std::string ShadeOf(uint64_t aForm)
{
    // SHADE has to be defined even if it is empty, because both beginnings contain the word.
    const std::string shade = aForm & Programs::FLAT ? "#define SHADE flat\n" : "#define SHADE\n";
    // Without a card, numbers of 16 bits save nothing: they are made of others, which takes longer than all else.
    return Screen::IsDrawnByProcessor() ? shade + "#define mediump highp\n" : shade;
}

std::unique_ptr<Program> Compile(const ShaderText &aText, const ShaderText::Pass &aPass, uint64_t aForm)
{
    using enum Programs::EForm;
    std::string definitions = ShadeOf(aForm);
    constexpr std::pair<Programs::EForm, const char *> FORMS[] = {{SOLID, "SOLID"},
                                                                  {UNLIT, "LIGHT_IS_WHITE"},
                                                                  {SHADOWED, "LIGHT_HAS_SHADOWS"},
                                                                  {LIGHTMAPPED, "LIGHT_HAS_MAP"},
                                                                  {LAMPLIT, "LIGHT_HAS_LAMPS"},
                                                                  {FOGGED, "LIGHT_HAS_FOG"}};
    for (const auto &[form, name] : FORMS)
        if (aForm & form) definitions += "#define " + std::string(name) + "\n";
    // The bits follow the order of the keywords in the source. Bits beyond the last keyword define
    // nothing.
    for (size_t i = 0; i < aText.Keywords.size(); ++i)
        if (aForm & FIRST_KEYWORD << i) definitions += "#define " + aText.Keywords[i] + " 1\n";

    // A pass's own text goes before the usual ones, even for a mesh.
    std::string fragment = !aPass.Fragment.empty() ? aPass.Fragment : aForm & SOLID ? SOLID_FRAGMENT : USUAL_FRAGMENT;
    if (aForm & (CUT | FADED | GRAY))
    {
        // The macro renames the shader's main, so that a new one can call it and then change the
        // result. Fading comes before the cut, which thus sees the final alpha: 1/255 = 0.0039 is
        // dropped, 2/255 stays. All four parts are faded, as the colours are already multiplied by
        // alpha.
        fragment = "#define main WholeMain\n" + fragment + "#undef main\n";
        if (aForm & FADED) fragment += "uniform float _Transparency;\n";
        fragment += "void main()\n{\n    WholeMain();\n";
        if (aForm & FADED) fragment += "    result *= clamp(1.0 - _Transparency, 0.0, 1.0);\n";
        if (aForm & GRAY) fragment += "    result.rgb = vec3(dot(result.rgb, vec3(0.299, 0.587, 0.114)));\n";
        if (aForm & CUT) fragment += "    if (result.a < 0.004) discard;\n";
        fragment += "}\n";
    }
    if (aPass.Mirrors) fragment = Lighting::MIRROR_TEXT + fragment;
    // Added last and so standing first. A pass that mirrors counts as knowing light, so its mirror
    // text finds this one above it.
    if (Programs::KnowsLight(aPass, aForm)) fragment = Lighting::TEXT + fragment;
    std::string vertex = aPass.Vertex.empty() ? USUAL_VERTEX : aPass.Vertex;
    if (aForm & CASTING)
    {
        vertex = "#define main WholeMain\n" + vertex + CASTING_VERTEX;
        // A shadow needs depth alone, so a text without holes can be left out. The word is looked
        // for in the plain text, even where an #if leaves it out.
        if (fragment.find("discard") == std::string::npos) fragment = "void main() {}\n";
    }
    return std::make_unique<Program>(Complete(VERTEX_BEGIN, vertex, definitions),
                                     Complete(FRAGMENT_BEGIN, fragment, definitions));
}

/// What the card says against it as a picture and as a mesh; empty if one of them can be drawn.
std::string FaultIn(const ShaderText &aText, const ShaderText::Pass &aPass, uint64_t aKeywords)
{
    std::string fault;
    for (const uint64_t form : {uint64_t(0), uint64_t(Programs::SOLID)})
    {
        try
        {
            // The program is deleted again at once. If both forms fail, the fault of the first
            // one, the picture, is told.
            Compile(aText, aPass, form | aKeywords);
            return {};
        }
        catch (const std::runtime_error &error)
        {
            if (fault.empty()) fault = error.what();
        }
    }
    return fault;
}
}

void CheckShader(const ShaderText &aText)
{
    const auto want = [](const std::string &aFault)
    {
        if (aFault.empty()) return;
        int line = 0, end = 0; // "0:5(12): error: ..."
        std::sscanf(aFault.c_str(), "0:%d(%*d): error: %n", &line, &end);
        throw end ? JsonError(aFault.substr(size_t(end)), "line " + std::to_string(line)) : JsonError(aFault);
    };
    for (const ShaderText::Pass &pass : aText.Passes)
    {
        want(FaultIn(aText, pass, 0));
        for (size_t i = 0; i < aText.Keywords.size(); ++i)
            if (!FaultIn(aText, pass, Programs::FIRST_KEYWORD << i).empty())
                want(FaultIn(aText, pass, ~(Programs::FIRST_KEYWORD - 1))); // some keywords only work together
    }
}

/// Those in use, and the last ones that were; the latest is the last.
static auto &kept = *new std::vector<std::shared_ptr<Programs>>; // stays, for scripts may end the program at any time

std::shared_ptr<Programs> Programs::Of(const std::string &aName, const std::string &aSource, ShaderText aText)
{
    constexpr size_t MOST = 50; // sources: some cards need a megabyte for each program
    // Sources are told apart by their text: the same text under a second name gets the object with
    // the first name.
    const auto found = std::ranges::find(kept, aSource, &Programs::Source);
    // Moves the one found to the end and keeps the order of the rest: A, B, C becomes B, C, A.
    if (found != kept.end()) std::rotate(found, found + 1, kept.end());
    else
    {
        // At 50 kept sources this is 1, which makes room for the new one. Those at the front,
        // unused the longest, go first. A use count of 1 means that nobody but this list holds it;
        // if all are in use, the list grows beyond 50.
        size_t excess = kept.size() < MOST ? 0 : kept.size() - MOST + 1;
        const auto isSurplus = [&](const auto &aOne)
        {
            if (excess == 0 || aOne.use_count() != 1) return false;
            --excess;
            return true;
        };
        std::erase_if(kept, isSurplus);
        kept.push_back(std::make_shared<Programs>(aName, aSource, std::move(aText)));
    }
    return kept.back();
}

std::shared_ptr<Programs> Programs::Standard()
{
    constexpr const char *SOURCE =
        "#pragma keyword CUTOUT\n#pragma keyword FADES\n#pragma property float _Cutoff = 0.5\n";
    // The text is the same at each call, so Of gives back the one it has kept.
    return Of("", SOURCE, ShaderText::Read(SOURCE));
}

// Sources that nobody else holds end here together with their programs. That calls OpenGL, so its
// context must still exist.
void Programs::Forget() { kept.clear(); }

Programs::Programs(const std::string &aName, const std::string &aSource, ShaderText aText)
    : mName(aName), mSource(aSource), mText(std::move(aText))
{
}

// Expects aPass to be below the number of passes and doesn't check it. The reference is valid as
// long as this object lives, since nothing here removes a program.
Program &Programs::Get(size_t aPass, uint64_t aForm, std::initializer_list<const ShaderValues *> aValues)
{
    for (size_t i = 0; i < mText.Keywords.size(); ++i)
        if (std::ranges::any_of(aValues, [&](const ShaderValues *aOne) { return aOne->HasKeyword(mText.Keywords[i]); }))
            aForm |= FIRST_KEYWORD << i;
    // The place in the map is made at once and filled below. What Make returns for a broken shader
    // stays there too, so its error is logged once for each form and not in each frame.
    std::unique_ptr<Program> &program = mPrograms[{aPass, aForm}];
    if (!program)
    {
        Json keywords = Json::array();
        for (size_t i = 0; i < mText.Keywords.size(); ++i)
            if (aForm & FIRST_KEYWORD << i) keywords.push_back(mText.Keywords[i]);
        // The keywords are given by name and their bits taken off, so the entry can go into a
        // ProgramList and still hold if the shader lists its keywords in another order.
        Json entry{{"Shader", mName}, {"Pass", aPass}, {"Form", aForm % FIRST_KEYWORD}, {"Keywords", keywords}};
        if (mName.empty()) entry.erase("Shader"); // an empty path would be one that leads to nothing
        Console::Info("The graphics card gets " + entry.dump());
        program = Make(mText.Passes[aPass], aForm);
    }
    return *program;
}

bool Programs::KnowsLight(const ShaderText::Pass &aPass, uint64_t aForm)
{
    // Without a text of its own, a mesh gets SOLID_FRAGMENT, which calls Lit.
    return aPass.KnowsLight || aPass.Mirrors || (aPass.Fragment.empty() && aForm & SOLID);
}

std::unique_ptr<Program> Programs::Make(const ShaderText::Pass &aPass, uint64_t aForm) const
{
    try
    {
        return Compile(mText, aPass, aForm);
    }
    catch (const std::runtime_error &error)
    {
        Console::Error("the graphics card can't use the shader " + mName + ": " + error.what());
        const std::string shade = ShadeOf(aForm);
        // The pass's own vertex text is left out as well, since the fault may lie there. SHADE is
        // the one definition that these texts can't do without.
        return std::make_unique<Program>(Complete(VERTEX_BEGIN, USUAL_VERTEX, shade),
                                         Complete(FRAGMENT_BEGIN, BROKEN, shade));
    }
}
}
